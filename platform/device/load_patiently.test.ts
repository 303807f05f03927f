/*
 * Runs `loadPatiently` on a fake clock, with loaders that fail in chosen ways. A new TypeError at
 * each call stands for code that can't be fetched, while one error object given again stands for
 * code that itself fails. The second test also replaces `self` and `navigator`, through which the
 * network's return is noticed.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { loadPatiently } from './load_patiently';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('code that can’t be fetched is asked for again, and a new version is looked for; code that fails isn’t', async () => {
  vi.useFakeTimers();
  const update = vi.fn(async () => {});
  vi.stubGlobal('navigator', { serviceWorker: { getRegistration: async () => ({ update }) } });
  const unreachable = () => Promise.reject(new TypeError('Failed to fetch'));
  const load = vi
    .fn(async () => 'code')
    .mockImplementationOnce(unreachable)
    .mockImplementationOnce(unreachable);
  const loading = loadPatiently(load);
  await vi.advanceTimersByTimeAsync(5000);
  await expect(loading).resolves.toBe('code');
  expect(update).toHaveBeenCalledTimes(2);

  // The expectation is attached before the clock moves, so the rejection finds a handler. The
  // eight pauses add up to 121.5 s, within the 130 s.
  const missing = expect(loadPatiently(unreachable)).rejects.toMatchObject({ kind: 'host' });
  await vi.advanceTimersByTimeAsync(130_000);
  await missing;

  // The RangeError is thrown on at once, the TypeError after one more try at 500 ms, which gives
  // the same object.
  for (const fault of [new RangeError('at its first line'), new TypeError('at its first line')]) {
    const failing = expect(loadPatiently(() => Promise.reject(fault))).rejects.toBe(fault);
    await vi.advanceTimersByTimeAsync(1000);
    await failing;
  }
});

test('a device that gets a network again doesn’t wait for the next try', async () => {
  vi.useFakeTimers();
  const page = new EventTarget();
  const device = { onLine: false };
  vi.stubGlobal('self', page);
  vi.stubGlobal('navigator', device);
  const load = vi.fn(async () => {
    if (!device.onLine) throw new TypeError('Failed to fetch');
    return 'code';
  });
  const loading = loadPatiently(load);
  await vi.advanceTimersByTimeAsync(40_000); // the next try would come at 61.5 s
  device.onLine = true;
  page.dispatchEvent(new Event('online'));
  await vi.advanceTimersByTimeAsync(0);
  // Seven tries came at 0, 0.5, 1.5, 3.5, 7.5, 15.5 and 31.5 s; the event brings the eighth.
  expect(load).toHaveBeenCalledTimes(8);
  await expect(loading).resolves.toBe('code');
});
