import { useEffect } from 'react';
import { Events } from '@/constants';
import { DeviceEvents } from '@/utils/device_events';

/** The backdrop is black before this time is over. */
const FREEZE_AFTER_MS = 500;

/** Stops drawing the screens below once the gallery covers them, and resumes when it closes. */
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

export const freezeOtherScreens = (freeze: boolean) => DeviceEvents.emit(Events.FREEZE_SCREEN, freeze);
