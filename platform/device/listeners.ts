/** The listeners for one kind of event. */
export class Listeners<Event> {
  readonly #all = new Set<(event: Event) => void>();

  add(listener: (event: Event) => void) {
    this.#all.add(listener);
    return { remove: () => void this.#all.delete(listener) };
  }

  tell(event: Event) {
    // Goes over a copy: a listener added meanwhile waits for the next event, one removed meanwhile
    // still hears this.
    for (const listener of [...this.#all]) listener(event);
  }

  reset() {
    this.#all.clear();
  }
}
