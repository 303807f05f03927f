/** Saving for settings screens without a save button: they save when the user leaves them. */
import { BACK_BUTTON_ID } from '@platform/navigation/navigation';
import { useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import { useAndroidHardwareBackHandler, useNavButtonPressed } from '@/hooks/navigation';
import { goToScreen, popTopScreen } from '@/navigation/navigation';

/** Opens a screen that its back button doesn't close. Instead the screen must call `useSaveOnLeaving`. */
export const gotoSettingsScreen = (screen: string, title: string) =>
  goToScreen(screen, title, { options: { topBar: { backButton: { popStackOnPress: false } } } });

/**
 * Calls `save` once when the user leaves the screen: by its back button, by the device's, or through a notification
 * that opens another screen. `save` should compare with the settings at the opening of the screen, since the store may
 * change in the meantime.
 */
export function useSaveOnLeaving(componentId: string, save: () => void): void {
  const hasLeft = useRef(false);
  const latest = useRef(save);
  useLayoutEffect(() => {
    latest.current = save;
  });
  const saveOnce = useCallback(() => {
    if (!hasLeft.current) latest.current();
    hasLeft.current = true;
  }, []);
  useEffect(() => {
    hasLeft.current = false; // in strict mode React has called `saveOnce` already
    return saveOnce;
  }, [saveOnce]);

  const leave = () => {
    if (!hasLeft.current) void popTopScreen(componentId);
    saveOnce();
  };
  useNavButtonPressed(BACK_BUTTON_ID, componentId, { callback: leave, values: [leave] });
  useAndroidHardwareBackHandler(componentId, leave);
}
