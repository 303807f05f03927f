/** Tells listeners of events. `Events` names each event with its arguments. */
export class Emitter<Events extends Record<keyof Events, unknown[]>> {
  #listeners: { [Name in keyof Events]?: ((...values: Events[Name]) => void)[] } = {};

  on<Name extends keyof Events>(name: Name, listener: (...values: Events[Name]) => void) {
    this.#listeners[name] = [...(this.#listeners[name] ?? []), listener];
  }

  removeAllListeners() {
    this.#listeners = {};
  }

  /** What a listener throws reaches the caller. */
  protected emit<Name extends keyof Events>(name: Name, ...values: Events[Name]) {
    for (const listener of this.#listeners[name] ?? []) listener(...values);
  }
}
