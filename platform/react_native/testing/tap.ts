import { afterPaint } from '@platform/device/after_paint';
import { cdp } from 'vitest/browser';

/** What has been on screen for this long can be pressed. */
export const SEEN_MS = 550;

/** Gives people the time to see what is drawn, which on a busy machine may be painted late. */
export async function untilSeen() {
  await afterPaint();
  await pause(SEEN_MS);
}

export const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/**
 * Puts a finger down in the middle of an element, or `down` pixels below the middle, and lifts it after `ms`. A hasty
 * finger is lifted before the page has handled its landing. Both events say that they happened at `time`, however late
 * a busy page handles them.
 */
export async function tap(element: Element, { down = 0, radius = 1, ms = 0, isHasty = false, time = Date.now() } = {}) {
  const { left, top, width, height } = element.getBoundingClientRect();
  // The test runs in a frame, which the page around it may show smaller.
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
