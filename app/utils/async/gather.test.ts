/*
 * Drives `gather` on a fake clock with a pause of 200 ms, to check when batches are sent, in which
 * order and without duplicates.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { gather } from './gather';

// Vitest runs the returned function after each test, which brings the real clock back.
beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

test('what is asked for in one go is sent once, to the server that it is for', () => {
  const send = vi.fn();
  const wanted = gather(200, send);
  wanted.add('a', 'one');
  vi.advanceTimersByTime(150);
  wanted.add('b', 'other');
  wanted.add('a', 'two');
  wanted.add('a', 'one');
  vi.advanceTimersByTime(199);
  expect(send).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  // Both batches are due at 350 ms, 200 after the values added at 150. The timer for "b" was set
  // before the last one for "a", so "b" goes first.
  expect(send.mock.calls).toEqual([
    ['b', ['other']],
    ['a', ['one', 'two']],
  ]);

  wanted.add('a', 'three');
  wanted.sendOthers('b');
  expect(send).toHaveBeenLastCalledWith('a', ['three']);
  // Sending at once must also have cancelled the timer, or a fourth call would follow here.
  vi.runAllTimers();
  expect(send).toHaveBeenCalledTimes(3);

  // The values come 100 ms apart, so the pause never occurs. Each batch goes out at its limit of
  // 2000 ms, which makes five more calls in 10 seconds.
  for (let number = 0; number < 100; number++) {
    wanted.add('a', `${number}`);
    vi.advanceTimersByTime(100);
  }
  expect(send.mock.calls.length).toBeGreaterThan(6); // though there was no pause
});
