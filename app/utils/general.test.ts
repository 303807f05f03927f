import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { debounce } from './general';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  [false, [], ['c', 'done', 'd', 'done']],
  [true, ['a', 'done'], ['a', 'done', 'd', 'done']],
])('a burst of calls runs once (at the first call: %s)', (immediate, duringBurst, afterwards) => {
  const runs: string[] = [];
  const run = debounce((name: string) => runs.push(name), 200, { immediate, callback: () => runs.push('done') });
  for (const name of ['a', 'b', 'c']) {
    run(name);
    vi.advanceTimersByTime(100);
  }
  expect(runs).toEqual(duringBurst);
  vi.advanceTimersByTime(100);
  run('d');
  vi.advanceTimersByTime(200);
  expect(runs).toEqual(afterwards);
});
