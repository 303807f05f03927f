/** Joins, leaves and creates channels, and adds and removes members. */

import { type ActionResult, attempt, attemptLocally } from '@/actions/attempt';
import { removeCurrentUserFromChannel, updateDmGmDisplayName } from '@/actions/local/channel';
import { endLeaving, whileLeaving } from '@/actions/local/leaving';
import { isBehindTab, isChannelOpen, isThreadOpen } from '@/actions/local/main_pane';
import { prepareNewChannel } from '@/actions/local/new_channel';
import { inPostTurn } from '@/actions/local/post_turn';
import { isForbiddenOrNotFound, isLike, isMissing, orFoundDone } from '@/actions/lost_answer';
import { about, inOrder } from '@/actions/order';
import { orResync } from '@/actions/resync';
import { leaveCallIn, loadCallForChannel, userLeftChannelErr } from '@/calls/calls';
import type { Client } from '@/client/rest/client';
import type { GroupLabel } from '@/client/rest/metrics';
import { Events, Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { deleteChannelMembership } from '@/database/operator/channel_preparation';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { prepareUsers } from '@/database/operator/user';
import { removeChannelFromTeamHistory } from '@/database/operator/visited_places';
import { getChannelById, getDefaultChannelForTeam, getMyChannel } from '@/database/queries/channel';
import {
  getCommonSystemValues,
  getCurrentChannelId,
  getCurrentTeamId,
  getCurrentUserId,
} from '@/database/queries/system';
import { getMyTeamById, getNthLastChannelFromTeam, queryMyTeams } from '@/database/queries/team';
import { getCurrentUser } from '@/database/queries/user';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { dismissAllModalsAndPopToRoot } from '@/navigation/navigation';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import { generateChannelNameFromDisplayName, isDMorGM, replaceTakenName } from '@/utils/channel/channel';
import { isTablet } from '@/utils/device';
import { DeviceEvents } from '@/utils/device_events';
import { logError } from '@/utils/log';
import { refreshCategories } from './category';
import { switchToChannelById, switchToLastChannel } from './channel_switch';
import { fetchChannelStats } from './load_channels';
import { syncThreadsOfNewChannel } from './load_threads';
import { setDirectChannelVisible } from './preference';
import { refreshChannel } from './refresh_channel';
import { fetchRolesIfNeeded } from './role';
import { fetchUsersByIds, updateUsersNoLongerVisible } from './user';

/**
 * Joins a channel, found by its id or by its name in the team. The user is always a member of their direct and group
 * messages, so these are only fetched.
 */
export const joinChannel = (
  serverUrl: string,
  teamId: string,
  { channelId, channelName, fetchOnly = false }: { channelId?: string; channelName?: string; fetchOnly?: boolean } = {},
): Promise<ActionResult<{ channel?: ApiChannel; member?: ApiChannelMembership }>> =>
  attempt('error on joinChannel', serverUrl, async ({ client, database, operator }) => {
    const named =
      !channelId && channelName
        ? await client.getChannelByName(teamId, channelName, { includeDeleted: true })
        : undefined;
    const id = channelId || named?.id;
    if (!id) return {};
    return inOrder(serverUrl, [about.channel(id)], async () => {
      const userId = await getCurrentUserId(database);
      const isMember = named && isDMorGM(named);
      const member = await (isMember ? client.getChannelMember(id, userId) : addMember(client, id, { userId }));
      const channel = named ?? (await client.getChannel(id));
      if (fetchOnly) return { channel, member };
      // The server has added the user, so the action succeeds even if the device can't store the channel.
      await storeJoinedChannel(serverUrl, operator, { channel, member }).catch((error) =>
        logError('FAILED TO BATCH CHANNELS', error),
      );
      loadCallForChannel(serverUrl, id);
      return { channel, member };
    });
  });

const addMember = (
  client: Client,
  channelId: string,
  { userId, postRootId }: { userId: string; postRootId?: string },
): Promise<ApiChannelMembership> =>
  orFoundDone(
    () => client.addToChannel(userId, channelId, postRootId),
    () => client.getChannelMember(channelId, userId),
  );

/**
 * Stores a channel that the user has just joined. Then fetches its roles, its place in the categories and its threads,
 * without waiting for them.
 */
export async function storeJoinedChannel(
  serverUrl: string,
  operator: ServerDataOperator,
  { channel, member }: { channel: ApiChannel; member: ApiChannelMembership },
): Promise<void> {
  const { team_id: teamId } = channel;
  await inOrder(serverUrl, teamId ? [about.team(teamId)] : [], async () => {
    // In a post turn, as `removeUnlisted` is: a resync that began earlier doesn't know this channel yet and might
    // delete it.
    await inPostTurn(serverUrl, async () =>
      operator.batchRecords(await prepareNewChannel(operator, { channel, membership: member }), 'storeJoinedChannel'),
    );
    // The team isn't stored yet, or the user has left it meanwhile.
    if (teamId && !(await getMyTeamById(operator.database, teamId))) WebsocketManagerSingleton.resync(serverUrl);
  });
  if (!teamId) await updateDmGmDisplayName(serverUrl, [channel.id]);
  void orResync(serverUrl, fetchRolesIfNeeded(serverUrl, member.roles.split(' ')));
  void refreshCategories(serverUrl, teamId);
  void syncThreadsOfNewChannel(serverUrl, teamId);
}

export const joinChannelIfNeeded = (serverUrl: string, channelId: string) =>
  attempt('error on joinChannelIfNeeded', serverUrl, async ({ database }) =>
    (await getMyChannel(database, channelId)) ? {} : joinChannel(serverUrl, '', { channelId }),
  );

/** Leaves a channel and deletes it from the device. A tablet then opens the last visited channel. */
export const leaveChannel = (serverUrl: string, channelId: string) =>
  attempt('error on leaveChannel', serverUrl, ({ client, database, operator }) =>
    inOrder(serverUrl, [about.channel(channelId)], () =>
      whileLeaving(operator, channelId, async () => {
        const user = await getCurrentUser(database);
        if (!user) return { error: new Error('current user not found') };
        await orFoundDone(
          () => client.removeFromChannel(user.id, channelId),
          () => isMissing(client.getChannelMember(channelId, user.id), isForbiddenOrNotFound),
        );
        leaveCallIn(serverUrl, channelId, userLeftChannelErr);
        const { error } = await removeCurrentUserFromChannel(serverUrl, channelId);
        if (error) throw error;
        await closeGoneChannel(serverUrl, operator, channelId);
        if (user.isGuest) await updateUsersNoLongerVisible(serverUrl);
        return {};
      }),
    ),
  );

/** Takes a direct or group message off the channel list, and closes it as `leaveChannel` does. */
export const closeConversation = (serverUrl: string, channelId: string) =>
  attemptLocally('error on closeConversation', serverUrl, async ({ database, operator }) => {
    // Else a change to another team would open it once somebody has written there. A closed one can't be removed.
    for (const teamId of await queryMyTeams(database).fetchIds()) {
      await removeChannelFromTeamHistory(operator, teamId, channelId);
    }
    const { error } = await setDirectChannelVisible(serverUrl, channelId, false);
    if (error) return { error };
    await closeGoneChannel(serverUrl, operator, channelId);
    return {};
  });

/**
 * Call it after deleting a channel that the user left or archived. If it is still the current channel, closes it: a
 * phone shows the channel list, and a tablet opens the last visited channel.
 */
export async function closeGoneChannel(serverUrl: string, operator: ServerDataOperator, channelId: string) {
  if ((await getCurrentChannelId(operator.database)) !== channelId) return;
  const isShown = await isChannelInFront(serverUrl);
  if (isTablet() && !isShown) return replaceUnseen(operator, channelId);
  await setCurrentChannelId(operator, '');
  if (isTablet()) void switchToLastChannel(serverUrl);
  else if (isShown) await dismissAllModalsAndPopToRoot();
}

/**
 * Call it when the user can no longer see a channel. If it is the current one, closes it and, if it is in front, all
 * screens over it. `event` tells the user what has happened: it is only emitted if the channel or one of its threads is
 * open on the active server, and not if the user was leaving or archiving the channel themselves.
 */
export const handleKickFromChannel = (
  serverUrl: string,
  channelId: string,
  event: typeof Events.CHANNEL_ARCHIVED | typeof Events.LEAVE_CHANNEL | null = Events.LEAVE_CHANNEL,
) =>
  attempt('cannot kick user from channel', serverUrl, async ({ database, operator }) => {
    const isCurrent = (await getCurrentChannelId(database)) === channelId;
    const isInFront = isCurrent && (await isChannelInFront(serverUrl));
    const channel = await getChannelById(database, channelId);
    const isSeen = isInFront || (await isThreadOpen(serverUrl, database, channelId));
    const isOwnChoice = await endLeaving(operator, channelId);
    if (channel && event && isSeen && !isOwnChoice) DeviceEvents.emit(event, channel.displayName);
    if (!isCurrent) return {};
    if (!isInFront) {
      await replaceUnseen(operator, channelId);
      return {};
    }
    if (channel) await dismissAllModalsAndPopToRoot();
    const teamId = await getCurrentTeamId(database);
    const nextId = isTablet() ? await chooseNextChannel(database, operator, { teamId, goneId: channelId }) : '';
    if (nextId) await switchToChannelById(serverUrl, nextId, { teamId, skipLastUnread: true });
    else await setCurrentChannelId(operator, '');
    return {};
  });

/** Whether the user has the current channel before them, even if another screen covers it. */
const isChannelInFront = async (serverUrl: string) =>
  isChannelOpen() && !isBehindTab() && (await DatabaseManagerSingleton.getActiveServerUrl()) === serverUrl;

/**
 * Replaces the current channel while the user is elsewhere, such as in another tab or at their drafts, and leaves them
 * there. On a tablet, another channel becomes the current one; on a phone, none does.
 */
async function replaceUnseen(operator: ServerDataOperator, goneId: string) {
  const { database } = operator;
  const teamId = await getCurrentTeamId(database);
  const lastId = isTablet() ? await chooseNextChannel(database, operator, { teamId, goneId }) : '';
  const isThreads = lastId === Screens.GLOBAL_THREADS;
  const nextId = isThreads ? (await getDefaultChannelForTeam(database, teamId, goneId))?.id : lastId;
  await setCurrentChannelId(operator, nextId ?? '');
}

async function chooseNextChannel(
  database: Database,
  operator: ServerDataOperator,
  { teamId, goneId }: { teamId: string; goneId: string },
) {
  await removeChannelFromTeamHistory(operator, teamId, goneId);
  return getNthLastChannelFromTeam(database, teamId, { ignoreChannelId: goneId });
}

/**
 * Checks a channel that a sync has stored while events about it arrived. Deletes it if the user is no longer a member.
 */
export async function refreshOrRemoveChannel(serverUrl: string, channelId: string, groupLabel?: GroupLabel) {
  if (!(await refreshChannel(serverUrl, channelId, groupLabel)).isNoLongerMember) return;
  await inOrder(serverUrl, [about.channel(channelId)], async () => {
    await handleKickFromChannel(serverUrl, channelId);
    await removeCurrentUserFromChannel(serverUrl, channelId);
  });
}

/**
 * The URL names of channels that the server may have created, though its answer hasn't come. The keys hold the server,
 * the team and the display name. Another try must take the same URL name, so that it finds such a channel: a new one may
 * be random.
 */
const namesInDoubt = new Map<string, string>();

/**
 * Creates a channel in the current team. If the request fails, but this or an earlier try has created the channel,
 * resolves to that one. It must be the user's own, have the same texts, and still be empty.
 */
export const createChannel = (
  serverUrl: string,
  displayName: string,
  { purpose, header, type }: { purpose: string; header: string; type: 'O' | 'P' },
) =>
  attempt('error on createChannel', serverUrl, async ({ client, database, operator }) => {
    const { currentTeamId: team_id, currentUserId: creator_id } = await getCommonSystemValues(database);
    const asked = `${serverUrl} ${team_id} ${displayName}`;
    const wanted = { team_id, creator_id, display_name: displayName, header, purpose, type };
    const channel = await createOnServer(client, asked, wanted);
    namesInDoubt.delete(asked);
    await inOrder(serverUrl, [about.channel(channel.id)], async () => {
      if (await getMyChannel(database, channel.id)) return;
      await storeJoinedChannel(serverUrl, operator, {
        channel,
        member: await client.getChannelMember(channel.id, creator_id),
      });
    });
    void fetchChannelStats(serverUrl, channel.id);
    return { channel };
  });

/** `asked` is the key in `namesInDoubt`. */
async function createOnServer(
  client: Client,
  asked: string,
  wanted: Pick<ApiChannel, 'team_id' | 'creator_id' | 'display_name' | 'header' | 'purpose' | 'type'>,
): Promise<ApiChannel> {
  const { team_id, creator_id, display_name } = wanted;
  const create = (name: string) => {
    namesInDoubt.set(asked, name);
    return orFoundDone(
      () => client.createChannel({ name, ...wanted }),
      async () => {
        const found = await client.getChannelByName(team_id, name);
        return !found.total_msg_count && isLike(found, wanted) && found;
      },
    );
  };
  const name = namesInDoubt.get(asked) ?? generateChannelNameFromDisplayName(display_name);
  return create(name).catch(async (refusal) => {
    const findTaker = () => client.getChannelByName(team_id, name, { includeDeleted: true });
    const otherName = await replaceTakenName(refusal, display_name, findTaker);
    // It may be taken by what an earlier try has created, and `create` doesn't find that if the line is bad.
    const isOthers = await client
      .getChannelByName(team_id, name)
      .then((found) => !isLike(found, { creator_id, display_name }), isForbiddenOrNotFound);
    if (!isOthers) throw refusal;
    return create(otherName);
  });
}

/**
 * Adds users to a channel. If some can't be added, `notAdded` has their ids, and the others are members all the same.
 */
export async function addMembersToChannel(
  serverUrl: string,
  channelId: string,
  { userIds, postRootId = '', fetchOnly = false }: { userIds: string[]; postRootId?: string; fetchOnly?: boolean },
): Promise<{ error?: Error; notAdded: string[]; channelMemberships: ApiChannelMembership[] }> {
  const add = (userId: string) =>
    attempt('error on addMembersToChannel', serverUrl, async ({ client }) => ({
      member: await addMember(client, channelId, { userId, postRootId }),
    }));
  const answers = await Promise.all(userIds.map(add));
  const channelMemberships = answers.flatMap(({ member }) => member ?? []);
  if (channelMemberships.length && !fetchOnly) await storeMembers(serverUrl, channelMemberships);
  return {
    error: answers.find(({ error }) => error)?.error,
    notAdded: userIds.filter((_, at) => answers[at]?.error),
    channelMemberships,
  };
}

const storeMembers = (serverUrl: string, channelMemberships: ApiChannelMembership[]) =>
  attempt('error on storing added members', serverUrl, async ({ operator }) => {
    const userIds = channelMemberships.map(({ user_id }) => user_id);
    const { users = [] } = await fetchUsersByIds(serverUrl, userIds, { fetchOnly: true });
    const models: Model[] = [
      ...(users.length ? await prepareUsers(operator, users) : []),
      ...(await operator.handleChannelMembership({ channelMemberships, prepareRecordsOnly: true })),
    ];
    await operator.batchRecords(models, 'addMembersToChannel');
    return {};
  });

export const removeMemberFromChannel = (serverUrl: string, channelId: string, userId: string) =>
  attempt('error on removeMemberFromChannel', serverUrl, async ({ client, operator }) => {
    await orFoundDone(
      () => client.removeFromChannel(userId, channelId),
      () => isMissing(client.getChannelMember(channelId, userId)),
    );
    await deleteChannelMembership(operator, userId, { channelId, prepareRecordsOnly: false });
    return {};
  });
