import { inTurn, startTurnsBy } from '@/utils/async/in_turn';

// Taken at once, since tests may replace the clock.
const { setInterval, clearInterval } = globalThis;

/** How often a wait is looked at until it counts as endless. */
const CHECKS = 10;

/**
 * Lets work fail that has waited for its turn for `patience` milliseconds while the same other work had it, and tells of
 * it. That other work is then assumed to wait for this one.
 */
export function watchTurns(patience: number, tell: (stuck: Error) => void): void {
  /** By turn: an error whose stack tells who has asked for it. */
  const running = new Map<string, Error>();
  startTurnsBy((turn, before, work) => {
    const request = new Error(`This work has the turn "${turn}"`);
    Error.captureStackTrace(request, inTurn);
    const run = async () => {
      running.set(turn, request);
      try {
        return await work();
      } finally {
        running.delete(turn);
      }
    };
    return new Promise((resolve, reject) => {
      let awaited: Error | undefined;
      let checks = 0;
      const check = setInterval(() => {
        checks = running.get(turn) === awaited ? checks + 1 : 0;
        awaited = running.get(turn);
        if (!awaited || checks < CHECKS) return;
        clearInterval(check);
        request.message = `The turn "${turn}" doesn't come. Does the work that has it (see the cause) wait for this?`;
        request.cause = awaited;
        tell(request);
        reject(request);
      }, patience / CHECKS);
      void before.then(() => {
        clearInterval(check);
        if (!request.cause) resolve(run());
      });
    });
  });
}
