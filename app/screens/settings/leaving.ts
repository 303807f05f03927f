/** Most screens of the settings have no button to save: they hold the choice, and write it when they are left. */
import { BACK_BUTTON_ID } from '@platform/navigation/navigation';
import { useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import { useAndroidHardwareBackHandler, useNavButtonPressed } from '@/hooks/navigation';
import { goToScreen, popTopScreen } from '@/navigation/navigation';

/** Opens a screen whose back button closes nothing by itself. That screen has to call `useSaveOnLeaving`. */
export const gotoSettingsScreen = (screen: string, title: string) =>
  goToScreen(screen, title, { options: { topBar: { backButton: { popStackOnPress: false } } } });

/**
 * Calls `save` once, in whatever way the screen is left: by its back button, by that of the device, or because a
 * notification leads elsewhere. It compares with what was set when the screen opened: an earlier save may arrive
 * meanwhile, and isn't to be undone.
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
    hasLeft.current = false; // strict mode has left it once before it shows
    return saveOnce;
  }, [saveOnce]);

  const leave = () => {
    if (!hasLeft.current) void popTopScreen(componentId);
    saveOnce();
  };
  useNavButtonPressed(BACK_BUTTON_ID, componentId, { callback: leave, values: [leave] });
  useAndroidHardwareBackHandler(componentId, leave);
}
