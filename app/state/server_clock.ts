/** By how many milliseconds this device's clock is ahead of each server's. */
const ahead = new Map<string, number>();

/** Call this with the time, by the server's clock, of something that has just happened there. */
export const noteServerTime = (serverUrl: string, time: number): void => void ahead.set(serverUrl, Date.now() - time);

/** The time by the server's clock, as far as it has told. */
export const serverNow = (serverUrl: string): number => Date.now() - (ahead.get(serverUrl) ?? 0);
