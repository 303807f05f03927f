/** Ids that an action is at work on, so that whoever hears of the same change can leave them to it. */
export function marks() {
  const ids = new Set<string>();
  return {
    add: (id: string): void => {
      ids.add(id);
    },
    remove: (id: string): void => {
      ids.delete(id);
    },
    has: (id: string): boolean => ids.has(id),
    clear: () => ids.clear(),
  };
}
