import { noteClockError } from '@platform/device/clock';
import type { Observable } from 'rxjs';
import { appStore } from './store';

/** By how many milliseconds this device's clock is ahead of each server's, as far as their answers tell. */
const ahead = appStore<ReadonlyMap<string, number>>(new Map());

/** An answer names only the second in which it was given: its time may be too early by this much. */
const SECOND_MS = 1000;

/**
 * Call this with a `time` that the server has told: the server's clock has reached it by now. If `askedAt`, a time by
 * the device's clock, is given, the server told `time` after that moment. The known difference between the clocks, at
 * first 0, changes only if it contradicts this.
 */
export function noteServerTime(serverUrl: string, time: number, { askedAt = 0 }: { askedAt?: number } = {}): void {
  const most = Date.now() - time;
  const least = askedAt - time - SECOND_MS;
  const known = ahead.get();
  const error = Math.max(least, Math.min(known.get(serverUrl) ?? 0, most));
  if (error === known.get(serverUrl)) return;
  const all = new Map(known).set(serverUrl, error);
  // The server's clock may be wrong as well: the device's counts as right if the clock of any server agrees with it.
  noteClockError([...all.values()].reduce((one, other) => (Math.abs(other) < Math.abs(one) ? other : one)));
  ahead.set(all);
}

/** Converts a time of the device to the server's clock. Only the result may be compared with the server's times. */
export const toServerTime = (serverUrl: string, time: number): number => time - (ahead.get().get(serverUrl) ?? 0);

export const serverNow = (serverUrl: string): number => toServerTime(serverUrl, Date.now());

/**
 * Emits at once, and whenever an answer has corrected `serverNow` of a server. After a start, `serverNow` gives the
 * device's time until the server's first answer.
 */
export const observeTimeCorrections = (): Observable<unknown> => ahead.observe();
