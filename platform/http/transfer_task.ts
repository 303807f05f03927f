import { ConnectionError, causeOf } from './connection_error';
import type { Progress } from './progress';
import { Silence } from './silence';

/** An upload or download under way. */
export interface TransferTask<T> extends Promise<T> {
  /** Calls the handler with the share that has passed, from 0 to 1, and with the bytes. Gives the task's result. */
  progress(handler: (fraction: number, bytes: number) => void): Promise<T>;
  /** The task then fails with the message "cancelled". */
  cancel(): void;
}

/** Without HTTPS a browser has six connections to the host for everything, and small requests need some of them. */
const MOST_AT_ONCE = 3;

/**
 * Runs `work` as soon as fewer than `MOST_AT_ONCE` transfers run. The time-out counts from the last progress, and not
 * while the task waits for its turn.
 */
export function startTransfer<T>(
  timeoutInterval: number,
  session: AbortSignal,
  work: (signal: AbortSignal, onProgress: Progress) => Promise<T>,
): TransferTask<T> {
  const cancelled = new AbortController();
  let tell = (_fraction: number, _bytes: number) => {};

  const run = async () => {
    await takeTurn(AbortSignal.any([session, cancelled.signal]));
    const silence = new Silence(timeoutInterval, session, cancelled.signal);
    try {
      return await work(silence.signal, (passed, total) => {
        silence.breakIt();
        tell(total ? Math.min(passed / total, 1) : 0, passed);
      });
    } catch (error) {
      throw causeOf(error, silence.signal);
    } finally {
      silence.end();
      endTurn();
    }
  };
  const result = run();
  return Object.assign(result, {
    progress(handler: typeof tell) {
      tell = handler;
      return result;
    },
    cancel: () => cancelled.abort(new ConnectionError('cancelled', 'cancelled')),
  });
}

const waiting = new Set<() => void>();
let running = 0;

function takeTurn(signal: AbortSignal) {
  return new Promise<void>((resolve, reject) => {
    signal.throwIfAborted();
    const start = () => resolve();
    waiting.add(start);
    signal.addEventListener('abort', () => waiting.delete(start) && reject(signal.reason));
    startNext();
  });
}

function endTurn() {
  running--;
  startNext();
}

function startNext() {
  const [next] = waiting;
  if (!next || running >= MOST_AT_ONCE) return;
  waiting.delete(next);
  running++;
  next();
}
