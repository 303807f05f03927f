import { noteClockError } from '@platform/device/clock';
import type { Observable } from 'rxjs';
import { appStore } from './store';

/** By how many milliseconds this device's clock is ahead of each server's, as far as their answers tell. */
const ahead = appStore<ReadonlyMap<string, number>>(new Map());

/** An answer names the second in which it was given. */
const SECOND_MS = 1000;

/**
 * Call this with a time that the server has told: it has come there by now. If `askedAt`, by the device's clock, is given,
 * it came after that. A clock that may be right counts as right.
 */
export function noteServerTime(serverUrl: string, time: number, { askedAt = 0 }: { askedAt?: number } = {}): void {
  const most = Date.now() - time;
  const least = askedAt - time - SECOND_MS;
  const known = ahead.get();
  const error = Math.max(least, Math.min(known.get(serverUrl) ?? 0, most));
  if (error === known.get(serverUrl)) return;
  const all = new Map(known).set(serverUrl, error);
  // The server may be wrong as well: the device is right if one of them agrees with it.
  noteClockError([...all.values()].reduce((one, other) => (Math.abs(other) < Math.abs(one) ? other : one)));
  ahead.set(all);
}

/** The server's time at a time of the device. Only this may be compared with times that come from the server. */
export const toServerTime = (serverUrl: string, time: number): number => time - (ahead.get().get(serverUrl) ?? 0);

export const serverNow = (serverUrl: string): number => toServerTime(serverUrl, Date.now());

/**
 * Emits at once, and whenever an answer has corrected `serverNow` of a server. After a start, that is the device's time
 * until then.
 */
export const observeTimeCorrections = (): Observable<unknown> => ahead.observe();
