import { ConnectionError } from './connection_error';

/** Ends a request when its server has been silent for too long, in milliseconds, or when one of the others ends it. */
export class Silence {
  readonly signal: AbortSignal;
  readonly #interval: number;
  readonly #timedOut = new AbortController();
  #timer?: ReturnType<typeof setTimeout>;

  constructor(interval: number, ...others: AbortSignal[]) {
    this.#interval = interval;
    this.signal = AbortSignal.any([this.#timedOut.signal, ...others]);
    this.breakIt();
  }

  /** Something came: the time begins anew. */
  readonly breakIt = () => {
    clearTimeout(this.#timer);
    const error = new ConnectionError('timeout', 'The server does not answer');
    this.#timer = setTimeout(() => this.#timedOut.abort(error), this.#interval);
  };

  end() {
    clearTimeout(this.#timer);
  }
}
