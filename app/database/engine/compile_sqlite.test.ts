/*
 * Lets the compilation of SQLite fail under a false clock, first without end and then once, and
 * checks the error, the single notice and the result.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { compileSqlite, MissingCodeError } from './compile_sqlite';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('SQLite is fetched again after a break of the network, and given up in the end', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('fetch', vi.fn());
  const sqlite = {} as WebAssembly.Module;
  const compile = vi.spyOn(WebAssembly, 'compileStreaming');
  compile.mockImplementation(() => Promise.reject(new TypeError('Failed to fetch')));
  const onDelay = vi.fn();
  // Caught before the clock moves, or the rejection would count as unhandled while the timers run.
  const failure = compileSqlite(onDelay).catch((error) => error);
  await vi.advanceTimersByTimeAsync(130_000);
  expect(await failure).toBeInstanceOf(MissingCodeError);
  expect(onDelay).toHaveBeenCalledOnce();

  compile.mockRejectedValueOnce(new TypeError('Failed to fetch')).mockResolvedValueOnce(sqlite);
  const found = compileSqlite(onDelay);
  await vi.advanceTimersByTimeAsync(1000);
  expect(await found).toBe(sqlite);
});
