/** Calls listeners when an event is emitted. `Events` gives each event's name and arguments. */
export class Emitter<Events extends Record<keyof Events, unknown[]>> {
  #listeners: { [Name in keyof Events]?: ((...values: Events[Name]) => void)[] } = {};

  on<Name extends keyof Events>(name: Name, listener: (...values: Events[Name]) => void) {
    this.#listeners[name] = [...(this.#listeners[name] ?? []), listener];
  }

  removeAllListeners() {
    this.#listeners = {};
  }

  /** An error that a listener throws reaches the caller, and the remaining listeners aren't called. */
  protected emit<Name extends keyof Events>(name: Name, ...values: Events[Name]) {
    for (const listener of this.#listeners[name] ?? []) listener(...values);
  }
}
