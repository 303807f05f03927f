import { useEffect, useMemo, useRef } from 'react';

/**
 * Calls the newest `callback` at most once in `wait` milliseconds: the first call at once and, when the time is over,
 * the last of those that came meanwhile.
 */
export function useThrottled<Args extends unknown[]>(callback: (...args: Args) => void, wait: number) {
  const newest = useRef(callback);
  useEffect(() => {
    newest.current = callback;
  });
  return useMemo(() => throttle((...args: Args) => newest.current(...args), wait), [wait]);
}

function throttle<Args extends unknown[]>(callback: (...args: Args) => void, wait: number) {
  let isWaiting = false;
  let held: Args | undefined;
  const call = (...args: Args) => {
    held = isWaiting ? args : undefined;
    if (isWaiting) return;
    isWaiting = true;
    setTimeout(() => {
      isWaiting = false;
      if (held) call(...held);
    }, wait);
    callback(...args);
  };
  /** Drops the call that waits for the time to be over. */
  const cancel = () => {
    held = undefined;
  };
  return Object.assign(call, { cancel });
}
