import { ConnectionError } from './connection_error';

/**
 * Its `signal` aborts when the server has been silent for `interval` milliseconds, or when one of the `others` aborts.
 */
export class Silence {
  readonly signal: AbortSignal;
  readonly #interval: number;
  readonly #timedOut = new AbortController();
  #timer?: ReturnType<typeof setTimeout>;
  #brokenAt = 0;

  constructor(interval: number, ...others: AbortSignal[]) {
    this.#interval = interval;
    this.signal = AbortSignal.any([this.#timedOut.signal, ...others]);
    this.breakIt();
    this.#listen(interval);
  }

  /**
   * Call it when something has come: the interval begins anew. A big answer calls it hundreds of times at once, so it
   * sets no timer.
   */
  readonly breakIt = () => {
    this.#brokenAt = performance.now();
  };

  end() {
    clearTimeout(this.#timer);
  }

  #listen(time: number) {
    this.#timer = setTimeout(() => {
      const left = this.#brokenAt + this.#interval - performance.now();
      if (left > 0) this.#listen(left);
      else this.#timedOut.abort(new ConnectionError('timeout', 'The server does not answer'));
    }, time);
  }
}
