/** Creates and names direct and group messages. They belong to no team, and the app names them after their members. */

import { type ActionResult, attempt, type FetchOptions } from '@/actions/attempt';
import { updateDmGmDisplayName } from '@/actions/local/channel';
import { orFoundDone } from '@/actions/lost_answer';
import { about, inOrder } from '@/actions/order';
import { orResync } from '@/actions/resync';
import type { Client } from '@/client/rest/client';
import { General, Preferences } from '@/constants';
import type { ServerDatabase } from '@/database/manager/database_manager';
import type { ChannelModel } from '@/database/models/channel';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import {
  getChannelByName,
  getMembersCountByChannelsId,
  getMyChannel,
  queryChannelsById,
} from '@/database/queries/channel';
import { getCurrentUserId } from '@/database/queries/system';
import { getCurrentUser, getTeammateNameDisplay, queryUsersById } from '@/database/queries/user';
import { serverNow } from '@/state/server_clock';
import type { ApiChannel } from '@/types/channel';
import { inTurn } from '@/utils/async/in_turn';
import { getDirectChannelName } from '@/utils/channel/channel';
import { displayGroupMessageName, displayUsername, getUserIdFromChannelName } from '@/utils/user/user';
import { storeJoinedChannel } from './channel_membership';
import { switchToChannelById } from './channel_switch';
import { openChannelIfNeeded, savePreference } from './preference';
import { fetchPartners, fetchProfilesInGroupChannels } from './user';

type Server = ServerDatabase & { client: Client };

const { DM_CHANNEL } = General;
const { CHANNEL_OPEN_TIME, DIRECT_CHANNEL_SHOW, GROUP_CHANNEL_SHOW } = Preferences.CATEGORIES;

/** Opens the direct message with a user, who may be the current one. Creates it if needed. */
export const makeDirectChannel = (
  serverUrl: string,
  userId: string,
  { displayName = '', shouldSwitchToChannel = true }: { displayName?: string; shouldSwitchToChannel?: boolean } = {},
): Promise<ActionResult<{ data: ApiChannel | ChannelModel }>> =>
  attempt('error on makeDirectChannel', serverUrl, async ({ database }) => {
    const stored = await findDirectChannel(database, await getCurrentUserId(database), userId);
    const result = stored ? { data: stored } : await createDirectChannel(serverUrl, userId, displayName);
    if (result.data && shouldSwitchToChannel) void switchToChannelById(serverUrl, result.data.id);
    return result;
  });

/** Opens the group message with other users. Creates it if needed. */
export async function makeGroupChannel(
  serverUrl: string,
  userIds: string[],
  { shouldSwitchToChannel = true }: { shouldSwitchToChannel?: boolean } = {},
) {
  const result = await attempt('error on makeGroupChannel', serverUrl, async ({ database }) =>
    createGroupChannel(serverUrl, [await getCurrentUserId(database), ...userIds]),
  );
  if (result.data && shouldSwitchToChannel) void switchToChannelById(serverUrl, result.data.id);
  return result;
}

/** Creates the direct message with a user, or resolves to the existing one. */
export const createDirectChannel = (serverUrl: string, userId: string, displayName = '') =>
  attempt('error on createDirectChannel', serverUrl, async (server) => {
    const currentUser = await demandCurrentUser(server.database);
    const stored = await findDirectChannel(server.database, currentUser.id, userId);
    if (stored) {
      void openChannelIfNeeded(serverUrl, stored.id);
      return { data: stored.toApi() };
    }
    const channel = await openOnServer(() => server.client.createDirectChannel([userId, currentUser.id]));
    if (displayName) channel.display_name = displayName;
    const shown = { category: DIRECT_CHANNEL_SHOW, name: userId };
    await storeConversation(serverUrl, server, { user: currentUser, channel, shown });
    return { data: channel };
  });

/** Creates the group message of these users, or resolves to the existing one. `userIds` includes the current user. */
export const createGroupChannel = (serverUrl: string, userIds: string[]) =>
  attempt('error on createGroupChannel', serverUrl, async (server) => {
    const currentUser = await demandCurrentUser(server.database);
    const channel = await openOnServer(() => server.client.createGroupChannel(userIds));
    if (await getMyChannel(server.database, channel.id)) {
      void openChannelIfNeeded(serverUrl, channel.id);
      return { data: channel };
    }
    const shown = { category: GROUP_CHANNEL_SHOW, name: channel.id };
    await storeConversation(serverUrl, server, { user: currentUser, channel, shown });
    return { data: channel };
  });

/** The server answers a second request with the conversation that the first one has made. */
const openOnServer = (open: () => Promise<ApiChannel>) => orFoundDone(open, open);

/** Opens the direct message with the bot that asks for the user's opinion of the server. */
export const goToNPSChannel = (serverUrl: string) =>
  attempt('error on goToNPSChannel', serverUrl, async ({ client }) => {
    const bot = await client.getUserByUsername(General.NPS_PLUGIN_BOT_USERNAME);
    const { error, data: channel } = await createDirectChannel(serverUrl, bot.id);
    if (!channel) return { error: error ?? new Error('channel not found') };
    return switchToChannelById(serverUrl, channel.id, { teamId: channel.team_id });
  });

async function demandCurrentUser(database: Database): Promise<UserModel> {
  const user = await getCurrentUser(database);
  if (!user) throw new Error('Cannot get the current user');
  return user;
}

async function findDirectChannel(database: Database, currentUserId: string, userId: string) {
  const channel = await getChannelByName(database, '', getDirectChannelName(currentUserId, userId));
  return channel && (await getMyChannel(database, channel.id)) ? channel : undefined;
}

interface StoreConversationOptions {
  user: UserModel;
  channel: ApiChannel;
  shown: { category: string; name: string };
}

/**
 * Stores a new direct or group message with its name, its members and its place in the channel list, and saves the
 * preferences that show it there.
 */
async function storeConversation(
  serverUrl: string,
  { client, database, operator }: Server,
  { user: { id: user_id, locale }, channel, shown }: StoreConversationOptions,
) {
  // Asks for the members before `inOrder` waits: an event about the new channel has mostly arrived first, and its
  // handler would only ask for them after its other requests.
  const naming = fetchMissingDirectChannelsInfo(serverUrl, [channel], {
    locale,
    teammateDisplayNameSetting: await getTeammateNameDisplay(database),
    currentUserId: user_id,
    fetchOnly: true,
  });
  await inOrder(serverUrl, [about.channel(channel.id)], async () => {
    if (await getMyChannel(database, channel.id)) return;
    const [membership] = await Promise.all([client.getChannelMember(channel.id, user_id), naming]);
    await storeJoinedChannel(serverUrl, operator, { channel, member: membership });
  });
  await savePreference(serverUrl, [
    { ...shown, user_id, value: 'true' },
    { category: CHANNEL_OPEN_TIME, name: channel.id, user_id, value: String(serverNow(serverUrl)) },
  ]);
}

/** Fetches the members of stored direct and group messages, and names those that have no name. */
export const fetchDirectChannelsInfo = (serverUrl: string, directChannels: ChannelModel[]) =>
  attempt('error on fetchDirectChannelsInfo', serverUrl, async ({ database }) => {
    const setting = await getTeammateNameDisplay(database);
    const currentUser = await getCurrentUser(database);
    const channels = directChannels.map((channel) => channel.toApi());
    return fetchMissingDirectChannelsInfo(serverUrl, channels, {
      locale: currentUser?.locale,
      teammateDisplayNameSetting: setting,
      currentUserId: currentUser?.id,
    });
  });

interface FetchMissingDirectChannelsInfoOptions extends FetchOptions {
  locale?: string;
  teammateDisplayNameSetting?: string;
  currentUserId?: string;
}

/**
 * Fetches unknown members of direct and group messages, and sets the resulting names in `channels`. Resolves to the
 * channels that it has named. With `fetchOnly`, only the members are stored.
 */
export const fetchMissingDirectChannelsInfo = (
  serverUrl: string,
  channels: ApiChannel[],
  {
    locale,
    teammateDisplayNameSetting,
    currentUserId = '',
    fetchOnly = false,
    groupLabel,
  }: FetchMissingDirectChannelsInfoOptions = {},
) =>
  attempt('error on fetchMissingDirectChannelsInfo', serverUrl, async ({ database, operator }) => {
    const direct = channels.filter(({ type }) => type === DM_CHANNEL);
    const groups = channels.filter(({ type }) => type !== DM_CHANNEL);
    const unnamed = await findUnnamed(database, direct, currentUserId);
    // In turn, since a sync and the channel list ask for the same people at the same time.
    const [ofDirect, ofGroups] = await inTurn('members', serverUrl, async () => {
      const unknown = await withoutMembers(database, direct);
      return Promise.all([
        unknown.length ? fetchPartners(serverUrl, unknown, { currentUserId, groupLabel }) : { users: [] },
        fetchProfilesInGroupChannels(serverUrl, idsOf(groups), { groupLabel }),
      ]);
    });
    for (const result of [ofDirect, ofGroups]) void orResync(serverUrl, result);
    const members = new Map((ofGroups.data ?? []).map(({ channelId, users }) => [channelId, users ?? []]));
    const partners = new Map(
      (await queryPartners(database, unnamed, currentUserId).fetch()).map((user) => [user.id, user]),
    );

    const named = [
      ...unnamed.filter((channel) => {
        const partner = partners.get(getUserIdFromChannelName(currentUserId, channel.name));
        return rename(
          channel,
          displayUsername(partner, {
            locale,
            teammateNameDisplay: teammateDisplayNameSetting,
            useFallbackUsername: false,
          }),
        );
      }),
      ...groups.filter((channel) => {
        const users = members.get(channel.id) ?? [];
        return rename(
          channel,
          displayGroupMessageName(users, {
            locale,
            teammateNameDisplay: teammateDisplayNameSetting,
            excludeUserId: currentUserId,
          }),
        );
      }),
    ];
    if (!fetchOnly && named.length) {
      const models = await operator.handleChannel({ channels: named, prepareRecordsOnly: true });
      await operator.batchRecords(models, 'fetchMissingDirectChannelInfo');
    }
    // Channels whose members were stored already also need new names when the name format has changed meanwhile.
    if (!fetchOnly) await updateDmGmDisplayName(serverUrl, idsOf(channels));
    return { directChannels: named, users: [...(ofDirect.users ?? []), ...[...members.values()].flat()] };
  });

/** Finds direct messages without a name. Always includes the user's direct message with themselves. */
async function findUnnamed(database: Database, direct: ApiChannel[], currentUserId: string): Promise<ApiChannel[]> {
  const stored = await queryChannelsById(database, idsOf(direct)).fetch();
  const named = new Set(stored.filter(({ displayName }) => displayName).map(({ id }) => id));
  const own = getDirectChannelName(currentUserId, currentUserId);
  return direct.filter(({ id, name, display_name }) => name === own || !(display_name || named.has(id)));
}

/** The channels whose members aren't stored, except perhaps the current user. */
async function withoutMembers(database: Database, channels: ApiChannel[]): Promise<ApiChannel[]> {
  const counts = await getMembersCountByChannelsId(database, idsOf(channels));
  return channels.filter(({ id }) => (counts[id] ?? 0) <= 1);
}

const queryPartners = (database: Database, channels: ApiChannel[], currentUserId: string) =>
  queryUsersById(
    database,
    channels.map(({ name }) => getUserIdFromChannelName(currentUserId, name)),
  );

/**
 * Sets the channel's name, unless `name` is empty. `fake` says that the app made the name, so that it replaces the
 * stored one.
 */
function rename(channel: ApiChannel, name: string): boolean {
  if (name) Object.assign(channel, { display_name: name, fake: true });
  return Boolean(name);
}

const idsOf = (channels: ApiChannel[]) => channels.map(({ id }) => id);
