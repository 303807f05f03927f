import { useCallback, useRef } from 'react';

/** A second call within this time is the other half of a double tap. */
export const DOUBLE_TAP_MS = 750;

/**
 * Drops calls that come too soon after one that ran. Make the guarded function once, never while rendering: a new one
 * lets the next call through.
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

/** The same for functions that a component makes. */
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
