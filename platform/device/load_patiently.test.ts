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

  for (const fault of [new RangeError('at its first line'), new TypeError('at its first line')]) {
    const failing = expect(loadPatiently(() => Promise.reject(fault))).rejects.toBe(fault);
    await vi.advanceTimersByTimeAsync(1000);
    await failing;
  }
});
