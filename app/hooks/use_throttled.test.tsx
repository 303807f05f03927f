import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useThrottled } from './use_throttled';

afterEach(() => vi.useRealTimers());

test('of a burst the first call runs at once and the last one later, with the newest callback', async () => {
  const [old, newest] = [vi.fn(), vi.fn()];
  const hook = await renderHook((callback = old) => useThrottled<[number]>(callback, 100), { initialProps: old });
  const throttled = hook.result.current;
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  for (const value of [1, 2, 3]) throttled(value);
  await hook.rerender(newest);
  vi.advanceTimersByTime(100);
  throttled(4);
  throttled.cancel();
  vi.advanceTimersByTime(500);
  expect([old.mock.calls, newest.mock.calls]).toEqual([[[1]], [[3]]]);
});
