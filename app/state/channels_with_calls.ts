/*
 * Keeps the channels with calls in one subject per server, so that reading, setting and observing
 * share the same value in whatever order they come.
 */
import { BehaviorSubject, type Observable } from 'rxjs';

/** By channel id. */
export type ChannelsWithCalls = Readonly<Record<string, true>>;

const servers = new Map<string, BehaviorSubject<ChannelsWithCalls>>();

export const getChannelsWithCalls = (serverUrl: string): ChannelsWithCalls => subjectOf(serverUrl).value;

export const setChannelsWithCalls = (serverUrl: string, channels: ChannelsWithCalls): void =>
  subjectOf(serverUrl).next(channels);

export const observeChannelsWithCalls = (serverUrl: string): Observable<ChannelsWithCalls> =>
  subjectOf(serverUrl).asObservable();

/**
 * Stores a new subject at the first use, even by a reader; otherwise an early observer would miss
 * later values.
 */
function subjectOf(serverUrl: string): BehaviorSubject<ChannelsWithCalls> {
  const subject = servers.get(serverUrl) ?? new BehaviorSubject<ChannelsWithCalls>({});
  servers.set(serverUrl, subject);
  return subject;
}
