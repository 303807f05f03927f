/** Most screens of the settings have no button to save: they hold the choice, and write it when they are left. */
import { BACK_BUTTON_ID } from '@platform/navigation/navigation';
import { useRef } from 'react';
import { useAndroidHardwareBackHandler, useNavButtonPressed } from '@/hooks/navigation';
import { goToScreen, popTopScreen } from '@/navigation/navigation';

/** Opens a screen whose back button closes nothing by itself. That screen has to call `useSaveOnLeaving`. */
export const gotoSettingsScreen = (screen: string, title: string) =>
  goToScreen(screen, title, {}, { topBar: { backButton: { popStackOnPress: false } } });

/**
 * The back button of the bar and that of the device close the screen and call `save`: once, however often pressed. It
 * compares with what was set when the screen opened: an earlier save may arrive meanwhile, and isn't to be undone.
 */
export function useSaveOnLeaving(componentId: string, save: () => void): void {
  const hasLeft = useRef(false);
  const leave = () => {
    if (hasLeft.current) return;
    hasLeft.current = true;
    void popTopScreen(componentId);
    save();
  };
  useNavButtonPressed(BACK_BUTTON_ID, componentId, leave, [leave]);
  useAndroidHardwareBackHandler(componentId, leave);
}
