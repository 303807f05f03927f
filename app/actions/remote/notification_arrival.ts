import type { PushKind } from '@platform/notifications/notification';
import { markChannelAsViewed } from '@/actions/local/channel';
import { isInSight } from '@/actions/local/main_pane';
import { coverTitle } from '@/actions/local/push_servers';
import { getListingTeamId, updateThread } from '@/actions/local/thread';
import { Events, Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getServerDisplayName } from '@/database/queries/app/servers';
import { getMyChannel } from '@/database/queries/channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getThreadById } from '@/database/queries/thread';
import { PushNotificationsSingleton } from '@/managers/push_notifications';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { showOverlay } from '@/navigation/navigation';
import { serverNow } from '@/state/server_clock';
import { DeviceEvents } from '@/utils/device_events';
import { logInfo } from '@/utils/log';
import { isCallsStartedMessage, type ReceivedNotification } from '@/utils/notification';
import { secureGetFromRecord } from '@/utils/values';
import { fetchThread } from './load_threads';
import { hasSessionEnded } from './logout';
import { backgroundNotification, fetchNotificationData, openNotification } from './notification';
import { refreshChannel } from './refresh_channel';
import { initializeSecurityManager } from './server';

type Payload = NonNullable<ReceivedNotification['payload']>;
type Handler = (serverUrl: string, notification: ReceivedNotification, payload: Payload) => Promise<void>;

const HANDLERS: Record<PushKind, Handler> = {
  clear: (serverUrl, _, payload) => handleClearNotification(serverUrl, payload),
  message: handleMessageNotification,
  session: (serverUrl, { userInteraction = false }) =>
    handleSessionNotification(serverUrl, { isTapped: userInteraction }),
};

/** Handles a notification that has arrived or was tapped. */
export async function processNotification(notification: ReceivedNotification): Promise<void> {
  const { payload } = notification;
  const serverUrl = await PushNotificationsSingleton.getServerUrlFromNotification(notification);
  if (!serverUrl || !payload) return;
  await secureGetFromRecord(HANDLERS, payload.type ?? '')?.(serverUrl, notification, payload);
}

/**
 * The title that a system notification shows instead of its message, if the message's server or the app has a lock. It
 * is needed even while the lock is open, since the notification may still show once the lock has closed again.
 */
export async function findCoverTitle(serverUrl = ''): Promise<string | undefined> {
  await initializeSecurityManager();
  return SecurityManagerSingleton.hasLock(serverUrl) ? coverTitle() : undefined;
}

/**
 * Marks a channel or thread as read, because the user has read it on another device. If it was unread here, then asks
 * the server for the current state, since new messages may have come after the notification was sent.
 */
export async function handleClearNotification(serverUrl: string, { channel_id, root_id }: Payload) {
  if (!channel_id) return;
  const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
  if (!root_id || !(await getIsCRTEnabled(database))) {
    const wasUnread = (await getMyChannel(database, channel_id))?.isUnread;
    await markChannelAsViewed(serverUrl, channel_id);
    if (wasUnread) void refreshChannel(serverUrl, channel_id);
    return;
  }
  const thread = await getThreadById(database, root_id);
  if (!thread?.isFollowing) return;
  const wasUnread = thread.unreadReplies > 0;
  await updateThread(serverUrl, root_id, {
    changes: { unread_mentions: 0, unread_replies: 0, last_viewed_at: serverNow(serverUrl) },
  });
  if (wasUnread) void fetchThread(serverUrl, await getListingTeamId(database, channel_id), { threadId: root_id });
}

export async function handleMessageNotification(
  serverUrl: string,
  notification: ReceivedNotification,
  payload: Payload,
) {
  if (notification.foreground) await handleInAppNotification(serverUrl, notification, payload);
  else if (notification.userInteraction) await openNotification(serverUrl, notification);
  else if (payload.data) await backgroundNotification(serverUrl, notification);
  else await fetchNotificationData(serverUrl, notification, { skipErrorAlert: true });
}

/** Shows a banner in the app, which replaces an earlier one. For a locked server, it doesn't show the message. */
export async function handleInAppNotification(serverUrl: string, notification: ReceivedNotification, payload: Payload) {
  const { channel_id: channelId = '', root_id: rootId } = payload;
  if (isCallsStartedMessage(payload) || (await isInSight(serverUrl, { channelId, rootId }))) return;
  const isOneOfMany = Object.keys(DatabaseManagerSingleton.serverDatabases).length > 1;
  const serverName = isOneOfMany ? await getServerDisplayName(serverUrl) : undefined;
  await initializeSecurityManager(); // a message may arrive before the first screen is drawn
  const shown = SecurityManagerSingleton.isLocked(serverUrl) ? withoutContent(notification, payload) : notification;
  await showOverlay(Screens.IN_APP_NOTIFICATION, { passProps: { notification: shown, serverName, serverUrl } });
}

/** Removes the text of a message but keeps where it is, so that a tap still opens it. */
function withoutContent(notification: ReceivedNotification, { channel_id, root_id, team_id, type }: Payload) {
  return { ...notification, payload: { channel_id, channel_name: coverTitle(), root_id, team_id, type } };
}

/** Logs out if the server confirms that the session has ended. The notification may be forged or late. */
export async function handleSessionNotification(serverUrl: string, { isTapped }: { isTapped: boolean }) {
  logInfo('Session expired notification');
  if (!(await hasSessionEnded(serverUrl))) return;
  if (isTapped) DeviceEvents.emit(Events.SESSION_EXPIRED, serverUrl);
  else DeviceEvents.emit(Events.SERVER_LOGOUT, { serverUrl, isRefused: true });
}
