import { afterEach, expect, test, vi } from 'vitest';
import { loadPatiently } from './load_patiently';

afterEach(() => vi.useRealTimers());

test('code that can’t be fetched is asked for again, code that fails isn’t', async () => {
  vi.useFakeTimers();
  const unreachable = new TypeError('Failed to fetch');
  const load = vi.fn().mockRejectedValueOnce(unreachable).mockRejectedValueOnce(unreachable).mockResolvedValue('code');
  const loading = loadPatiently(load);
  await vi.advanceTimersByTimeAsync(5000);
  await expect(loading).resolves.toBe('code');

  const faulty = vi.fn().mockRejectedValue(new RangeError('at its first line'));
  await expect(loadPatiently(faulty)).rejects.toThrow('at its first line');
  expect(faulty).toHaveBeenCalledOnce();
});
