import { useEffect } from 'react';
import { Events } from '@/constants';
import { DeviceEvents } from '@/utils/device_events';

/** Longer than the backdrop takes to turn black. */
const FREEZE_AFTER_MS = 500;

/** Freezes the screens below once the gallery has covered them for a moment, and thaws them however it goes. */
export function useFreezeOtherScreens(isCovering: boolean) {
  useEffect(() => {
    if (!isCovering) return;
    const timer = setTimeout(() => freezeOtherScreens(true), FREEZE_AFTER_MS);
    return () => {
      clearTimeout(timer);
      freezeOtherScreens(false);
    };
  }, [isCovering]);
}

const freezeOtherScreens = (freeze: boolean) => DeviceEvents.emit(Events.FREEZE_SCREEN, freeze);
