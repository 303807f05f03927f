import { Events } from '@/constants';
import { DeviceEvents } from '@/utils/device_events';
import { serverNow, toServerTime } from './server_clock';

const switchingTo = new Set<string>();
/** The channels whose last request for posts has failed, as "serverUrl channelId". */
const unloaded = new Set<string>();
/** The channels that have no posts, as the server has said to the last request. */
const empty = new Set<string>();
/** The channels whose posts are being fetched, by server URL. */
const loading = new Map<string, Set<string>>();
const NEVER = { time: 0, pageTime: Number.NEGATIVE_INFINITY };
/** Since when the user has been looking at the channel on screen, by the device's clock and by the page's own. */
let watchedSince = NEVER;

export const channelState = {
  addSwitchingToChannel: (id: string): void => void switchingTo.add(id),
  removeSwitchingToChannel: (id: string): void => void switchingTo.delete(id),
  isSwitchingToChannel: (id: string): boolean => switchingTo.has(id),

  /** Emits `LOADING_CHANNEL_POSTS` before `isLoadingMessagesForChannel` changes. */
  addLoadingMessagesForChannel(serverUrl: string, channelId: string): void {
    announceLoading(serverUrl, channelId, { isLoading: true });
    loading.set(serverUrl, (loading.get(serverUrl) ?? new Set()).add(channelId));
  },

  stopLoadingMessagesForChannel(serverUrl: string, channelId: string): void {
    announceLoading(serverUrl, channelId, { isLoading: false });
    loading.get(serverUrl)?.delete(channelId);
  },

  isLoadingMessagesForChannel: (serverUrl: string, channelId: string): boolean =>
    loading.get(serverUrl)?.has(channelId) ?? false,

  setMessagesFailedForChannel(serverUrl: string, channelId: string, hasFailed: boolean): void {
    if (hasFailed) unloaded.add(`${serverUrl} ${channelId}`);
    else unloaded.delete(`${serverUrl} ${channelId}`);
  },

  /** Whether the last request for the channel's posts has failed. */
  haveMessagesFailedForChannel: (serverUrl: string, channelId: string): boolean =>
    unloaded.has(`${serverUrl} ${channelId}`),

  noteEmptyAnswer(serverUrl: string, channelId: string, isEmpty: boolean): void {
    if (isEmpty) empty.add(`${serverUrl} ${channelId}`);
    else empty.delete(`${serverUrl} ${channelId}`);
  },

  /**
   * Whether the channel has no posts, as the server said when it was opened. True only for the first call, since posts
   * may come later.
   */
  takeEmptyAnswer: (serverUrl: string, channelId: string): boolean => empty.delete(`${serverUrl} ${channelId}`),

  noteLookAtChannel: (): void => {
    watchedSince = { time: Date.now(), pageTime: performance.now() };
  },

  /** Whether `time`, by the server's clock, was before the user opened the channel on screen or came back to it. */
  isFromBeforeLook(serverUrl: string, time: number): boolean {
    const age = performance.now() - watchedSince.pageTime;
    // If the device's clock was set meanwhile, one of these two times is too late.
    return time < Math.min(toServerTime(serverUrl, watchedSince.time), serverNow(serverUrl) - age);
  },
};

export function resetChannelState(): void {
  switchingTo.clear();
  loading.clear();
  unloaded.clear();
  empty.clear();
  watchedSince = NEVER;
}

const announceLoading = (serverUrl: string, channelId: string, { isLoading }: { isLoading: boolean }) =>
  DeviceEvents.emit(Events.LOADING_CHANNEL_POSTS, { serverUrl, channelId, value: isLoading });
