/*
 * Tests how `WorkerEngine` deals with a worker that fails, a worker that waits and code of SQLite
 * that is slow to arrive. The stub worker never answers by itself: it records what is posted and
 * passes its handlers to `lose` and `hear`, by which a test plays an error or a message. The clock
 * is false, so retries and long pauses pass at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WorkerEngine } from './worker_engine';

const posted = vi.fn();
const ended = vi.fn();
let lose = () => {};
let hear = (_: object) => {};
const sqlite = {} as WebAssembly.Module;
let isHostAway = false;

class SilentWorker {
  postMessage = posted;
  terminate = ended;
  set onerror(handler: (event: object) => void) {
    // Points to the handler that was set last, so once a new worker is made, `lose` strikes that
    // one.
    lose = () => handler({});
    // The timer lets the code that makes the worker finish before the error comes.
    if (isHostAway) setTimeout(lose);
  }
  set onmessage(handler: (event: object) => void) {
    hear = (data) => handler({ data });
  }
}

/** SQLite comes at the second try. */
beforeEach(() => {
  vi.clearAllMocks();
  isHostAway = false;
  vi.useFakeTimers();
  const fetch = vi.fn(async () => new Response());
  for (const [name, stub] of Object.entries({ Worker: SilentWorker, addEventListener: vi.fn(), fetch })) {
    vi.stubGlobal(name, stub);
  }
  const compile = vi.spyOn(WebAssembly, 'compileStreaming');
  compile.mockRejectedValueOnce(new TypeError('Failed to fetch')).mockResolvedValue(sqlite);
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('the code of the databases is fetched again after a break of the network, and its lack is told in the end', async () => {
  const onNotice = vi.fn();
  const engine = new WorkerEngine(onNotice);
  const answer = expect(engine.call('list')).rejects.toThrow('does not load');
  await vi.advanceTimersByTimeAsync(1000);
  // Drops what was posted before the loss. What is recorded from here on must be the unanswered
  // question again, then SQLite.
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

test('a window that waits for another one keeps its place and its question, and still gets SQLite', async () => {
  const onNotice = vi.fn();
  new WorkerEngine(onNotice);
  for (const notice of ['waiting', 'inCall']) hear({ notice });
  await vi.advanceTimersByTimeAsync(1000);
  expect(onNotice).toHaveBeenLastCalledWith({ notice: 'inCall' });
  expect(posted).toHaveBeenLastCalledWith({ sqlite });
  expect(ended).not.toHaveBeenCalled();
});

/** An answer of five parts. */
const answerWithPause =
  (pause: number) =>
  async (_: unknown, { signal }: RequestInit = {}) => {
    const start = (body: ReadableStreamDefaultController) => {
      // As with a real fetch, an abort breaks the body too, so a reader that waits for it gets an
      // error.
      signal?.addEventListener('abort', () => body.error(signal.reason));
      for (const part of [1, 2, 3, 4, 5]) setTimeout(() => body.enqueue(new Uint8Array(1)), part * pause);
      setTimeout(() => body.close(), 5 * pause);
    };
    return new Response(new ReadableStream({ start }));
  };

test('SQLite’s code is fetched again after one that was cut short and one that never came, and may take long', async () => {
  const cutShort = new WebAssembly.CompileError('unexpected end');
  const compile = vi.mocked(WebAssembly.compileStreaming).mockReset().mockRejectedValueOnce(cutShort);
  compile.mockImplementation(async (answer) => (await answer).arrayBuffer().then(() => sqlite));
  // The second answer would send its first part after 100,000 seconds, so it has to be given up.
  // The third takes 5 × 50 = 250 seconds in all, with a part every 50, and must be left to finish.
  vi.mocked(fetch).mockImplementationOnce(answerWithPause(0)).mockImplementationOnce(answerWithPause(1e8));
  vi.mocked(fetch).mockImplementation(answerWithPause(50_000));
  new WorkerEngine(vi.fn());
  await vi.advanceTimersByTimeAsync(400_000);
  expect(posted).toHaveBeenLastCalledWith({ sqlite });
  expect(fetch).toHaveBeenCalledTimes(3);
  // `reload` goes past the browser's cache, which could hold the code that was cut short.
  expect(fetch).toHaveBeenLastCalledWith(expect.anything(), expect.objectContaining({ cache: 'reload' }));
});
