/*
 * Checks how `Patience` slows down after a refusal, whom it asks again and when it gives up. Fake
 * timers drive both its pauses and its clock, so minutes pass at once, but anything that waits
 * stands still until a test advances the time. Pauses contain a random part, so the tests advance
 * to the limits of a range instead of expecting one exact moment.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { toMilliseconds } from '@/constants/duration';
import { Patience } from './patience';

const second = toMilliseconds({ seconds: 1 });
/**
 * Has the two fields that `Patience` reads from an error. `retry_after` is in milliseconds;
 * without it the usual pause applies.
 */
const tooMany = (retry_after?: number) => Object.assign(new Error('slow down'), { status_code: 429, retry_after });

let patience: Patience;
beforeEach(() => {
  vi.useFakeTimers();
  patience = new Patience();
});
afterEach(() => vi.useRealTimers());

test('nothing waits before the first refusal, for requests that hang, or long after a pause', async () => {
  // These never settle, so each one that has begun keeps its turn.
  const begun = vi.fn(() => new Promise<never>(() => {}));
  const begin = (count: number) => {
    begun.mockClear();
    // The calls that still wait are rejected when the next load starts; the empty handler keeps
    // that from counting as an unhandled rejection.
    for (let n = 0; n < count; n++) patience.run(begun).catch(() => {});
  };
  begin(200);
  expect(begun).toHaveBeenCalledTimes(200);

  // One millisecond is raised to the shortest pause of a second, and the random part adds at most
  // half of that, so two seconds are enough.
  const refused = patience.run(vi.fn().mockRejectedValueOnce(tooMany(1)).mockResolvedValue('done'));
  await vi.advanceTimersByTimeAsync(2 * second);
  expect(await refused).toBe('done');
  // The server still counts as busy, so four requests begin, 150 ms apart, and the other 196 wait
  // for turns that never come free.
  begin(200);
  await vi.advanceTimersByTimeAsync(2 * second);
  expect(begun).toHaveBeenCalledTimes(4);

  // The new load gets its own turns; otherwise the four hanging requests would hold up these four.
  patience.startLoad({ mayWait: true });
  begin(4);
  await vi.advanceTimersByTimeAsync(2 * second);
  expect(begun).toHaveBeenCalledTimes(4);
  // Now more than five minutes have passed since the pause ended, so requests no longer need a
  // turn.
  await vi.advanceTimersByTimeAsync(toMilliseconds({ minutes: 5 }));
  begin(200);
  expect(begun).toHaveBeenCalledTimes(200);
});

test('a busy server is asked again for what it has refused alone, after its pause and with room for others', async () => {
  const asked = new Map<number, number>();
  let [room, refused] = [100, 0];
  const ask = async (id: number) => {
    asked.set(id, (asked.get(id) ?? 0) + 1);
    await new Promise((resolve) => setTimeout(resolve, 50));
    if (room-- > 0) return { id };
    refused++;
    // Odd ids throw and even ones resolve to `{ error }`, so both ways of failing are covered.
    if (id % 2) throw tooMany(5 * second);
    return { error: tooMany(5 * second) };
  };
  const all = Promise.all(Array.from({ length: 200 }, (_, id) => patience.run(() => ask(id))));
  // The refusals come at 50 ms and the pause lasts at least 5 seconds, so nothing may be repeated
  // before 5.05 seconds.
  await vi.advanceTimersByTimeAsync(4.9 * second);
  expect([...asked.values()].reduce((sum, times) => sum + times)).toBe(200);

  const before = refused;
  const refill = setInterval(() => {
    room = 10;
  }, second);
  // The 200 requests have brought `room` down to -100, so it is refilled at once and not only
  // after the first second. At 150 ms apart, at most seven requests fall into a second, which
  // leaves some of the ten for others.
  room = 10;
  await vi.advanceTimersByTimeAsync(25 * second);
  clearInterval(refill);
  expect(await all).toEqual(Array.from({ length: 200 }, (_, id) => ({ id })));
  expect(refused).toBe(before);
});

// The last column is the range of the pause in seconds: the named time, held between 1 and 300, up
// to one and a half times that. Seven seconds thus give 7 to 10.5.
test.each<[string, number | undefined, [number, number]]>([
  ['seven seconds', 7 * second, [7, 10.5]],
  ['nothing', undefined, [10, 15]],
  ['a moment', 1, [1, 1.5]],
  ['a year', toMilliseconds({ days: 365 }), [300, 450]],
])('a server that names %s as its pause gets a sensible one', async (_name, named, [from, to]) => {
  const work = vi.fn().mockRejectedValueOnce(tooMany(named)).mockResolvedValue('done');
  const result = patience.run(work);
  // One millisecond before the earliest possible repetition; the next step goes on to the latest.
  await vi.advanceTimersByTimeAsync(from * second - 1);
  expect(work).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync((to - from) * second + 1);
  expect(work).toHaveBeenCalledTimes(2);
  expect(await result).toBe('done');
});

test('nobody waits for ever, for another failure, in front of a spinner, after a logout or for an earlier load', async () => {
  const refuse = () => Promise.reject(tooMany(60 * second));
  // The expectation is attached before the clock moves, so that the rejection finds a handler.
  const stubborn = expect(patience.run(refuse)).rejects.toMatchObject({ status_code: 429 });
  // Pauses last 60 to 90 seconds, and a refusal after five minutes is final, so the result is
  // there before 6.5 minutes. That refusal still begins a pause of up to 90 seconds, which must be
  // over as well, or the next call would wait on a clock that stands still.
  await vi.advanceTimersByTimeAsync(toMilliseconds({ minutes: 8 }));
  await stubborn;

  await expect(patience.run(() => Promise.reject(new Error('broken')))).rejects.toThrow('broken');
  const ofEarlierLoad = patience.run(refuse);
  await vi.advanceTimersByTimeAsync(90 * second);
  // Cancels the waiting call, which holds the signal of its own load, and lets later refusals
  // through at once.
  patience.startLoad({ mayWait: false });
  await expect(ofEarlierLoad).rejects.toThrow('cancelled');
  await expect(patience.run(refuse)).rejects.toMatchObject({ status_code: 429 });

  patience.startLoad({ mayWait: true });
  const waiting = patience.run(refuse);
  patience.end();
  await expect(waiting).rejects.toThrow('cancelled');
});
