/** What a server tells of people, and what it is told of the current user's typing. */

import { attemptLocally } from '@/actions/attempt';
import { updateDmGmDisplayName } from '@/actions/local/channel';
import { setCurrentUserStatus } from '@/actions/local/user';
import { fetchMe, fetchUsersByIds } from '@/actions/remote/user';
import { Events, General } from '@/constants';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import { getActiveServerUrl } from '@/database/queries/app/servers';
import { queryChannelsByTypes, queryUserChannelsByTypes } from '@/database/queries/channel';
import { getConfigValue } from '@/database/queries/config';
import { getCurrentUser, getTeammateNameDisplay } from '@/database/queries/user';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import type { ApiUser } from '@/types/user';
import type { WebSocketMessage } from '@/types/websocket';
import { DeviceEvents } from '@/utils/device_events';
import { displayUsername } from '@/utils/user/user';
import { ensureString } from '@/utils/values';

const { DM_CHANNEL, GM_CHANNEL } = General;

/** Stores the user, and the names of conversations that follow from it. */
export const handleUserUpdatedEvent = (serverUrl: string, { data: { user } }: WebSocketMessage) =>
  attemptLocally('Failed handleUserUpdatedEvent', serverUrl, async ({ database, operator }) => {
    if (!isUser(user)) return {};
    const currentUser = await getCurrentUser(database);
    if (!currentUser) return {};
    const isMe = user.id === currentUser.id;
    if (isMe && user.update_at <= currentUser.updateAt) return {};

    const { error, user: whole = user } =
      isMe && !hasNotifyProps(user) ? await fetchMe(serverUrl, { fetchOnly: true }) : {};
    // Stored as it came, it would wipe the settings, and the whole record would never count as newer.
    if (error) return { error };
    const renamed = await getChannelsNamedAfter(database, user, currentUser);
    await operator.batchRecords(await operator.handleUsers({ users: [whole] }), 'handleUserUpdatedEvent');
    if (renamed.length) await updateDmGmDisplayName(serverUrl, renamed);
    return {};
  });

/** The current user's language orders the names of all group messages. */
async function getChannelsNamedAfter(database: Database, user: ApiUser, currentUser: UserModel): Promise<string[]> {
  if (user.id !== currentUser.id) {
    return queryUserChannelsByTypes(database, user.id, [DM_CHANNEL, GM_CHANNEL]).fetchIds();
  }
  return user.locale === currentUser.locale ? [] : queryChannelsByTypes(database, [GM_CHANNEL]).fetchIds();
}

/** Servers tell people only of their own status. */
export async function handleStatusChangedEvent(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  await setCurrentUserStatus(serverUrl, ensureString(data.status));
}

/** Typing ends by itself, unless the server goes on telling of it. */
export async function handleUserTypingEvent(serverUrl: string, { data, broadcast }: WebSocketMessage): Promise<void> {
  if (serverUrl !== (await getActiveServerUrl())) return;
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

/** Outside threads the parent's id is "". Without a connection nobody hears of it. */
export const userTyping = (serverUrl: string, channelId: string, parentId: string): void =>
  WebsocketManagerSingleton.getClient(serverUrl)?.sendUserTypingEvent(channelId, parentId);

const hasNotifyProps = ({ notify_props }: ApiUser) => Object.keys(notify_props ?? {}).length > 0;

const isUser = (value: unknown): value is ApiUser =>
  typeof value === 'object' && value !== null && 'id' in value && 'username' in value;
