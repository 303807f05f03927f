const turns = new Map<string, Promise<unknown>>();

/** Runs work of the same key one after another, whatever becomes of the earlier ones. */
export function inTurn<T>(key: string, work: () => Promise<T>): Promise<T> {
  const result = (turns.get(key) ?? Promise.resolve()).then(work);
  const turn = result.then(
    () => {},
    () => {},
  );
  turns.set(key, turn);
  void turn.then(() => turns.get(key) === turn && turns.delete(key));
  return result;
}
