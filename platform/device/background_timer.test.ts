import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BackgroundTimer } from './background_timer';

const page = new EventTarget();

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('window', page);
});
afterEach(() => {
  BackgroundTimer.reset();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('what fell due while the page was frozen runs once, as soon as it is back', () => {
  const done: string[] = [];
  BackgroundTimer.start(() => done.push('due'), 15_000);
  BackgroundTimer.start(() => done.push('later'), 60_000);
  BackgroundTimer.stop(BackgroundTimer.start(() => done.push('stopped'), 15_000));
  vi.setSystemTime(Date.now() + 20_000); // the clock goes on, the timers don't
  page.dispatchEvent(new Event('visibilitychange'));
  expect(done).toEqual(['due']);
  vi.advanceTimersByTime(15_000);
  expect(done).toEqual(['due']);
});
