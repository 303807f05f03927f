import { afterEach, expect, test, vi } from 'vitest';
import { WorkerEngine } from './worker_engine';

const posted = vi.fn();
let fail = (_event: object) => {};

class SilentWorker {
  postMessage = posted;
  set onerror(handler: typeof fail) {
    fail = handler;
  }
}

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('SQLite is fetched again after a break of the network, and a worker that lacks its code says so', async () => {
  vi.useFakeTimers();
  for (const [name, stub] of Object.entries({ Worker: SilentWorker, addEventListener: vi.fn(), fetch: vi.fn() })) {
    vi.stubGlobal(name, stub);
  }
  const sqlite = {} as WebAssembly.Module;
  vi.spyOn(WebAssembly, 'compileStreaming')
    .mockRejectedValueOnce(new TypeError('Failed to fetch'))
    .mockResolvedValueOnce(sqlite);
  const onNotice = vi.fn();
  const engine = new WorkerEngine(onNotice);
  await vi.advanceTimersByTimeAsync(1000);
  expect(posted.mock.calls).toEqual([[{ sqlite }]]);
  expect(onNotice).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ notice: 'delayed' }));

  const call = engine.call('list');
  fail({});
  expect(onNotice).toHaveBeenLastCalledWith(expect.objectContaining({ notice: 'missing' }));
  await expect(call).rejects.toThrow('does not load');
});
