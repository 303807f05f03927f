/**
 * What a server tells of channels. The events of one channel are handled one after another, or someone who is added and
 * removed at once would stay. What this device does itself is left to the action that does it.
 */
import { attemptLocally } from '@/actions/attempt';
import { handleConvertedGMCategories } from '@/actions/local/category';
import {
  markChannelAsViewed,
  removeCurrentUserFromChannel,
  setChannelDeleteAt,
  updateChannelInfoFromChannel,
  updateMyChannelFromWebsocket,
} from '@/actions/local/channel';
import { prepareNewChannel } from '@/actions/local/new_channel';
import { inPostTurn } from '@/actions/local/post_turn';
import { refreshCategories } from '@/actions/remote/category';
import { handleKickFromChannel } from '@/actions/remote/channel_membership';
import { fetchMissingDirectChannelsInfo } from '@/actions/remote/direct_channel';
import { fetchChannelById, fetchChannelStats, fetchMyChannel } from '@/actions/remote/load_channels';
import { fetchPostsForChannel } from '@/actions/remote/post';
import { fetchRolesIfNeeded } from '@/actions/remote/role';
import { syncThreadsOfNewChannel } from '@/actions/remote/thread';
import { fetchUsersByIds, updateUsersNoLongerVisible } from '@/actions/remote/user';
import { Events, General, Screens } from '@/constants';
import type { ServerDatabase } from '@/database/manager/database_manager';
import type { Model } from '@/database/objects/model';
import { getActiveServerUrl } from '@/database/queries/app/servers';
import { getChannelById, getMyChannel } from '@/database/queries/channel';
import { deleteChannelMembership } from '@/database/queries/channel_preparation';
import { getConfigValue } from '@/database/queries/config';
import { getCurrentChannelId, getCurrentTeamId, getCurrentUserId, setCurrentTeamId } from '@/database/queries/system';
import { getCurrentUser, getTeammateNameDisplay } from '@/database/queries/user';
import {
  getCurrentCall,
  leaveCall,
  loadCallForChannel,
  userLeftChannelErr,
  userRemovedFromChannelErr,
} from '@/managers/calls';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { WebSocketMessage } from '@/types/websocket';
import { isDMorGM } from '@/utils/channel';
import { isTablet } from '@/utils/device';
import { inTurn } from '@/utils/in_turn';
import { ensureNumber, ensureString, isStringArray, safeParseJSON } from '@/utils/values';

interface Event extends ServerDatabase {
  serverUrl: string;
  channelId: string;
}

async function handle(name: string, serverUrl: string, channelId: string, work: (event: Event) => Promise<unknown>) {
  await inTurn(`channel ${serverUrl} ${channelId}`, () =>
    attemptLocally(`Failed ${name}`, serverUrl, async ({ database, operator }) => {
      await work({ serverUrl, channelId, database, operator });
      return {};
    }),
  );
}

// Channels that the user comes into.

export async function handleChannelCreatedEvent(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  if (EphemeralStoreSingleton.creatingChannel) return;
  await handle('handleChannelCreatedEvent', serverUrl, ensureString(data.channel_id), addIfMissing);
}

export async function handleDirectAddedEvent(serverUrl: string, { data, broadcast }: WebSocketMessage): Promise<void> {
  if (isCreating(data)) return;
  await handle('handleDirectAddedEvent', serverUrl, broadcast.channel_id ?? '', addIfMissing);
}

function isCreating({ teammate_id, teammate_ids }: WebSocketMessage['data']): boolean {
  const creating = EphemeralStoreSingleton.creatingDMorGMTeammates;
  const parsed = teammate_ids ? safeParseJSON(teammate_ids) : [teammate_id];
  const teammates = isStringArray(parsed) ? parsed : [];
  return creating.length > 0 && creating.length === teammates.length && creating.every((id) => teammates.includes(id));
}

/** Gives whether the user is in it now. */
async function addIfMissing({ serverUrl, channelId, database, operator }: Event): Promise<boolean> {
  const known = await (await getMyChannel(database, channelId))?.channel.fetch();
  if (known) {
    void refreshCategories(serverUrl, known.teamId);
    return true;
  }
  const { channels: [channel] = [], memberships: [member] = [] } = await fetchMyChannel(serverUrl, '', channelId, true);
  if (!channel || !member) return false;
  if (isDMorGM(channel)) {
    const { id, locale } = (await getCurrentUser(database)) ?? {};
    const setting = await getTeammateNameDisplay(database);
    await fetchMissingDirectChannelsInfo(serverUrl, [channel], locale, setting, id, true);
  }
  await operator.batchRecords(await prepareNewChannel(serverUrl, operator, channel, member), 'new channel');
  void refreshCategories(serverUrl, channel.team_id);
  void syncThreadsOfNewChannel(serverUrl, channel.team_id);
  return true;
}

/** For a message in an unknown channel: whether it is new here or has come meanwhile; nothing when it can't be had. */
export async function bringChannel(serverUrl: string, id: string): Promise<'new' | 'there' | undefined> {
  let arrival: 'new' | 'there' | undefined;
  await handle('bringChannel', serverUrl, id, async (event) => {
    if (await getMyChannel(event.database, id)) arrival = 'there';
    else if (await addIfMissing(event)) arrival = 'new';
  });
  return arrival;
}

// People who come and go.

export async function handleUserAddedToChannelEvent(serverUrl: string, { data, broadcast }: WebSocketMessage) {
  const userId = ensureString(data.user_id) || (broadcast.user_id ?? '');
  const channelId = ensureString(data.channel_id) || (broadcast.channel_id ?? '');
  const isByAction =
    EphemeralStoreSingleton.isAddingToTeam(ensureString(data.team_id)) ||
    EphemeralStoreSingleton.isJoiningChannel(channelId);
  await handle('handleUserAddedToChannelEvent', serverUrl, channelId, async (event) => {
    if (userId !== (await getCurrentUserId(event.database))) await addMember(event, userId);
    else if (isByAction) return;
    else if (await addIfMissing(event)) {
      await fetchPostsForChannel(serverUrl, channelId);
      loadCallForChannel(serverUrl, channelId);
    }
    await fetchChannelStats(serverUrl, channelId);
  });
}

async function addMember({ serverUrl, channelId, database, operator }: Event, userId: string) {
  const { users = [] } = await fetchUsersByIds(serverUrl, [userId], true);
  const models: Model[] = users.length ? await operator.handleUsers({ users, prepareRecordsOnly: true }) : [];
  if (await getChannelById(database, channelId)) {
    const channelMemberships = [{ channel_id: channelId, user_id: userId }];
    models.push(...(await operator.handleChannelMembership({ channelMemberships, prepareRecordsOnly: true })));
  }
  await operator.batchRecords(models, 'handleUserAddedToChannelEvent');
}

export async function handleUserRemovedFromChannelEvent(serverUrl: string, { data, broadcast }: WebSocketMessage) {
  const userId = ensureString(data.user_id) || (broadcast.user_id ?? '');
  const channelId = ensureString(data.channel_id) || (broadcast.channel_id ?? '');
  if (EphemeralStoreSingleton.isLeavingChannel(channelId)) {
    leaveCallIn(serverUrl, channelId, userLeftChannelErr);
    return;
  }
  await handle('handleUserRemovedFromChannelEvent', serverUrl, channelId, async ({ database, operator }) => {
    const user = await getCurrentUser(database);
    if (!user) return;
    if (user.id === userId) {
      await handleKickFromChannel(serverUrl, channelId);
      await removeCurrentUserFromChannel(serverUrl, channelId);
      leaveCallIn(serverUrl, channelId, userRemovedFromChannelErr);
    } else {
      await deleteChannelMembership(operator, userId, channelId);
    }
    if (user.isGuest) await updateUsersNoLongerVisible(serverUrl);
  });
}

function leaveCallIn(serverUrl: string, channelId: string, reason: Error) {
  const call = getCurrentCall();
  if (call?.serverUrl === serverUrl && call.channelId === channelId) leaveCall(reason);
}

/** The user's own membership: roles and notification settings. */
export async function handleChannelMemberUpdatedEvent(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  const member = safeParseJSON(data.channelMember);
  if (!isMembership(member)) return;
  await handle('handleChannelMemberUpdatedEvent', serverUrl, member.channel_id, async ({ operator }) => {
    const { model } = await updateMyChannelFromWebsocket(serverUrl, member, true);
    if (!model) return;
    const { roles = [] } = await fetchRolesIfNeeded(serverUrl, member.roles.split(' '), true);
    const models: Model[] = [
      model,
      ...(await operator.handleMyChannelSettings({ settings: [member], prepareRecordsOnly: true })),
      ...(await operator.handleChannelMembership({ channelMemberships: [member], prepareRecordsOnly: true })),
      ...(roles.length ? await operator.handleRole({ roles, prepareRecordsOnly: true }) : []),
    ];
    await operator.batchRecords(models, 'handleChannelMemberUpdatedEvent');
  });
}

// Channels that change.

export async function handleChannelUpdatedEvent(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  const channel = safeParseJSON(data.channel);
  if (!isChannel(channel) || EphemeralStoreSingleton.isConvertingChannel(channel.id)) return;
  await handle('handleChannelUpdatedEvent', serverUrl, channel.id, async ({ database, operator }) => {
    const formerType = (await getChannelById(database, channel.id))?.type;
    const { model: info = [] } = await updateChannelInfoFromChannel(serverUrl, channel, true);
    const rows = await operator.handleChannel({ channels: [channel], prepareRecordsOnly: true });
    await operator.batchRecords([...rows, ...info], 'handleChannelUpdatedEvent');

    if (formerType !== General.GM_CHANNEL || channel.type !== General.PRIVATE_CHANNEL) return;
    await handleConvertedGMCategories(serverUrl, channel.id, channel.team_id);
    const isOpen = (await getCurrentChannelId(database)) === channel.id;
    if (isOpen && (await getCurrentTeamId(database)) !== channel.team_id) {
      await setCurrentTeamId(operator, channel.team_id);
    }
  });
}

/** From public to private, or back. */
export async function handleChannelConvertedEvent(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  const id = ensureString(data.channel_id);
  if (EphemeralStoreSingleton.isConvertingChannel(id)) return;
  await handle('handleChannelConvertedEvent', serverUrl, id, async ({ operator }) => {
    const { channel } = await fetchChannelById(serverUrl, id);
    if (channel) await operator.handleChannel({ channels: [channel], prepareRecordsOnly: false });
  });
}

/** It was archived. */
export async function handleChannelDeletedEvent(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  const id = ensureString(data.channel_id);
  if (EphemeralStoreSingleton.isLeavingChannel(id) || EphemeralStoreSingleton.isArchivingChannel(id)) return;
  await handle('handleChannelDeletedEvent', serverUrl, id, async ({ database }) => {
    const user = await getCurrentUser(database);
    if (!user) return;
    await setChannelDeleteAt(serverUrl, id, ensureNumber(data.delete_at));
    if (user.isGuest) void updateUsersNoLongerVisible(serverUrl);
    if ((await getConfigValue(database, 'ExperimentalViewArchivedChannels')) === 'true') return;
    await handleKickFromChannel(serverUrl, id, Events.CHANNEL_ARCHIVED);
    await removeCurrentUserFromChannel(serverUrl, id);
  });
}

/** Where archived channels don't stay on the device, it has to come back. */
export async function handleChannelUnarchiveEvent(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  const id = ensureString(data.channel_id);
  await handle('handleChannelUnarchiveEvent', serverUrl, id, async (event) => {
    if (await getMyChannel(event.database, id)) await setChannelDeleteAt(serverUrl, id, 0);
    else await addIfMissing(event);
  });
}

// Channels that the user looked at elsewhere. One that is on screen here is marked by whoever shows it.

export const handleChannelViewedEvent = (serverUrl: string, { data }: WebSocketMessage): Promise<void> =>
  markAsViewed(serverUrl, [ensureString(data.channel_id)], 'handleChannelViewedEvent');

export const handleMultipleChannelsViewedEvent = (serverUrl: string, { data }: WebSocketMessage): Promise<void> =>
  markAsViewed(serverUrl, Object.keys(data.channel_times ?? {}), 'handleMultipleChannelsViewedEvent');

async function markAsViewed(serverUrl: string, channelIds: string[], label: string) {
  const work = () =>
    attemptLocally(`Failed ${label}`, serverUrl, async ({ database, operator }) => {
      const shownId = await getShownChannelId(serverUrl, await getCurrentChannelId(database));
      const elsewhere = channelIds.filter((id) => id !== shownId && !EphemeralStoreSingleton.isSwitchingToChannel(id));
      const marked = await Promise.all(elsewhere.map((id) => markChannelAsViewed(serverUrl, id, false, true)));
      await operator.batchRecords(
        marked.flatMap(({ member }) => member ?? []),
        label,
      );
      return {};
    });
  await inPostTurn(serverUrl, work);
}

/** A phone that has gone back to the channel list still has a current channel. */
async function getShownChannelId(serverUrl: string, currentChannelId: string): Promise<string | undefined> {
  if ((await getActiveServerUrl()) !== serverUrl) return undefined;
  const isShown = isTablet() || NavigationStoreSingleton.getScreensInStack().includes(Screens.CHANNEL);
  return isShown ? currentChannelId : undefined;
}

const isChannel = (value: unknown): value is ApiChannel =>
  typeof value === 'object' && value !== null && 'id' in value && 'team_id' in value;

const isMembership = (value: unknown): value is ApiChannelMembership =>
  typeof value === 'object' && value !== null && 'channel_id' in value && 'roles' in value;
