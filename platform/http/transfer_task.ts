import { ConnectionError, causeOf } from './connection_error';
import type { Progress } from './progress';
import { Silence } from './silence';
import type { Turns } from './turns';

/** An upload or download under way. */
export interface TransferTask<T> extends Promise<T> {
  /** Calls the handler with the share that has passed, from 0 to 1, and with the bytes. Gives the task's result. */
  progress(handler: (fraction: number, bytes: number) => void): Promise<T>;
  /** The task then fails with the message "cancelled". */
  cancel(): void;
}

interface Session {
  /** Ends the transfer when it aborts. */
  signal: AbortSignal;
  turns: Turns;
}

/** Runs `work` when it is its turn. The time-out counts from the last progress, and not while the task waits. */
export function startTransfer<T>(
  timeoutInterval: number,
  { signal: session, turns }: Session,
  work: (signal: AbortSignal, onProgress: Progress) => Promise<T>,
): TransferTask<T> {
  const cancelled = new AbortController();
  let tell = (_fraction: number, _bytes: number) => {};

  const run = async () => {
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
    }
  };
  const result = turns.run(AbortSignal.any([session, cancelled.signal]), run);
  return Object.assign(result, {
    progress(handler: typeof tell) {
      tell = handler;
      return result;
    },
    cancel: () => cancelled.abort(new ConnectionError('cancelled', 'cancelled')),
  });
}
