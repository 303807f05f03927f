import { prefersReducedMotion } from '@platform/device/reduced_motion';
import { noteChange } from '@platform/react_native/standing';

const DURATION = 300;

/**
 * Scrolls smoothly until `wayLeft()` is 0, or until the user touches the list or turns the wheel. Returns the function
 * that stops it. The browser's own smooth scrolling isn't used, because it ends whenever `ReverseScroller` corrects
 * `scrollTop`.
 */
export function glide(viewport: HTMLElement, wayLeft: () => number): () => void {
  const whole = wayLeft();
  const start = performance.now();
  const stopped = new AbortController();
  const stop = () => stopped.abort();
  for (const name of ['touchstart', 'wheel']) {
    viewport.addEventListener(name, stop, { passive: true, signal: stopped.signal });
  }
  const step = () => {
    if (stopped.signal.aborted) return;
    const timeLeft = prefersReducedMotion() ? 0 : Math.max(0, 1 - (performance.now() - start) / DURATION);
    const way = wayLeft() - whole * timeLeft ** 3;
    viewport.scrollTop += way;
    if (Math.abs(way) >= 1) noteChange([viewport]); // another tap where the first one was would press a row
    if (timeLeft) requestAnimationFrame(step);
    else stop();
  };
  requestAnimationFrame(step);
  return stop;
}
