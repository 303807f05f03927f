import { afterEach, expect, test, vi } from 'vitest';
import { WorkerEngine } from './worker_engine';

let fail = (_event: object) => {};

class SilentWorker {
  postMessage() {}
  set onerror(handler: typeof fail) {
    fail = handler;
  }
}

afterEach(() => vi.unstubAllGlobals());

test('a worker that lacks its code says so, and its calls fail', async () => {
  vi.stubGlobal('Worker', SilentWorker);
  vi.stubGlobal('addEventListener', vi.fn());
  const onNotice = vi.fn();
  const call = new WorkerEngine(onNotice).call('list');
  fail({});
  expect(onNotice).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ notice: 'missing' }));
  await expect(call).rejects.toThrow('does not load');
});
