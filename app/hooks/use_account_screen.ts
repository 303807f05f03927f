import { useTab } from '@platform/navigation/Tabs';
import { useEffect, useRef } from 'react';
import { Keyboard } from 'react-native';
import { Events, Screens } from '@/constants';
import { dismissModal } from '@/navigation/navigation';
import { DeviceEvents } from '@/utils/device_events';
import { useAndroidHardwareBackHandler } from './navigation';

/** The props of a screen that the account tab opens: a modal on a phone, the pane beside the tab's rows on a tablet. */
export interface AccountScreenProps {
  componentId: string;
  isTablet?: boolean;
}

/**
 * Returns a function that closes a screen of the account tab. It does nothing once that screen is gone, since on a
 * tablet it would close the screen that took its place.
 */
export function useCloseAccountScreen({ componentId, isTablet }: AccountScreenProps): () => void {
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  return () => {
    if (!isOpen.current) return;
    Keyboard.dismiss();
    if (isTablet) DeviceEvents.emit(Events.ACCOUNT_SELECT_TABLET_VIEW, '');
    else void dismissModal({ componentId });
  };
}

/** Runs `close` in place of going back. On a tablet, going back would lead from the account tab to the channels. */
export function useBackFromAccountScreen({ componentId, isTablet }: AccountScreenProps, close: () => void): void {
  const { isFocused } = useTab();
  const home = isFocused ? Screens.HOME : undefined;
  useAndroidHardwareBackHandler(isTablet ? home : componentId, close);
}
