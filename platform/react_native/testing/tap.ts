import { cdp } from 'vitest/browser';

/** Whoever has seen something for so long may press it. */
export const SEEN_MS = 550;

export const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/**
 * Puts a finger down in the middle of an element, or `down` pixels below that, and lifts it again: a hasty one before the
 * page has answered, or after `ms`. It does so at `time`, however long a busy page takes.
 */
export async function tap(element: Element, { down = 0, radius = 1, ms = 0, isHasty = false, time = Date.now() } = {}) {
  const { left, top, width, height } = element.getBoundingClientRect();
  // The page that holds the test's own shows it smaller.
  const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth);
  const scale = frame.width / innerWidth;
  const x = frame.left + scale * (left + width / 2);
  const y = frame.top + scale * (top + height / 2 + down);
  const touchPoints = [{ x, y, radiusX: radius, radiusY: radius }];
  const timestamp = time / 1000;
  const landing = cdp().send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp });
  if (!isHasty) await landing.then(() => pause(ms));
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
  await pause(30);
}
