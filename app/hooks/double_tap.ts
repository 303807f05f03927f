import { useCallback, useRef } from 'react';

/** Two calls within this time count as one double tap. */
export const DOUBLE_TAP_MS = 750;

/**
 * Drops calls that come within `delay` ms after one that ran. Create the guarded function once, never while rendering:
 * each new one would let the next call through.
 */
export function preventDoubleTap<Args extends unknown[]>(func: (...args: Args) => unknown, delay = DOUBLE_TAP_MS) {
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

/** Does the same as `preventDoubleTap` for a function that a component creates while rendering. */
export function usePreventDoubleTap<Args extends unknown[]>(func: (...args: Args) => unknown) {
  const lastCall = useRef(Number.NEGATIVE_INFINITY);
  return useCallback(
    (...args: Args): void => {
      const now = performance.now();
      if (now - lastCall.current < DOUBLE_TAP_MS) return;
      lastCall.current = now;
      func(...args);
    },
    [func],
  );
}
