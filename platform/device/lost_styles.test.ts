/*
 * Follows `restoreStyles` through hours of a fake clock, with a page that has no style sheets and
 * one font that fails while `isBlocked` is true. The font's status stays "error", so a further
 * round of restoring would load it again and be counted.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { restoreStyles } from './lost_styles';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a font that a filter never lets pass is seldom asked for in the end, but comes once it may', async () => {
  vi.useFakeTimers();
  let isBlocked = true;
  const font = { family: 'Icons', unicodeRange: '', status: 'error', load: vi.fn() };
  const fonts = Object.assign(new EventTarget(), { [Symbol.iterator]: () => [font].values() });
  font.load.mockImplementation(async () => {
    if (!isBlocked) return;
    setTimeout(() => fonts.dispatchEvent(new Event('loadingerror'))); // as browsers do after each failure
    throw new DOMException('A network error occurred.', 'NetworkError');
  });
  vi.stubGlobal('document', { fonts, querySelectorAll: () => [] });
  restoreStyles();
  fonts.dispatchEvent(new Event('loadingerror'));
  await vi.advanceTimersByTimeAsync(150_000);
  font.load.mockClear();
  await vi.advanceTimersByTimeAsync(3_600_000);
  // The quick tries end at 121.5 s. After that one comes every 600 s, which makes six in this
  // hour, although each failure also sends a "loadingerror".
  expect(font.load.mock.calls.length).toBeLessThan(10);
  isBlocked = false;
  await vi.advanceTimersByTimeAsync(600_000);
  font.load.mockClear();
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect(font.load).not.toHaveBeenCalled();
});
