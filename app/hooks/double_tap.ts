import { keepPressed } from '@platform/navigation/keep_pressed';
import { useCallback, useRef } from 'react';

/**
 * How long a guarded press ignores further ones. Longer than a double tap, since its work may take a moment to show.
 *
 * @internal
 */
export const PRESS_PAUSE_MS = 750;

/**
 * Drops calls that come within `delay` ms after one that ran. Create the guarded function once, never while rendering:
 * each new one would let the next call through.
 */
export function preventDoubleTap<Args extends unknown[]>(func: (...args: Args) => unknown, delay = PRESS_PAUSE_MS) {
  let isOpen = true;
  return (...args: Args): void => {
    if (!isOpen) return;
    isOpen = false;
    setTimeout(() => {
      isOpen = true;
    }, delay);
    func(...args);
  };
}

/**
 * Does the same as `preventDoubleTap` for a function that a component creates while rendering. If `func` returns a
 * promise, the button looks pressed until the promise has settled.
 */
export function usePreventDoubleTap<Args extends unknown[]>(func: (...args: Args) => unknown) {
  const lastCall = useRef(Number.NEGATIVE_INFINITY);
  return useCallback(
    (...args: Args): void => {
      const now = performance.now();
      if (now - lastCall.current < PRESS_PAUSE_MS) return;
      lastCall.current = now;
      keepPressed(func(...args));
    },
    [func],
  );
}
