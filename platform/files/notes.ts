/**
 * Short texts in the browser's local storage. Unlike a file, they are stored when the call returns, so they outlive a
 * page that is being closed. Where the browser refuses, being full or private, nothing is kept.
 */

let isClosed = false;

export function writeNote(key: string, text: string): void {
  withStorage((storage) => storage.setItem(key, text));
}

export function removeNote(key: string): void {
  withStorage((storage) => storage.removeItem(key));
}

export const readNote = (key: string): string | undefined =>
  withStorage((storage) => storage.getItem(key)) ?? undefined;

/** Key and text of every note whose key begins with `prefix`. */
export const readNotes = (prefix: string): [string, string][] =>
  withStorage((storage) => Object.entries<string>(storage).filter(([key]) => key.startsWith(prefix))) ?? [];

/** Marks something for the next page in this window. */
export function markForNextPage(key: string): void {
  sessionStorage.setItem(key, 'true');
}

/** Whether the page before has marked it. True only once. */
export function takeMark(key: string): boolean {
  const isMarked = sessionStorage.getItem(key) !== null;
  sessionStorage.removeItem(key);
  return isMarked;
}

/** From now on this page reads and writes no notes. */
export function closeNotes(): void {
  isClosed = true;
}

function withStorage<T>(work: (storage: Storage) => T): T | undefined {
  if (isClosed) return undefined;
  try {
    return work(localStorage);
  } catch {
    return undefined;
  }
}
