import { noteClockError } from '@platform/device/clock';

/** By how many milliseconds this device's clock is ahead of each server's, as far as their answers tell. */
const ahead = new Map<string, number>();

/** An answer names the second in which it was given. */
const SECOND_MS = 1000;

/**
 * Call this with a time that the server has told: it has come there by now. If `askedAt`, by the device's clock, is given,
 * it came after that. A clock that may be right counts as right.
 */
export function noteServerTime(serverUrl: string, time: number, { askedAt = 0 }: { askedAt?: number } = {}): void {
  const most = Date.now() - time;
  const least = askedAt - time - SECOND_MS;
  ahead.set(serverUrl, Math.max(least, Math.min(ahead.get(serverUrl) ?? 0, most)));
  // The server may be wrong as well: the device is right if one of them agrees with it.
  noteClockError([...ahead.values()].reduce((one, other) => (Math.abs(other) < Math.abs(one) ? other : one)));
}

/** The server's time at a time of the device. Only this may be compared with times that come from the server. */
export const toServerTime = (serverUrl: string, time: number): number => time - (ahead.get(serverUrl) ?? 0);

export const serverNow = (serverUrl: string): number => toServerTime(serverUrl, Date.now());
