/** Lets a number of pieces of work run at a time. The others wait, in the order in which they came. */
export class Turns {
  readonly #most: () => number;
  readonly #waiting = new Set<() => void>();
  #running = 0;

  constructor(most: () => number) {
    this.#most = most;
  }

  get running() {
    return this.#running;
  }

  /** Fails with the signal's reason when that aborts before the work's turn. */
  async run<T>(signal: AbortSignal, work: () => Promise<T>): Promise<T> {
    signal.throwIfAborted();
    if (this.#running < this.#most()) this.#running++;
    else await this.#awaitTurn(signal);
    try {
      return await work();
    } finally {
      this.#running--;
      this.startWaiting();
    }
  }

  #awaitTurn(signal: AbortSignal) {
    return new Promise<void>((resolve, reject) => {
      const giveUp = () => {
        this.#waiting.delete(start);
        reject(signal.reason);
      };
      const start = () => {
        // A listener that stays would keep the request's signal in memory as long as the session's.
        signal.removeEventListener('abort', giveUp);
        resolve();
      };
      this.#waiting.add(start);
      signal.addEventListener('abort', giveUp, { once: true });
    });
  }

  /** Must also be called when `most` has grown. */
  startWaiting() {
    for (const start of this.#waiting) {
      if (this.#running >= this.#most()) return;
      this.#waiting.delete(start);
      this.#running++;
      start();
    }
  }
}
