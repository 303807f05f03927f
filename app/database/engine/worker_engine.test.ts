import { afterEach, expect, test, vi } from 'vitest';
import { WorkerEngine } from './worker_engine';

const posted = vi.fn();
const ended = vi.fn();
let lose = () => {};
let isHostAway = false;

class SilentWorker {
  postMessage = posted;
  terminate = ended;
  set onerror(handler: (event: object) => void) {
    lose = () => handler({});
    if (isHostAway) setTimeout(lose);
  }
}

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('the code of the databases is fetched again after a break of the network, and its lack is told in the end', async () => {
  vi.useFakeTimers();
  for (const [name, stub] of Object.entries({ Worker: SilentWorker, addEventListener: vi.fn(), fetch: vi.fn() })) {
    vi.stubGlobal(name, stub);
  }
  const sqlite = {} as WebAssembly.Module;
  const compile = vi.spyOn(WebAssembly, 'compileStreaming');
  compile.mockRejectedValueOnce(new TypeError('Failed to fetch')).mockResolvedValue(sqlite);
  const onNotice = vi.fn();
  const engine = new WorkerEngine(onNotice);
  const answer = expect(engine.call('list')).rejects.toThrow('does not load');
  await vi.advanceTimersByTimeAsync(1000);
  expect(ended).toHaveBeenCalledOnce();
  posted.mockClear();
  lose();
  await vi.advanceTimersByTimeAsync(1000);
  expect(posted.mock.calls).toEqual([[expect.objectContaining({ method: 'list' })], [{ sqlite }]]);
  expect(onNotice).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ notice: 'delayed' }));

  isHostAway = true;
  lose();
  await vi.advanceTimersByTimeAsync(150_000);
  expect(onNotice).toHaveBeenLastCalledWith(expect.objectContaining({ notice: 'missing' }));
  await answer;
});
