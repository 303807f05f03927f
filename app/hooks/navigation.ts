import { Navigation } from '@platform/navigation/navigation';
import { type DependencyList, useEffect, useEffectEvent } from 'react';
import { BackHandler } from 'react-native';
import { buildNavigationButton, setButtons } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

/** Runs `callback` in place of going back while the screen `componentId` is the visible one. */
export function useAndroidHardwareBackHandler(componentId: string | undefined, callback: () => void): void {
  const onBack = useEffectEvent(() => {
    if (NavigationStoreSingleton.getVisibleScreen() !== componentId) return false;
    callback();
    return true;
  });
  // Don't subscribe anew for each callback: the newest handler is asked first, and an alert that has opened since must
  // stay the newest.
  useEffect(() => {
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => onBack());
    return () => subscription.remove();
  }, []);
}

/**
 * Runs `callback` when the button `navButtonId` of the screen's top bar is pressed. List in `values` what `callback`
 * reads: it is replaced only when one of them changes.
 */
export function useNavButtonPressed(
  navButtonId: string,
  componentId: string,
  { callback, values }: { callback: () => void; values: DependencyList },
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: `values` stand for what `callback` reads.
  useEffect(() => {
    const subscription = Navigation.on('buttonPressed', (event) => {
      if (event.componentId === componentId && event.buttonId === navButtonId) callback();
    });
    return () => subscription.remove();
  }, [navButtonId, componentId, ...values]);
}

interface TopBarAction {
  id: string;
  testID: string;
  text: string;
  onPress: () => void;
  enabled?: boolean;
  isShown?: boolean;
  disabledOpacity?: number;
}

/** Keeps one text button, such as "Save" or "Done", at the right of the screen's top bar. */
export function useTopBarAction(componentId: string, action: TopBarAction): void {
  const { id, testID, text, onPress, enabled = true, isShown = true, disabledOpacity = 0.32 } = action;
  const { sidebarHeaderTextColor: color } = useTheme();
  useEffect(() => {
    const button = buildNavigationButton(id, testID, { text });
    const disabledColor = changeOpacity(color, disabledOpacity);
    setButtons(componentId, { rightButtons: isShown ? [{ ...button, color, disabledColor, enabled }] : [] });
  }, [componentId, id, testID, text, color, enabled, isShown, disabledOpacity]);
  useNavButtonPressed(id, componentId, { callback: () => enabled && onPress(), values: [enabled, onPress] });
}
