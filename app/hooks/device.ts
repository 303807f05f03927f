import { getSafeAreaInsets } from '@platform/device/safe_area';
import { addSplitViewListener } from '@platform/device/split_view';
import { addTextScaleListener, getTextScale } from '@platform/device/text_scale';
import { addDimensionsListener, getWindowDimensions } from '@platform/device/window_dimensions';
import { useSyncExternalStore } from 'react';
import { AppState } from 'react-native';
import { isTablet } from '@/utils/device';

/** Whether the app has a tablet's layout. A tablet that shares its screen with another app counts as a phone. */
export const useIsTablet = follow(isTablet, addSplitViewListener);

/** The size of the app's window. An open keyboard doesn't change it. */
export const useWindowDimensions = follow(getWindowDimensions, addDimensionsListener);

/** How many times larger than usual the user has set texts. */
export const useTextScale = follow(getTextScale, addTextScaleListener);

/** How much of each edge of the window the system covers, for instance with a notch. */
export const useSafeAreaInsets = follow(getSafeAreaInsets, addDimensionsListener);

export const useAppState = follow(
  () => AppState.currentState,
  (listener) => AppState.addEventListener('change', listener),
);

/** Makes a hook for a value of the device. `ask` reads it once for all components, and again after each change. */
function follow<Value>(ask: () => Value, listen: (listener: () => void) => { remove(): void }) {
  let known: { value: Value } | undefined;
  const redraws = new Set<() => void>();
  const read = () => {
    if (!known) {
      known = { value: ask() };
      listen(() => {
        known = { value: ask() };
        for (const redraw of redraws) redraw();
      });
    }
    return known.value;
  };
  const subscribe = (redraw: () => void) => {
    redraws.add(redraw);
    return () => redraws.delete(redraw);
  };
  return () => useSyncExternalStore(subscribe, read);
}
