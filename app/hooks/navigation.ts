import { Navigation } from '@platform/navigation/navigation';
import { type DependencyList, useEffect } from 'react';
import { BackHandler } from 'react-native';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';

/** Runs `callback` in place of going back while the screen is the visible one. */
export function useAndroidHardwareBackHandler(componentId: string | undefined, callback: () => void): void {
  useEffect(() => {
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
      if (NavigationStoreSingleton.getVisibleScreen() !== componentId) return false;
      callback();
      return true;
    });
    return () => subscription.remove();
  }, [componentId, callback]);
}

/** Runs `callback` when a button of the screen's top bar is pressed. It is the one of when the values last changed. */
export function useNavButtonPressed(
  navButtonId: string,
  componentId: string,
  callback: () => void,
  values: DependencyList,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the caller lists the values.
  useEffect(() => {
    const subscription = Navigation.on('buttonPressed', (event) => {
      if (event.componentId === componentId && event.buttonId === navButtonId) callback();
    });
    return () => subscription.remove();
  }, [navButtonId, componentId, ...values]);
}
