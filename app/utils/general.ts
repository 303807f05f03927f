export { hapticFeedback } from '@platform/media/haptics';

/** The default value of optional callbacks. */
export const emptyFunction = () => {};

/**
 * Runs `func` once for a burst of calls: `wait` milliseconds after the last one, with its arguments, or, when
 * `immediate`, at the first one. `callback` follows each run.
 */
export function debounce<This, Args extends unknown[]>(
  func: (this: This, ...args: Args) => unknown,
  wait: number,
  { immediate = false, callback = emptyFunction }: { immediate?: boolean; callback?: () => void } = {},
) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return function debounced(this: This, ...args: Args) {
    const run = () => {
      func.apply(this, args);
      callback();
    };
    const isFirst = timer === undefined;
    clearTimeout(timer);
    timer = setTimeout(() => {
      timer = undefined;
      if (!immediate) run();
    }, wait);
    if (immediate && isFirst) run();
  };
}
