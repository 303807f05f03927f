/** Those who are told of each change. `watch` has the form that `useSyncExternalStore` takes. */
export class Watchers {
  readonly #all = new Set<() => void>();

  /** Returns the function that ends it. */
  readonly watch = (watcher: () => void) => {
    this.#all.add(watcher);
    return () => void this.#all.delete(watcher);
  };

  tell() {
    for (const watcher of this.#all) watcher();
  }
}
