import { getSafeAreaInsets } from '@platform/device/safe_area';
import { addSplitViewListener } from '@platform/device/split_view';
import { addTextScaleListener, getTextScale } from '@platform/device/text_scale';
import { addDimensionsListener, getWindowDimensions } from '@platform/device/window_dimensions';
import { useSyncExternalStore } from 'react';
import { AppState } from 'react-native';
import { isTablet } from '@/utils/device';

/** A tablet that shares its screen with another app counts as a phone. */
export const useIsTablet = follow(isTablet, addSplitViewListener);

/** Of the app's window. An open keyboard doesn't change them. */
export const useWindowDimensions = follow(getWindowDimensions, addDimensionsListener);

/** By how much texts are larger than usual. */
export const useTextScale = follow(getTextScale, addTextScaleListener);

/** What the system takes from the window's edges. */
export const useSafeAreaInsets = follow(getSafeAreaInsets, addDimensionsListener);

export const useAppState = follow(
  () => AppState.currentState,
  (listener) => AppState.addEventListener('change', listener),
);

/** A hook for something that the device tells: asked once for all components, and again when it changes. */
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
