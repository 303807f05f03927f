import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { preventDoubleTap, usePreventDoubleTap } from './double_tap';
import { useDidUpdate } from './use_did_update';

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'performance'] });
});
afterEach(() => {
  vi.useRealTimers();
});

test('of two quick taps the first counts, also when the component is drawn anew in between', async () => {
  const tapped = vi.fn();
  const plain = preventDoubleTap(tapped);
  const { result, rerender } = await renderHook((name = 'first') =>
    usePreventDoubleTap((value: string) => tapped(name, value)),
  );
  const tapAfter = (pause: number, tap: (value: string) => void) => {
    vi.advanceTimersByTime(pause);
    tap(String(pause));
  };
  tapAfter(0, plain);
  tapAfter(749, plain);
  tapAfter(1, plain);
  expect(tapped.mock.calls).toEqual([['0'], ['1']]);

  tapped.mockClear();
  tapAfter(0, result.current);
  await rerender('second');
  tapAfter(749, result.current);
  tapAfter(1, result.current);
  expect(tapped.mock.calls).toEqual([
    ['first', '0'],
    ['second', '1'],
  ]);
});

test('an effect for changes skips the first values and cleans up before the next', async () => {
  const log: string[] = [];
  const { rerender, unmount } = await renderHook((value: string = 'a') =>
    useDidUpdate(() => {
      log.push(value);
      return () => {
        log.push(`end of ${value}`);
      };
    }, [value]),
  );
  await rerender('a');
  expect(log).toEqual([]);
  await rerender('b');
  await rerender('c');
  await unmount();
  expect(log).toEqual(['b', 'end of b', 'c', 'end of c']);
});
