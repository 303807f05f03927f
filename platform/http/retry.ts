import { ConnectionError, type ConnectionErrorKind, causeOf } from './connection_error';

export const RetryTypes = { EXPONENTIAL_RETRY: 'exponential' } as const;

export interface RetryPolicy {
  type?: (typeof RetryTypes)[keyof typeof RetryTypes];
  retryLimit?: number;
  exponentialBackoffBase?: number;
  /** In seconds. */
  exponentialBackoffScale?: number;
}

/** Errors that may not occur again a moment later. */
const PASSING: ConnectionErrorKind[] = ['connection', 'dns', 'host', 'offline', 'refused', 'timeout'];

/**
 * Repeats `work` when it fails with a `PASSING` error, with pauses that grow. Each try is told how many went before it.
 */
export async function withRetries<T>(policy: RetryPolicy, signal: AbortSignal, work: (retry: number) => Promise<T>) {
  const { retryLimit = 0, exponentialBackoffBase: base = 2, exponentialBackoffScale: scale = 0.5 } = policy;
  for (let retry = 0; ; retry++) {
    try {
      return await work(retry);
    } catch (error) {
      const cause = causeOf(error, signal);
      const passing = cause instanceof ConnectionError && PASSING.includes(cause.kind);
      if (!passing || retry >= retryLimit) throw cause;
    }
    await until(signal, (resolve) => setTimeout(resolve, scale * base ** retry * 1000));
  }
}

/** Calls `arrange`, and resolves when that calls `resolve`. Fails when the signal aborts. */
export function until(signal: AbortSignal, arrange: (resolve: () => void) => void) {
  return new Promise<void>((resolve, reject) => {
    signal.throwIfAborted();
    const fail = () => reject(signal.reason);
    signal.addEventListener('abort', fail, { once: true });
    arrange(() => {
      // A listener that stays would keep the request's signal in memory as long as the session's.
      signal.removeEventListener('abort', fail);
      resolve();
    });
  });
}
