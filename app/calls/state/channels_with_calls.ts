/*
 * Holds a set of channel ids per server, as a record whose values can only be `true`.
 */
import { keyedStore } from '@/state/store';

/** The keys are channel ids. */
export type ChannelsWithCalls = Readonly<Record<string, true>>;

export const {
  get: getChannelsWithCalls,
  set: setChannelsWithCalls,
  observe: observeChannelsWithCalls,
  reset: resetChannelsWithCalls,
} = keyedStore<ChannelsWithCalls>({});
