import { serverStore } from './store';

/** By channel id. */
export type ChannelsWithCalls = Readonly<Record<string, true>>;

export const {
  get: getChannelsWithCalls,
  set: setChannelsWithCalls,
  observe: observeChannelsWithCalls,
  reset: resetChannelsWithCalls,
} = serverStore<ChannelsWithCalls>({});
