/** Opens channels, and tells the server which one the user looks at. */

import { afterPaint } from '@platform/device/after_paint';
import { attempt, attemptLocally } from '@/actions/attempt';
import { switchToChannel } from '@/actions/local/channel';
import { switchToGlobalThreads } from '@/actions/local/thread';
import { wish } from '@/actions/wish/wish';
import type { GroupLabel } from '@/client/rest/metrics';
import { Events, Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { getMyChannel } from '@/database/queries/channel';
import { getCurrentChannelId, getCurrentTeamId } from '@/database/queries/system';
import { getNthLastChannelFromTeam } from '@/database/queries/team';
import { AppsManagerSingleton } from '@/managers/apps_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { dismissAllModalsAndPopToRoot } from '@/navigation/navigation';
import { DeviceEvents } from '@/utils/device_events';
import { fetchChannelBookmarks } from './bookmark';
import { fetchGroupsForChannelIfConstrained } from './group';
import { fetchChannelStats } from './load_channels';
import { fetchPostsForChannel } from './post';
import { openChannelIfNeeded } from './preference';
import { refreshChannel, whenRefreshed } from './refresh_channel';

interface SwitchToChannelByIdOptions {
  teamId?: string;
  skipLastUnread?: boolean;
  standsIn?: boolean;
  /** The app comes back to the channel by itself. A conversation that was closed on another device then stays closed. */
  isReturn?: boolean;
  groupLabel?: GroupLabel;
}

/**
 * Opens a channel from the store, and meanwhile fetches what is new in it. `teamId`, `skipLastUnread` and `standsIn`
 * are passed to the local `switchToChannel`. Also opens the threads screen, which counts as a channel.
 */
export async function switchToChannelById(
  serverUrl: string,
  channelId: string,
  { teamId, skipLastUnread = false, standsIn, isReturn, groupLabel }: SwitchToChannelByIdOptions = {},
): Promise<{ error?: Error }> {
  if (channelId === Screens.GLOBAL_THREADS) return switchToGlobalThreads(serverUrl, teamId);
  if (!DatabaseManagerSingleton.serverDatabases[serverUrl]) {
    return { error: new Error(`${serverUrl} database not found`) };
  }
  DeviceEvents.emit(Events.CHANNEL_SWITCH, true);
  void fetchPostsForChannel(serverUrl, channelId, { groupLabel });
  void fetchChannelBookmarks(serverUrl, channelId, { groupLabel });
  const { models = [] } = await switchToChannel(serverUrl, channelId, {
    teamId,
    clearLastUnread: skipLastUnread,
    standsIn,
  });
  DeviceEvents.emit(Events.CHANNEL_SWITCH, false);
  if (standsIn && !models.length) return {}; // another one has been opened meanwhile
  void afterPaint().then(() => {
    if (!isReturn) void openChannelIfNeeded(serverUrl, channelId);
    followVisit(serverUrl, channelId, groupLabel);
  });
  return {};
}

function followVisit(serverUrl: string, channelId: string, groupLabel?: GroupLabel) {
  void markChannelAsRead(serverUrl, channelId);
  void fetchChannelStats(serverUrl, channelId, { groupLabel });
  void fetchGroupsForChannelIfConstrained(serverUrl, channelId, { groupLabel });
  void AppsManagerSingleton.fetchBindingsOnVisit(serverUrl, channelId, groupLabel);
}

/** Opens the last visited channel of a team, by default of the current one. */
export const switchToLastChannel = (serverUrl: string, teamId?: string) =>
  attempt('error on switching to the last channel', serverUrl, async ({ database }) => {
    const channelId = await getNthLastChannelFromTeam(database, teamId || (await getCurrentTeamId(database)));
    return channelId ? switchToChannelById(serverUrl, channelId, { teamId }) : {};
  });

/**
 * Closes the current channel. Opens the channel that was visited before it in a team, by default the current one, or
 * none if there is no other.
 */
export const switchToPenultimateChannel = (serverUrl: string, teamId?: string) =>
  attempt('error on switching to an earlier channel', serverUrl, async ({ database, operator }) => {
    const closedId = await getCurrentChannelId(database);
    const options = { n: 1, ignoreChannelId: closedId };
    const channelId = await getNthLastChannelFromTeam(database, teamId || (await getCurrentTeamId(database)), options);
    if (channelId && channelId !== closedId) await switchToChannelById(serverUrl, channelId, { teamId });
    else await setCurrentChannelId(operator, '');
    await dismissAllModalsAndPopToRoot(); // the user may be in one of the channel's threads
    return {};
  });

/**
 * Tells the server that the user has read a channel. The server then no longer tells how much was new there, so
 * requests that ask for that come first: a load that is due or, if the load has already brought the channel
 * (`isLoaded`), a running refresh of the channel. A channel that the user has marked as unread stays so until they open
 * it anew, even if they still look at it.
 */
export const markChannelAsRead = (serverUrl: string, channelId: string, { isLoaded = false } = {}) =>
  attemptLocally('error on markChannelAsRead', serverUrl, async ({ database }) => {
    const { lastPostAt: until = 0, manuallyUnread = false } = (await getMyChannel(database, channelId)) ?? {};
    if (manuallyUnread) return {};
    const after = isLoaded ? whenRefreshed(serverUrl, channelId) : WebsocketManagerSingleton.whenCurrent(serverUrl);
    await (await wish(serverUrl, { kind: 'channel_reading', subject: channelId, value: { until }, after })).sent;
    // The channel is still unread if a message has arrived meanwhile, if the user has marked the channel as unread, or
    // if the server's answer has no time. A newer post that doesn't count as unread may also have kept the server from
    // being told. In all these cases, ask the server how things stand.
    const { isUnread = false, lastPostAt = 0 } = (await getMyChannel(database, channelId)) ?? {};
    if (isUnread || lastPostAt > until) {
      void refreshChannel(serverUrl, channelId);
      // A busy server answers only after minutes, and meanwhile it must hear what the user goes on reading.
      await whenRefreshed(serverUrl, channelId);
    }
    return {};
  });

/** Tells the server that the user no longer looks at any channel. */
export const unsetActiveChannelOnServer = (serverUrl: string) =>
  attempt('error on unsetActiveChannelOnServer', serverUrl, async ({ client }) => {
    await client.viewMyChannel('');
    return {};
  });
