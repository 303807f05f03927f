import { DeviceEventEmitter } from 'react-native';
import { Events } from '@/constants';
import { marks } from './marks';

const joining = marks();
const leaving = marks();
/** Being archived or restored. */
const archiving = marks();
/** Becoming private channels. */
const converting = marks();
const switchingTo = marks();
/** Channels whose posts are being fetched, by server URL. */
const loading = new Map<string, Set<string>>();

export const channelState = {
  addJoiningChannel: joining.add,
  removeJoiningChannel: joining.remove,
  isJoiningChannel: joining.has,

  addLeavingChannel: leaving.add,
  removeLeavingChannel: leaving.remove,
  isLeavingChannel: leaving.has,

  addArchivingChannel: archiving.add,
  removeArchivingChannel: archiving.remove,
  isArchivingChannel: archiving.has,

  addConvertingChannel: converting.add,
  removeConvertingChannel: converting.remove,
  isConvertingChannel: converting.has,

  addSwitchingToChannel: switchingTo.add,
  removeSwitchingToChannel: switchingTo.remove,
  isSwitchingToChannel: switchingTo.has,

  /** Listeners hear of it before `isLoadingMessagesForChannel` does. */
  addLoadingMessagesForChannel(serverUrl: string, channelId: string): void {
    announceLoading(serverUrl, channelId, true);
    loading.set(serverUrl, (loading.get(serverUrl) ?? new Set()).add(channelId));
  },

  stopLoadingMessagesForChannel(serverUrl: string, channelId: string): void {
    announceLoading(serverUrl, channelId, false);
    loading.get(serverUrl)?.delete(channelId);
  },

  isLoadingMessagesForChannel: (serverUrl: string, channelId: string): boolean =>
    loading.get(serverUrl)?.has(channelId) ?? false,
};

export function resetChannelState(): void {
  for (const { clear } of [joining, leaving, archiving, converting, switchingTo]) clear();
  loading.clear();
}

const announceLoading = (serverUrl: string, channelId: string, value: boolean) =>
  DeviceEventEmitter.emit(Events.LOADING_CHANNEL_POSTS, { serverUrl, channelId, value });
