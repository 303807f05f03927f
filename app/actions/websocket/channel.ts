/** Handles events about channels. They also arrive for the user's own changes, which are mostly stored already. */

import { prepareConvertedGMCategories } from '@/actions/local/category';
import { markChannelAsViewed, removeCurrentUserFromChannel, setChannelDeleteAt } from '@/actions/local/channel';
import { isChannelShown } from '@/actions/local/main_pane';
import { isForbiddenOrNotFound } from '@/actions/lost_answer';
import { refreshCategories } from '@/actions/remote/category';
import { handleKickFromChannel, storeJoinedChannel } from '@/actions/remote/channel_membership';
import { fetchDirectChannelsInfo, fetchMissingDirectChannelsInfo } from '@/actions/remote/direct_channel';
import { fetchChannelStats, fetchMyChannel } from '@/actions/remote/load_channels';
import { fetchPostsForChannel } from '@/actions/remote/post';
import { refreshChannel } from '@/actions/remote/refresh_channel';
import { fetchRolesIfNeeded } from '@/actions/remote/role';
import { fetchUsersByIds, updateUsersNoLongerVisible } from '@/actions/remote/user';
import { orResync } from '@/actions/resync';
import {
  leaveCallIn,
  loadCallForChannel,
  userLeftChannelErr,
  userRemovedFromChannelErr,
  wasInCall,
} from '@/calls/calls';
import { Events, General } from '@/constants';
import type { ServerDatabase } from '@/database/manager/database_manager';
import type { Model } from '@/database/objects/model';
import { toChannelInfo } from '@/database/operator/channel';
import { addChannelMembership, deleteChannelMembership } from '@/database/operator/channel_preparation';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { getChannelById, getMyChannel } from '@/database/queries/channel';
import { getConfigValue } from '@/database/queries/config';
import { getCurrentChannelId, getCurrentTeamId, getCurrentUserId } from '@/database/queries/system';
import { getCurrentUser, getTeammateNameDisplay } from '@/database/queries/user';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { WebsocketEventMessage } from '@/types/websocket';
import { isDMorGM } from '@/utils/channel/channel';
import { DeviceEvents } from '@/utils/device_events';
import { ensureNumber, ensureString, safeParseJSON } from '@/utils/values';
import { handle, handleInPostTurn } from './handle';

// Channels that the user joins.

export const handleChannelCreatedEvent = (serverUrl: string, { data }: WebsocketEventMessage) =>
  handle('handleChannelCreatedEvent', serverUrl, (server) =>
    addIfMissing(serverUrl, server, ensureString(data.channel_id)),
  );

export const handleDirectAddedEvent = (serverUrl: string, { broadcast }: WebsocketEventMessage) =>
  handle('handleDirectAddedEvent', serverUrl, (server) => addIfMissing(serverUrl, server, broadcast.channel_id ?? ''));

/** Stores a channel that isn't stored yet. Resolves to false if the user isn't a member. */
async function addIfMissing(serverUrl: string, server: ServerDatabase, channelId: string): Promise<boolean> {
  const known = await (await getMyChannel(server.database, channelId))?.channel.fetch();
  if (!known) return addChannel(serverUrl, server, channelId);
  // The channel may have been stored with a list of channels, without its place in the categories or the name of a
  // direct message.
  void refreshCategories(serverUrl, known.teamId);
  if (isDMorGM(known)) void fetchDirectChannelsInfo(serverUrl, [known]);
  return true;
}

/**
 * Fetches and stores a channel. Resolves to false if the user is no longer a member. Rejects if the server doesn't
 * answer.
 */
export async function addChannel(serverUrl: string, { database, operator }: ServerDatabase, channelId: string) {
  const {
    error,
    channels: [channel] = [],
    memberships: [member] = [],
  } = await fetchMyChannel(serverUrl, channelId, { fetchOnly: true });
  if (error && !isForbiddenOrNotFound(error)) throw error;
  if (!channel || !member) return false;
  if (isDMorGM(channel)) {
    const { id, locale } = (await getCurrentUser(database)) ?? {};
    const setting = await getTeammateNameDisplay(database);
    await fetchMissingDirectChannelsInfo(serverUrl, [channel], {
      locale,
      teammateDisplayNameSetting: setting,
      currentUserId: id,
      fetchOnly: true,
    });
  }
  await storeJoinedChannel(serverUrl, operator, { channel, member });
  return true;
}

// Users who join or leave.

export const handleUserAddedToChannelEvent = (serverUrl: string, message: WebsocketEventMessage) =>
  handle('handleUserAddedToChannelEvent', serverUrl, async (server) => {
    const { database, operator } = server;
    const { userId, channelId } = readMember(message);
    if (userId === (await getCurrentUserId(database))) {
      if (!(await addIfMissing(serverUrl, server, channelId))) return;
      void fetchPostsForChannel(serverUrl, channelId);
      loadCallForChannel(serverUrl, channelId);
    } else {
      if (!(await getChannelById(database, channelId))) return;
      const { error } = await addChannelMembership(operator, userId, channelId);
      if (error) throw error;
      void fetchUsersByIds(serverUrl, [userId]);
      DeviceEvents.emit(Events.CHANNEL_MEMBER_CHANGED, { serverUrl, channelId, userId, isMember: true });
    }
    void fetchChannelStats(serverUrl, channelId);
  });

export const handleUserRemovedFromChannelEvent = (serverUrl: string, message: WebsocketEventMessage) =>
  handle('handleUserRemovedFromChannelEvent', serverUrl, async ({ database, operator }) => {
    const { userId, channelId } = readMember(message);
    const user = await getCurrentUser(database);
    if (!user) return;
    if (user.id === userId) {
      const hasLeft = message.data.remover_id === userId; // on another device
      const isTold = leaveCallIn(serverUrl, channelId, hasLeft ? userLeftChannelErr : userRemovedFromChannelErr);
      await handleKickFromChannel(serverUrl, channelId, hasLeft || isTold ? null : Events.LEAVE_CHANNEL);
      await removeCurrentUserFromChannel(serverUrl, channelId);
    } else {
      await deleteChannelMembership(operator, userId, { channelId, prepareRecordsOnly: false });
      DeviceEvents.emit(Events.CHANNEL_MEMBER_CHANGED, { serverUrl, channelId, userId, isMember: false });
      // Any other channel has its members counted when it opens.
      if ((await getCurrentChannelId(database)) === channelId) void fetchChannelStats(serverUrl, channelId);
    }
    if (user.isGuest) void updateUsersNoLongerVisible(serverUrl);
  });

const readMember = ({ data, broadcast }: WebsocketEventMessage) => ({
  userId: ensureString(data.user_id) || (broadcast.user_id ?? ''),
  channelId: ensureString(data.channel_id) || (broadcast.channel_id ?? ''),
});

/** The roles and notification settings of the user's own membership have changed. */
export const handleChannelMemberUpdatedEvent = (serverUrl: string, { data }: WebsocketEventMessage) =>
  handle('handleChannelMemberUpdatedEvent', serverUrl, async ({ database, operator }) => {
    const member = safeParseJSON(data.channelMember);
    if (!isMembership(member)) return;
    const myChannel = await getMyChannel(database, member.channel_id);
    if (!myChannel) return;
    const models: Model[] = [
      myChannel.prepareUpdate((row) => {
        row.roles = member.roles;
      }),
      ...(await operator.handleMyChannelSettings({ settings: [member], prepareRecordsOnly: true })),
      ...(await operator.handleChannelMembership({ channelMemberships: [member], prepareRecordsOnly: true })),
    ];
    await operator.batchRecords(models, 'handleChannelMemberUpdatedEvent');
    void orResync(serverUrl, fetchRolesIfNeeded(serverUrl, member.roles.split(' ')));
  });

// Channels that change.

export const handleChannelUpdatedEvent = (serverUrl: string, { data }: WebsocketEventMessage) =>
  handle('handleChannelUpdatedEvent', serverUrl, async ({ database, operator }) => {
    const channel = safeParseJSON(data.channel);
    if (!isChannel(channel)) return;
    const formerType = (await getChannelById(database, channel.id))?.type;
    if (!formerType) return; // the user has left it since
    const { id, team_id: teamId } = channel;
    const isConverted = formerType === General.GM_CHANNEL && channel.type === General.PRIVATE_CHANNEL;
    const models: Model[] = [
      ...(await operator.handleChannel({ channels: [channel], prepareRecordsOnly: true })),
      ...(await operator.handleChannelInfo({ channelInfos: [toChannelInfo(channel)], prepareRecordsOnly: true })),
      ...(isConverted ? await prepareConvertedGMCategories(operator, id, teamId) : []),
    ];
    await operator.batchRecords(models, 'handleChannelUpdatedEvent');
    if (!isConverted) return;
    const isOpen = (await getCurrentChannelId(database)) === id;
    if (isOpen && (await getCurrentTeamId(database)) !== teamId) await setCurrentTeamId(operator, teamId);
  });

/** The channel has become private or public. The event doesn't tell which, so fetch the channel. */
export async function handleChannelConvertedEvent(serverUrl: string, { data }: WebsocketEventMessage): Promise<void> {
  void refreshChannel(serverUrl, ensureString(data.channel_id));
}

/** The channel was archived. */
export const handleChannelDeletedEvent = (serverUrl: string, { data }: WebsocketEventMessage) =>
  handle('handleChannelDeletedEvent', serverUrl, async ({ database }) => {
    const id = ensureString(data.channel_id);
    const user = await getCurrentUser(database);
    if (!user) return;
    const channel = await getChannelById(database, id);
    // Tell people why their call has ended, on whatever screen they are. If they have archived the channel on this
    // device, it is stored as archived by now, and they know.
    const isTold = channel?.deleteAt === 0 && wasInCall({ serverUrl, channelId: id });
    if (isTold) DeviceEvents.emit(Events.CHANNEL_ARCHIVED, channel.displayName);
    await setChannelDeleteAt(serverUrl, id, ensureNumber(data.delete_at));
    if (user.isGuest) void updateUsersNoLongerVisible(serverUrl);
    if ((await getConfigValue(database, 'ExperimentalViewArchivedChannels')) === 'true') return;
    await handleKickFromChannel(serverUrl, id, isTold ? null : Events.CHANNEL_ARCHIVED);
    await removeCurrentUserFromChannel(serverUrl, id);
  });

/**
 * The channel was restored. A device that deletes archived channels has to fetch it again, even if the user has
 * restored it there. Another one asks for its counts: no load brings them while a channel is archived.
 */
export const handleChannelUnarchiveEvent = (serverUrl: string, { data }: WebsocketEventMessage) =>
  handle('handleChannelUnarchiveEvent', serverUrl, async (server) => {
    const id = ensureString(data.channel_id);
    if (!(await addIfMissing(serverUrl, server, id))) return;
    await setChannelDeleteAt(serverUrl, id, 0);
    void refreshChannel(serverUrl, id);
  });

/** The user has viewed the channel on this or another device. If it is open here, the line above new messages stays. */
export const handleChannelViewedEvent = (serverUrl: string, { data }: WebsocketEventMessage) =>
  handleInPostTurn('handleChannelViewedEvent', serverUrl, async ({ database }) => {
    const id = ensureString(data.channel_id);
    const isShown = await isChannelShown(serverUrl, database, id);
    await markChannelAsViewed(serverUrl, id, {
      keepViewTimes: isShown || EphemeralStoreSingleton.isSwitchingToChannel(id),
    });
  });

/**
 * The user has viewed several channels. Their ids are the keys of `channel_times`.
 * @public
 */
export const handleMultipleChannelsViewedEvent = (serverUrl: string, message: WebsocketEventMessage) =>
  handle('handleMultipleChannelsViewedEvent', serverUrl, async () => {
    const view = (channel_id: string) => handleChannelViewedEvent(serverUrl, { ...message, data: { channel_id } });
    await Promise.all(Object.keys(message.data.channel_times ?? {}).map(view));
  });

const isChannel = (value: unknown): value is ApiChannel =>
  typeof value === 'object' && value !== null && 'id' in value && 'team_id' in value;

const isMembership = (value: unknown): value is ApiChannelMembership =>
  typeof value === 'object' && value !== null && 'channel_id' in value && 'roles' in value;
