import { ConnectionError } from '@platform/http/connection_error';
import { until } from '@platform/http/retry';
import { Turns } from '@platform/http/turns';
import { toMilliseconds } from '@/constants/duration';
import { fieldsOf } from '@/utils/values';

const TOO_MANY_REQUESTS = 429;

/** How many requests are under way at a time while the server counts as busy. */
const AT_ONCE = 4;
/**
 * Then so many milliseconds lie between two requests: a server that allows ten in a second has some left for what the
 * user does meanwhile.
 */
const DISTANCE = 150;
/** In milliseconds. `usual` is for a server that names no pause. */
const PAUSE = {
  shortest: toMilliseconds({ seconds: 1 }),
  usual: toMilliseconds({ seconds: 10 }),
  longest: toMilliseconds({ minutes: 5 }),
};
/** Up to this part of a pause is added to it, or all users of the server would come back at the same moment. */
const SPREAD = 0.5;
/** So many milliseconds after its last pause, a server no longer counts as busy. */
const BUSY_FOR = toMilliseconds({ minutes: 5 });

/**
 * Sends the requests of a load: at once, until the server has had too many. Then all further ones wait for the pause that
 * it names, and only those that it has refused are sent again.
 */
export class Patience {
  /** False while the user looks at a spinner: then a refused request fails at once, and the user is told. */
  mayWait = true;
  #load = new AbortController();
  #pauseEnd = Number.NEGATIVE_INFINITY;
  #nextAt = 0;
  #turns = new Turns(() => AT_ONCE);

  /** Gives up what an earlier load still waits for, since the new one asks for it again. */
  startLoad({ mayWait }: { mayWait: boolean }): void {
    this.end();
    this.#load = new AbortController();
    this.#turns = new Turns(() => AT_ONCE); // requests of the earlier load may hang for long
    this.mayWait = mayWait;
  }

  /** Gives up all waiting, because the session has ended. Requests that are under way go on. */
  end(): void {
    this.#load.abort(new ConnectionError('cancelled', 'cancelled'));
  }

  /**
   * Runs work that only reads: it may run several times. It must not wait for other work that is run here. It fails by
   * throwing or by resolving to `{ error }`. If it is still refused after `PAUSE.longest`, that is its result.
   */
  async run<T>(work: () => Promise<T>): Promise<T> {
    const { signal } = this.#load;
    const began = performance.now();
    const isPassing = (error: unknown) => this.#heeds(error) && performance.now() - began < PAUSE.longest;
    while (this.mayWait) {
      try {
        const isBusy = performance.now() < this.#pauseEnd + BUSY_FOR;
        const result = await (isBusy ? this.#runInTurn(signal, work) : work());
        if (!isPassing(fieldsOf(result).error)) return result;
      } catch (error) {
        if (!isPassing(error)) throw error;
      }
    }
    return work();
  }

  #runInTurn<T>(load: AbortSignal, work: () => Promise<T>): Promise<T> {
    const signal = AbortSignal.any([load]); // hundreds may listen
    return this.#turns.run(signal, async () => {
      await this.#untilAllowed(signal);
      return work();
    });
  }

  /** Begins a pause if the server has asked for one. Requests that were under way together make only one. */
  #heeds(error: unknown): boolean {
    const { retry_after, status_code } = fieldsOf(error);
    if (status_code !== TOO_MANY_REQUESTS) return false;
    const now = performance.now();
    if (now >= this.#pauseEnd) {
      const demanded = typeof retry_after === 'number' ? retry_after : PAUSE.usual;
      const length = Math.min(Math.max(demanded, PAUSE.shortest), PAUSE.longest);
      this.#pauseEnd = now + length * (1 + SPREAD * Math.random());
    }
    return true;
  }

  async #untilAllowed(signal: AbortSignal) {
    const left = () => Math.max(this.#pauseEnd, this.#nextAt) - performance.now();
    while (left() > 0) await until(signal, (resolve) => setTimeout(resolve, left()));
    this.#nextAt = performance.now() + DISTANCE;
  }
}
