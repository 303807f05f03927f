import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Database } from '@/database/objects/database';
import { afterPause, forgetPause, isPauseDemanded } from './pause';

const database = {} as Database;

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  forgetPause(database);
  vi.useRealTimers();
});

/** Gives the pause after such an error, in seconds. */
async function measure(error: object) {
  let isOver = false;
  afterPause(database, error, () => {
    isOver = true;
  });
  let seconds = 0;
  for (; !isOver; seconds++) await vi.advanceTimersByTimeAsync(1000);
  return seconds;
}

test('pauses grow, unless the server names one, which must not be absurd', async () => {
  const grown: number[] = [];
  for (let i = 0; i < 7; i++) grown.push(await measure({}));
  expect(grown).toEqual([1, 2, 4, 8, 16, 30, 30]);
  expect(await measure({ retry_after: 7000 })).toBe(7);
  expect(await measure({ retry_after: 1 })).toBe(1);
  expect(await measure({ retry_after: 1e12 })).toBe(300);
  forgetPause(database);
  expect(await measure({})).toBe(1);
});

test('a pause that the server names takes the place of a shorter one', async () => {
  const work = vi.fn();
  afterPause(database, {}, work);
  afterPause(database, { retry_after: 5000 }, work);
  afterPause(database, {}, work);
  await vi.advanceTimersByTimeAsync(4999);
  expect([isPauseDemanded(database), work.mock.calls.length]).toEqual([true, 0]);
  await vi.advanceTimersByTimeAsync(1);
  expect([isPauseDemanded(database), work.mock.calls.length]).toEqual([false, 1]);
});
