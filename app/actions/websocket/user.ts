/** Handles events about users, and tells the server that the current user is typing. */

import { attemptLocally } from '@/actions/attempt';
import { updateDmGmDisplayName } from '@/actions/local/channel';
import { setCurrentUserStatus } from '@/actions/local/user';
import { fetchChannelStats } from '@/actions/remote/load_channels';
import { updateCanJoinTeams } from '@/actions/remote/team';
import { fetchMe, fetchUsersByIds } from '@/actions/remote/user';
import { Events, General } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import { prepareUsers } from '@/database/operator/user';
import { getChannelByName, queryChannelsByTypes, queryUserChannelsByTypes } from '@/database/queries/channel';
import { getConfigValue } from '@/database/queries/config';
import { getCurrentChannelId, getCurrentUserId } from '@/database/queries/system';
import { getCurrentUser, getTeammateNameDisplay, getUserById } from '@/database/queries/user';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import type { ApiUser } from '@/types/user';
import type { WebsocketEventMessage } from '@/types/websocket';
import { getDirectChannelName } from '@/utils/channel/channel';
import { DeviceEvents } from '@/utils/device_events';
import { displayUsername } from '@/utils/user/user';
import { ensureString } from '@/utils/values';
import { prepareNewRoles } from './role';

const { GM_CHANNEL } = General;

/** Stores the changed user, and updates the names of direct and group messages with them. */
export const handleUserUpdatedEvent = (serverUrl: string, { data: { user } }: WebsocketEventMessage) =>
  attemptLocally('Failed handleUserUpdatedEvent', serverUrl, async ({ database, operator }) => {
    if (!isUser(user)) return {};
    const currentUser = await getCurrentUser(database);
    if (!currentUser) return {};
    const isMe = user.id === currentUser.id;
    if (isMe && user.update_at <= currentUser.updateAt) return {};

    const { error, user: whole = user } =
      isMe && !hasNotifyProps(user) ? await fetchMe(serverUrl, { fetchOnly: true }) : {};
    // Don't store the event's record in place of the whole one: it lacks the notification settings and would delete
    // them, and its `update_at` would keep the whole record from being stored later.
    if (error) return { error };
    const { id, locale } = currentUser;
    const roleNames = ensureString(whole.roles) || currentUser.roles;
    const hasNewRoles = isMe && roleNames !== currentUser.roles;
    const roles = hasNewRoles ? await prepareNewRoles(serverUrl, operator, roleNames) : [];
    const { deleteAt: formerDeleteAt = 0 } = (await getUserById(database, user.id)) ?? {};
    const users = await prepareUsers(operator, [whole]);
    await operator.batchRecords([...roles, ...users], 'handleUserUpdatedEvent');
    // Deactivated users don't count as members. Any other channel has its members counted when it opens.
    const channelId =
      users.some(({ deleteAt }) => deleteAt !== formerDeleteAt) && (await getCurrentChannelId(database));
    if (channelId) void fetchChannelStats(serverUrl, channelId);
    if (hasNewRoles) void updateCanJoinTeams(serverUrl);
    // Look for the channels only now: a conversation that was stored during the requests would otherwise keep the
    // former name.
    const renamed = await getChannelsNamedAfter(database, user, { id, locale });
    if (renamed.length) await updateDmGmDisplayName(serverUrl, renamed);
    return {};
  });

/**
 * The ids of the channels whose names may change. The direct message is found by its own name, since its members may
 * not be stored yet. If the current user's language has changed, these are all group messages, whose names sort their
 * members by that language. `me` has the former language.
 */
async function getChannelsNamedAfter(
  database: Database,
  user: ApiUser,
  me: Pick<UserModel, 'id' | 'locale'>,
): Promise<string[]> {
  const direct = await getChannelByName(database, '', getDirectChannelName(me.id, user.id));
  const isMe = user.id === me.id;
  const groups = isMe
    ? queryChannelsByTypes(database, [GM_CHANNEL])
    : queryUserChannelsByTypes(database, user.id, [GM_CHANNEL]);
  const groupIds = isMe && user.locale === me.locale ? [] : await groups.fetchIds();
  return direct ? [direct.id, ...groupIds] : groupIds;
}

/** Stores the current user's changed status. The statuses of others are fetched when they show. */
export const handleStatusChangedEvent = (serverUrl: string, { data }: WebsocketEventMessage) =>
  attemptLocally('Failed handleStatusChangedEvent', serverUrl, async ({ database }) => {
    const isOfOther = data.user_id && data.user_id !== (await getCurrentUserId(database));
    return isOfOther ? {} : setCurrentUserStatus(serverUrl, ensureString(data.status));
  });

/** Another user is typing. Emits `USER_STOP_TYPING` after a while, unless the server repeats the event. */
export async function handleUserTypingEvent(
  serverUrl: string,
  { data, broadcast }: WebsocketEventMessage,
): Promise<void> {
  if (serverUrl !== (await DatabaseManagerSingleton.getActiveServerUrl())) return;
  await attemptLocally('Failed handleUserTypingEvent', serverUrl, async ({ database }) => {
    const userId = ensureString(data.user_id);
    const { users: [fetched] = [], existingUsers: [stored] = [] } = await fetchUsersByIds(serverUrl, [userId]);
    const currentUser = await getCurrentUser(database);
    const setting = await getTeammateNameDisplay(database);
    const typing = {
      channelId: ensureString(broadcast.channel_id),
      rootId: ensureString(data.parent_id),
      userId,
      username: displayUsername(fetched ?? stored, { locale: currentUser?.locale, teammateNameDisplay: setting }),
      now: Date.now(),
    };
    const interval = await getConfigValue(database, 'TimeBetweenUserTypingUpdatesMilliseconds');
    DeviceEvents.emit(Events.USER_TYPING, typing);
    setTimeout(() => DeviceEvents.emit(Events.USER_STOP_TYPING, typing), Number.parseInt(interval ?? '', 10) || 0);
    return {};
  });
}

/**
 * Tells the server that the user is typing. `parentId` is the thread's id, or "" outside threads. Does nothing without
 * a connection.
 */
export const userTyping = (serverUrl: string, channelId: string, parentId: string): void =>
  WebsocketManagerSingleton.getClient(serverUrl)?.sendUserTypingEvent(channelId, parentId);

const hasNotifyProps = ({ notify_props }: ApiUser) => Object.keys(notify_props ?? {}).length > 0;

const isUser = (value: unknown): value is ApiUser =>
  typeof value === 'object' && value !== null && 'id' in value && 'username' in value;
