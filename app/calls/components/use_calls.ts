import { combineLatest, map, of } from 'rxjs';
import { areGroupCallsAllowed } from '@/calls/utils/config';
import { General } from '@/constants';
import { observeChannel } from '@/database/queries/channel';
import { useDatabase } from '@/hooks/database_context';
import { useServerUrl } from '@/hooks/server_context';
import { useObserved } from '@/hooks/use_observed';
import { appStore } from '@/state/store';
import {
  type LimitRestrictedInfo,
  observeCallStateInChannel,
  observeIsCallLimitRestricted,
  observeIsCallsEnabledInChannel,
} from './observers';
import { useCallsConfig } from './use_call_stores';

/**
 * Whether the user can start or join a call in the channel. Archived channels have no calls. Returns `atFirst` until
 * the database has answered.
 */
export function useAreCallsEnabled(
  channelId: string,
  { channelType, atFirst = false }: { channelType?: string; atFirst?: boolean } = {},
): boolean {
  const database = useDatabase();
  const serverUrl = useServerUrl();
  const isAllowed = areGroupCallsAllowed(useCallsConfig(serverUrl)) || channelType === General.DM_CHANNEL;
  const observe = () =>
    combineLatest([
      observeIsCallsEnabledInChannel(database, serverUrl, of(channelId)),
      observeChannel(database, channelId),
    ]).pipe(map(([isEnabled, channel]) => isEnabled && !channel?.deleteAt));
  return useObserved(observe, [database, serverUrl, channelId], { fallback: atFirst }) && isAllowed;
}

export const useCallLimit = (serverUrl: string, channelId: string) =>
  useObserved<LimitRestrictedInfo>(() => observeIsCallLimitRestricted(serverUrl, channelId), [serverUrl, channelId], {
    fallback: { limitRestricted: false, maxParticipants: 0 },
  });

/** How high the bars of calls over the posts of channels are, by the channel's id. What is no longer shown stays. */
export const heightsOverPosts = appStore<Readonly<Record<string, number>>>({});

/** How much of a list's upper end the bars of calls cover. */
export function useCallsAdjustment(serverUrl: string, channelId: string): number {
  function observe() {
    const { showJoinCallBanner, isInACall, showIncomingCalls } = observeCallStateInChannel(serverUrl, of(channelId));
    return combineLatest([heightsOverPosts.observe(), showJoinCallBanner, isInACall, showIncomingCalls]).pipe(
      map(([heights, ...shown]) => (shown.includes(true) && heights[channelId]) || 0),
    );
  }
  return useObserved(observe, [serverUrl, channelId], { fallback: 0 });
}
