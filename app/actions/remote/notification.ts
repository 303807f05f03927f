/** Fetches what a push notification is about, and opens its message. */
import { handOverReplies } from '@platform/notifications/kept_replies';
import { attempt, attemptLocally } from '@/actions/attempt';
import { prepareInDefaultCategory } from '@/actions/local/category';
import { storeMyChannelsForTeam } from '@/actions/local/channel';
import { restoreDraft } from '@/actions/local/draft';
import { notePlace } from '@/actions/local/place';
import { storePostsForChannel } from '@/actions/local/post';
import { isForbiddenOrNotFound } from '@/actions/lost_answer';
import type { GroupLabel } from '@/client/rest/metrics';
import { ActionType, Events } from '@/constants';
import type { NotificationErrorKind } from '@/constants/events';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { prepareCategoriesAndCategoriesChannels } from '@/database/operator/category_preparation';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { prepareMyTeams } from '@/database/operator/team_preparation';
import { getChannelById, getMyChannel } from '@/database/queries/channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getCurrentTeamId } from '@/database/queries/system';
import { getMyTeamById } from '@/database/queries/team';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiThread } from '@/types/thread';
import { isDMorGM } from '@/utils/channel/channel';
import { DeviceEvents } from '@/utils/device_events';
import {
  convertToNotificationData,
  emitNotificationError,
  type NotificationData,
  type ReceivedNotification,
} from '@/utils/notification';
import { getLastFetchedAtFromPosts, processPostsFetched } from '@/utils/post/post';
import { switchToChannelById } from './channel_switch';
import { fetchDirectChannelsInfo } from './direct_channel';
import { reachServer } from './gate';
import { fetchMyChannel } from './load_channels';
import { fetchNewestReplies, fetchPostsForChannel } from './post';
import { fetchMyTeam } from './team';
import { fetchAndSwitchToThread } from './thread_switch';

/**
 * At a start of the app, `getProcessingNotification` is set within this time, in milliseconds, if the start opens the
 * notification itself.
 */
const SETTLE_MS = 500;

/** Opens the message of a tapped notification. Does nothing if the user doesn't unlock its server. */
export const openNotification = (serverUrl: string, notification: ReceivedNotification) =>
  attempt('error on openNotification', serverUrl, async ({ database }) => {
    await new Promise((resolve) => setTimeout(resolve, SETTLE_MS));
    if (EphemeralStoreSingleton.getProcessingNotification() === notification.identifier) return {};

    await returnReply(serverUrl, notification);
    EphemeralStoreSingleton.setNotificationTapped(true);
    if (!(await reachServer(serverUrl, 'Notification'))) {
      EphemeralStoreSingleton.setNotificationTapped(false);
      return {};
    }
    const { channelId, rootId, teamId } = await readPlace(database, notification);
    const isKnown = (await getMyChannel(database, channelId)) && (await getMyTeamById(database, teamId));
    const isStillThere = await notePlace(database);
    const { error } = isKnown ? {} : await fetchNotificationData(serverUrl, notification);
    if (error || !(await isStillThere())) return { error };
    return rootId && (notification.isUnsent || (await getIsCRTEnabled(database)))
      ? fetchAndSwitchToThread(serverUrl, rootId, { isFromNotification: true })
      : switchToChannelById(serverUrl, channelId, { teamId });
  });

/** If the notification tells of a reply that couldn't be sent, puts its text into the draft of the conversation. */
export async function returnReply(serverUrl: string, notification: ReceivedNotification) {
  if (notification.isKept) await returnKeptReplies(serverUrl);
  else if (notification.isUnsent) await toDraft(serverUrl, notification);
}

/** Puts all replies that were typed in notifications and couldn't be sent into the drafts of their conversations. */
export const returnKeptReplies = (serverUrl: string) =>
  handOverReplies(serverUrl, (reply) => toDraft(serverUrl, convertToNotificationData(reply)));

async function toDraft(serverUrl: string, { body: message, payload }: ReceivedNotification) {
  if (!message || !payload?.channel_id) return true;
  const place = { serverUrl, channelId: payload.channel_id, rootId: payload.root_id ?? '' };
  DeviceEvents.emit(Events.REPLY_RETURNED, place, message);
  return !(await restoreDraft(place, { message, files: [] })).error;
}

/** Fetches the message of a notification, and its team and channel if they aren't stored. */
export const fetchNotificationData = (
  serverUrl: string,
  notification: ReceivedNotification,
  { skipErrorAlert = false }: { skipErrorAlert?: boolean } = {},
) =>
  attempt('error on fetchNotificationData', serverUrl, async ({ database }) => {
    const { channelId, rootId, teamId } = await readPlace(database, notification);
    const { error, missing } = await fetchMissingPlace(serverUrl, teamId, { channelId });
    if (missing && !skipErrorAlert) emitNotificationError(missing);
    if (error) return { error };

    if (rootId && (await getIsCRTEnabled(database))) void fetchNewestReplies(serverUrl, rootId);
    else void fetchPostsForChannel(serverUrl, channelId);
    return {};
  });

/** Fetches a team and one of its channels if they aren't stored. `missing` names what couldn't be had. */
export async function fetchMissingPlace(
  serverUrl: string,
  teamId: string,
  { channelId, groupLabel }: { channelId: string; groupLabel?: GroupLabel },
): Promise<{ error?: Error; missing?: NotificationErrorKind }> {
  const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
  if (!(await getMyTeamById(database, teamId))) {
    const { error, memberships } = await fetchMyTeam(serverUrl, teamId, { groupLabel });
    if (!memberships?.some(({ delete_at }) => !delete_at)) return lack('Team', error);
  }
  if (!(await getMyChannel(database, channelId))) {
    const { error, channels } = await fetchMyChannel(serverUrl, channelId, { groupLabel });
    if (!channels?.some(({ delete_at }) => !delete_at)) return lack('Channel', error);
    const channel = await getChannelById(database, channelId);
    if (channel && isDMorGM(channel)) await fetchDirectChannelsInfo(serverUrl, [channel]); // or it would have no name
  }
  return {};
}

/** Stores the posts, channel and team that a notification in the background contains. */
export const backgroundNotification = (serverUrl: string, notification: ReceivedNotification) =>
  attemptLocally('backgroundNotification', serverUrl, async ({ database, operator }) => {
    const { channelId, rootId, teamId } = await readPlace(database, notification);
    const { data, isCRTEnabled = false } = notification.payload ?? {};
    if (!data?.posts) return { models: [] };

    const isInThread = isCRTEnabled && Boolean(rootId);
    const { RECEIVED_IN_CHANNEL, RECEIVED_IN_THREAD } = ActionType.POSTS;
    const { posts, order, previousPostId } = processPostsFetched(data.posts);
    const teams = await prepareTeam(operator, data);
    await storeMyChannelsForTeam(serverUrl, present(data.channel), {
      memberships: present(data.myChannel),
      isCRTEnabled,
    });
    const categories = await prepareCategories(operator, data);
    const actionType = isInThread ? RECEIVED_IN_THREAD : RECEIVED_IN_CHANNEL;
    await storePostsForChannel(serverUrl, channelId, {
      posts,
      order,
      previousPostId,
      actionType,
      users: data.users ?? [],
    });

    const threads = isInThread ? (data.threads ?? []).map(withFetchTime) : [];
    const models = [
      ...teams,
      ...categories,
      ...(threads.length ? await operator.handleThreads({ threads, teamId, prepareRecordsOnly: true }) : []),
    ];
    if (models.length) await operator.batchRecords(models, 'backgroundNotification');
    return { models };
  });

/** Asks the server to send a test notification to each of the user's devices. */
export const sendTestNotification = (serverUrl: string) =>
  attempt('error on sendTestNotification', serverUrl, ({ client }) => client.sendTestNotification());

/** Reads where a message is. Direct and group messages belong to no team, so they open in the current one. */
async function readPlace(database: Database, { payload }: ReceivedNotification) {
  const { channel_id: channelId, root_id: rootId, team_id } = payload ?? {};
  if (!channelId) throw new Error('No channel Id was specified');
  return { channelId, rootId, teamId: team_id || (await getCurrentTeamId(database)) };
}

/** Tells apart why a team or channel is missing: the user isn't a member, or the server can't be reached. */
function lack(what: 'Channel' | 'Team', error?: Error): { error: Error; missing: NotificationErrorKind } {
  const isRefused = !error || isForbiddenOrNotFound(error);
  return { error: error ?? new Error(what), missing: isRefused ? what : 'Connection' };
}

async function prepareTeam(operator: ServerDataOperator, { team, myTeam }: NotificationData): Promise<Model[]> {
  if (!team && !myTeam) return [];
  return (await Promise.all<Model[]>(prepareMyTeams(operator, present(team), present(myTeam)))).flat();
}

async function prepareCategories(operator: ServerDataOperator, data: NotificationData): Promise<Model[]> {
  const { categories, categoryChannels, channel } = data;
  if (categoryChannels?.length && channel) return prepareInDefaultCategory(operator, channel);
  return categories?.categories ? prepareCategoriesAndCategoriesChannels(operator, categories.categories) : [];
}

const withFetchTime = (thread: ApiThread): ApiThread => ({
  ...thread,
  lastFetchedAt: getLastFetchedAtFromPosts(present(thread.post)),
});

const present = <T>(value: T | undefined): T[] => (value === undefined ? [] : [value]);
