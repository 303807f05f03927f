import { combineLatest, map, of } from 'rxjs';
import { areGroupCallsAllowed } from '@/calls/utils/config';
import { General } from '@/constants';
import {
  CALL_ERROR_BAR_HEIGHT,
  CALL_NOTIFICATION_BAR_HEIGHT,
  CURRENT_CALL_BAR_HEIGHT,
  JOIN_CALL_BAR_HEIGHT,
} from '@/constants/view';
import { observeAllActiveServers } from '@/database/queries/app/servers';
import { observeChannel } from '@/database/queries/channel';
import { useDatabase } from '@/hooks/database_context';
import { useServerUrl } from '@/hooks/server_context';
import { useObserved } from '@/hooks/use_observed';
import {
  type LimitRestrictedInfo,
  observeCallStateInChannel,
  observeIsCallLimitRestricted,
  observeIsCallsEnabledInChannel,
} from './observers';
import { useCallsConfig, useCurrentCall, useGlobalCallsState, useIncomingCalls } from './use_call_stores';
import { usePermissionsChecker } from './use_permissions_checker';

/** The space before each bar. */
const GAP = 8;
/** What the server's name adds to the bar of an incoming call. It is shown if the app has several servers. */
const SERVER_NAME_HEIGHT = 8;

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

/** The height that the bars of calls cover at the upper end of a list. */
export function useCallsAdjustment(serverUrl: string, channelId: string): number {
  const observeBanner = () => observeCallStateInChannel(serverUrl, of(channelId)).showJoinCallBanner;
  const hasBanner = useObserved(observeBanner, [serverUrl, channelId], { fallback: false });
  return (
    useCurrentCallHeight() + useIncomingCallsHeight(channelId) + roomFor(JOIN_CALL_BAR_HEIGHT, { isShown: hasBanner })
  );
}

function useCurrentCallHeight() {
  const hasCall = useCurrentCall(Boolean);
  const isQualityPoor = useCurrentCall((call) => Boolean(call?.callQualityAlert));
  const isMicErrorDismissed = useCurrentCall((call) => Boolean(call?.micPermissionsErrorDismissed));
  const lacksMicrophone = !usePermissionsChecker(useGlobalCallsState().micPermissionsGranted || !hasCall);
  return (
    roomFor(CURRENT_CALL_BAR_HEIGHT, { isShown: hasCall }) +
    roomFor(CALL_ERROR_BAR_HEIGHT, { isShown: lacksMicrophone && !isMicErrorDismissed }) +
    roomFor(CALL_ERROR_BAR_HEIGHT, { isShown: isQualityPoor })
  );
}

/** Leaves out the call of the channel on screen, which has `JoinCallBanner` instead. */
function useIncomingCallsHeight(channelId: string) {
  const count = useIncomingCalls().incomingCalls.filter(({ channelID }) => channelID !== channelId).length;
  const observeSeveral = () => (count ? observeAllActiveServers().pipe(map(({ length }) => length > 1)) : undefined);
  const hasSeveralServers = useObserved(observeSeveral, [count > 0], { fallback: false });
  return count * (GAP + CALL_NOTIFICATION_BAR_HEIGHT + (hasSeveralServers ? SERVER_NAME_HEIGHT : 0));
}

const roomFor = (height: number, { isShown }: { isShown: boolean }) => (isShown ? GAP + height : 0);
