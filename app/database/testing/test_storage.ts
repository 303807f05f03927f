import { onTestFinished, vi } from 'vitest';

/** Gives a test on Node a browser's local storage. Its notes are the result's own properties. */
export function openTestStorage(): Record<string, string> {
  const storage: Record<string, string> = Object.create({
    getItem: (key: string) => storage[key] ?? null,
    setItem: (key: string, text: string) => Object.assign(storage, { [key]: text }),
    removeItem: (key: string) => delete storage[key],
  });
  vi.stubGlobal('localStorage', storage);
  onTestFinished(() => void vi.stubGlobal('localStorage', undefined));
  return storage;
}
