const turns = new Map<string, Promise<unknown>>();

/** Runs `work` after all earlier work with the same key has ended, whether that succeeded or failed. */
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

/** Like `inTurn`, but a call gets the result of an earlier call with the same key whose work hasn't begun yet. */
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
