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

const next = new Map<string, Promise<unknown>>();

/** As `inTurn`, but who asks while the same work waits for its turn shares that turn. */
export function inNextTurn<T>(key: string, work: () => Promise<T>): Promise<T> {
  const waiting = next.get(key) as Promise<T> | undefined;
  if (waiting) return waiting;
  const result = inTurn(key, () => {
    next.delete(key);
    return work();
  });
  next.set(key, result);
  return result;
}
