/**
 * Lets each caller do one piece of work, then everybody else's requests come. Encrypting or storing something takes a
 * millisecond or two, but one caller can ask for it thousands of times at once.
 */
export class Turns {
  /** The last turn that each caller waits for. */
  readonly #last = new Map<string, Promise<void>>();

  /** Waits for the caller's next turn, which lasts until the work that follows waits for something. */
  async next(caller: string) {
    const turn = (this.#last.get(caller) ?? Promise.resolve()).then(() => new Promise<void>(setImmediate));
    this.#last.set(caller, turn);
    await turn;
    if (this.#last.get(caller) === turn) this.#last.delete(caller);
  }
}
