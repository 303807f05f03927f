/** The threads that the user follows, with what is unread in them. A thread has the id of its first post. */

import { Alert } from 'react-native';
import { attempt, attemptLocally } from '@/actions/attempt';
import { notePlace } from '@/actions/local/place';
import { inPostTurn } from '@/actions/local/post_turn';
import {
  getListingTeamId,
  markTeamThreadsAsRead,
  markThreadAsViewed,
  prepareReceivedThreads,
  processReceivedThreads,
  switchToThread,
  updateThread,
} from '@/actions/local/thread';
import { isForbiddenOrNotFound, isNotFound, orFoundDone } from '@/actions/lost_answer';
import { about, type HasHeard, noteOwnChange, storeAnswer, storeLatestAnswer, whileListening } from '@/actions/order';
import { orResync } from '@/actions/resync';
import { wish } from '@/actions/wish/wish';
import type { GroupLabel } from '@/client/rest/metrics';
import type { ThreadsFilter } from '@/client/rest/thread';
import { General } from '@/constants';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { getUniqueRawsBy } from '@/database/operator/records';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getConfigValue } from '@/database/queries/config';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getLastPostInThread, getPostById } from '@/database/queries/post';
import { getCurrentChannelId, getCurrentTeamId, getCurrentUserId } from '@/database/queries/system';
import { getTeamThreadsSyncData, getThreadById } from '@/database/queries/thread';
import { getCurrentUser } from '@/database/queries/user';
import { getIntlShape } from '@/i18n/messages';
import { AppsManagerSingleton } from '@/managers/apps_manager';
import { PushNotificationsSingleton } from '@/managers/push_notifications';
import { showThreadFollowingSnackbar } from '@/navigation/snack_bar';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiThread } from '@/types/thread';
import { inNextTurn } from '@/utils/async/in_turn';
import { getThreadsListEdges, lastActivity } from '@/utils/post/crt';
import { NOT_VIEWABLE } from '@/utils/post/not_viewable';
import { getErrorMessage } from '@/utils/server/client_error';
import { removeDuplicatesModels } from '@/utils/store';
import { fetchPostThread, withoutOutdated } from './post';
import { fetchPostAuthors } from './post_author';

interface SyncOptions {
  excludeDirect?: boolean;
  /** Asks for the newest threads rather than for what has changed. */
  refresh?: boolean;
  groupLabel?: GroupLabel;
}

interface FetchThreadsOptions {
  direction?: 'down' | 'up';
  pages?: number;
  groupLabel?: GroupLabel;
}

/** Fetches a team's threads page by page, towards older ("down") or newer ones ("up"). Stores nothing. */
export const fetchThreads = (
  serverUrl: string,
  teamId: string,
  { direction = 'up', pages = Number.POSITIVE_INFINITY, groupLabel, ...options }: FetchThreadsOptions & ThreadsFilter,
) =>
  attempt('error on fetchThreads', serverUrl, async ({ client, database }) => {
    const userId = await getCurrentUserId(database);
    if (!userId) throw new Error('currentUser not found');
    const version = await getConfigValue(database, 'Version');
    const { perPage = General.CRT_CHUNK_SIZE, deleted, unread, since, excludeDirect } = options;
    const found: ApiThread[] = [];
    let { before, after } = options;
    for (let page = 1; ; page++) {
      const answer = await client.getThreads(userId, teamId, {
        before,
        after,
        perPage,
        deleted,
        unread,
        since,
        serverVersion: version,
        excludeDirect,
        groupLabel,
      });
      const threads = answer.threads ?? [];
      found.push(...threads.map(asFollowed));
      if (threads.length < perPage || page >= pages) return { threads: found };
      before = direction === 'down' ? threads.at(-1)?.id : undefined;
      after = direction === 'up' ? threads[0]?.id : undefined;
    }
  });

/** Some servers leave out `is_following` in lists, which only contain followed threads. */
const asFollowed = (thread: ApiThread): ApiThread => ({ ...thread, is_following: thread.is_following ?? true });

/**
 * Fetches all unread threads of a team, and also its newest threads at the first sync, later those that have changed.
 */
export const syncTeamThreads = (
  serverUrl: string,
  teamId: string,
  { excludeDirect = false, refresh = false, groupLabel }: SyncOptions = {},
) =>
  attempt('error on syncTeamThreads', serverUrl, async ({ database, operator }) => {
    const latest = (await getTeamThreadsSyncData(database, teamId))?.latest ?? 0;
    const changes = { deleted: true, since: refresh ? undefined : latest + 1 };
    const changeCount = EphemeralStoreSingleton.countPostChanges();
    return whileListening(serverUrl, async (hasHeard) => {
      const [unread, listed] = await Promise.all([
        orResync(
          serverUrl,
          fetchThreads(serverUrl, teamId, { unread: true, excludeDirect, direction: 'down', groupLabel }),
        ),
        orResync(
          serverUrl,
          fetchThreads(serverUrl, teamId, { ...(latest && changes), excludeDirect, pages: 1, groupLabel }),
        ),
      ]);
      if (unread.error && !latest) return { error: unread.error };
      if (listed.error) return { error: listed.error };
      return inPostTurn(serverUrl, async () => {
        const threads = await withoutOvertaken(serverUrl, database, {
          teamId,
          threads: [...(unread.threads ?? []), ...listed.threads],
          hasHeard,
          changeCount,
        });
        const models = await prepareThreads(serverUrl, operator, { teamId, threads });
        // `refresh` only fetches the newest threads. Other changes may be missing, so the time from which the next sync
        // asks must stay.
        const isComplete = !refresh || !latest;
        if (isComplete && listed.threads.length) {
          models.push(...(await prepareListed(operator, teamId, { threads: listed.threads, latest })));
        }
        await operator.batchRecordsInSlices(models, 'syncTeamThreads');
        return { models };
      });
    });
  });

/**
 * Call it when the user has joined a channel: they may already follow threads there, and the server sends no event for
 * these.
 */
export const syncThreadsOfNewChannel = (serverUrl: string, channelTeamId: string) =>
  attemptLocally('error on syncThreadsOfNewChannel', serverUrl, async ({ database }) => {
    if (!(await getIsCRTEnabled(database))) return {};
    const teamId = channelTeamId || (await getCurrentTeamId(database));
    return inNextTurn('sync threads', `${serverUrl} ${teamId}`, () =>
      syncTeamThreads(serverUrl, teamId, { refresh: true }),
    );
  });

/**
 * Removes threads that events were about meanwhile, since the list may be older, and fetches these again. Also those that
 * the user has followed or left: while the websocket is down, no event tells of that. Deleted ones stay away.
 */
function withoutOvertaken(
  serverUrl: string,
  database: Database,
  { teamId, changeCount, ...listed }: { teamId: string; threads: ApiThread[]; hasHeard: HasHeard; changeCount: number },
): Promise<ApiThread[]> {
  const threads = getUniqueRawsBy({ raws: listed.threads, key: 'id' }).filter(({ id }) => {
    const change = EphemeralStoreSingleton.getPostChangeSince(serverUrl, id, changeCount);
    const isOvertaken = listed.hasHeard(about.thread(id)) || change?.deleted === false;
    if (isOvertaken) void orResync(serverUrl, fetchThread(serverUrl, teamId, id));
    return !isOvertaken;
  });
  return withCurrentPosts(serverUrl, database, { threads, changeCount });
}

/**
 * Removes first posts that events have changed meanwhile, so that the stored ones stay, and the threads of deleted
 * posts.
 */
async function withCurrentPosts(
  serverUrl: string,
  database: Database,
  { threads, changeCount }: { threads: ApiThread[]; changeCount: number },
) {
  const posts = await withoutOutdated(serverUrl, database, {
    posts: threads.flatMap(({ post }) => post ?? []),
    changeCount,
  });
  return threads
    .filter(
      ({ id, delete_at }) =>
        delete_at || !EphemeralStoreSingleton.getPostChangeSince(serverUrl, id, changeCount)?.deleted,
    )
    .map((thread) => ({ ...thread, post: posts.find(({ id }) => id === thread.id) }));
}

function prepareListed(
  operator: ServerDataOperator,
  teamId: string,
  { threads, latest }: { threads: ApiThread[]; latest: number },
) {
  const { earliestThread, latestThread } = getThreadsListEdges(threads);
  const stretch = latest
    ? { latest: Math.max(latest, lastActivity(latestThread)) }
    : { earliest: lastActivity(earliestThread), latest: lastActivity(latestThread) };
  return prepareStretch(operator, teamId, stretch);
}

async function prepareThreads(
  serverUrl: string,
  operator: ServerDataOperator,
  { teamId, threads }: { teamId: string; threads: ApiThread[] },
): Promise<Model[]> {
  if (!threads.length) return [];
  void fetchPostAuthors(
    serverUrl,
    threads.flatMap(({ post }) => post ?? []),
  ); // the participants are only those who replied, so the first posts' authors may be missing
  return prepareReceivedThreads(operator, threads, { teamId });
}

/** Prepares the span of time from which the device has all threads of the team. */
const prepareStretch = (
  operator: ServerDataOperator,
  teamId: string,
  stretch: { earliest?: number; latest?: number },
): Promise<Model[]> => operator.handleTeamThreadsSync({ data: [{ id: teamId, ...stretch }], prepareRecordsOnly: true });

interface SyncThreadsIfNeededOptions {
  isCRTEnabled: boolean;
  teams: readonly { id: string }[];
  groupLabel?: GroupLabel;
}

/**
 * Syncs the threads of other teams than the current one. Leaves out those of direct and group messages, which the
 * current team's sync fetches.
 */
export const syncThreadsIfNeeded = (
  serverUrl: string,
  { isCRTEnabled, teams, groupLabel }: SyncThreadsIfNeededOptions,
) =>
  attemptLocally('syncThreadsIfNeeded: Error', serverUrl, async () => {
    const options = { excludeDirect: true, groupLabel };
    const synced = isCRTEnabled ? teams.map(({ id }) => syncTeamThreads(serverUrl, id, options)) : [];
    const models = removeDuplicatesModels((await Promise.all(synced)).flatMap((result) => result.models ?? []));
    return { models };
  });

/** Fetches a page of threads that were last answered before the given one. */
export const loadEarlierThreads = (serverUrl: string, teamId: string, beforeThreadId: string) =>
  attempt('error on loadEarlierThreads', serverUrl, async ({ database, operator }) => {
    const changeCount = EphemeralStoreSingleton.countPostChanges();
    return whileListening(serverUrl, async (hasHeard) => {
      const { error, threads } = await fetchThreads(serverUrl, teamId, { before: beforeThreadId, pages: 1 });
      if (error) return { error };
      return inPostTurn(serverUrl, async () => {
        const current = await withoutOvertaken(serverUrl, database, { teamId, threads, hasHeard, changeCount });
        const models = await prepareThreads(serverUrl, operator, { teamId, threads: current });
        if (threads.length) {
          const earliest = lastActivity(getThreadsListEdges(threads).earliestThread);
          models.push(...(await prepareStretch(operator, teamId, { earliest })));
        }
        await operator.batchRecords(models, 'loadEarlierThreads');
        return { models, threads };
      });
    });
  });

/** Fetches and stores one thread. */
export const fetchThread = (serverUrl: string, teamId: string, threadId: string) =>
  attempt('error on fetchThread', serverUrl, async ({ client, database }) => {
    const changeCount = EphemeralStoreSingleton.countPostChanges();
    const data = await storeLatestAnswer(serverUrl, about.thread(threadId), {
      ask: () => client.getThread('me', teamId, threadId),
      store: async (thread) => {
        const threads = await withCurrentPosts(serverUrl, database, { threads: [asFollowed(thread)], changeCount });
        await processReceivedThreads(serverUrl, threads, {
          teamId: await getListingTeamId(database, thread.post?.channel_id, teamId),
        });
      },
    });
    return { data };
  });

export const updateTeamThreadsAsRead = (serverUrl: string, teamId: string) =>
  attempt('error on updateTeamThreadsAsRead', serverUrl, async ({ client }) => ({
    data: await storeAnswer(serverUrl, about.thread(), {
      ask: () => client.updateTeamThreadsAsRead('me', teamId),
      store: () => {
        noteOwnChange(serverUrl, about.thread());
        return markTeamThreadsAsRead(serverUrl, teamId);
      },
    }),
  }));

/** The thread that the user has marked as unread last, unless they have read it since. */
let keptUnread = '';

/**
 * Marks a thread as read. Here and below, an undefined `teamId` means the current team. Pass `updateLastViewed: false`
 * while the thread stays open, so that the line above new replies stays. It then also stays unread if the user has marked
 * it so.
 */
export const markThreadAsRead = (
  serverUrl: string,
  threadId: string,
  { updateLastViewed = true }: { updateLastViewed?: boolean } = {},
) =>
  attemptLocally('error on markThreadAsRead', serverUrl, async ({ database }) => {
    if (!updateLastViewed && keptUnread === threadId) return {};
    keptUnread = '';
    const thread = await getThreadById(database, threadId);
    const newest = (await getLastPostInThread(database, threadId)) ?? (await getPostById(database, threadId));
    const until = Math.max(thread?.lastReplyAt ?? 0, newest?.createAt ?? 0);
    const hasNews = !thread || thread.unreadReplies > 0 || until > thread.lastReplyAt;
    const read = { unread_replies: 0, unread_mentions: 0, last_viewed_at: updateLastViewed ? until : undefined };
    await inPostTurn(serverUrl, () => updateThread(serverUrl, threadId, { changes: read }));
    await removeNotifications(serverUrl, database, threadId);
    const value = { until, ...(hasNews && { newsUntil: until }) };
    const { error } = await wish(serverUrl, { kind: 'thread_reading', subject: threadId, value });
    return error ? { error } : {};
  });

async function removeNotifications(serverUrl: string, database: Database, threadId: string) {
  const post = await getPostById(database, threadId);
  if (!post) return;
  if (await getIsCRTEnabled(database)) await PushNotificationsSingleton.removeThreadNotifications(serverUrl, threadId);
  else await PushNotificationsSingleton.removeChannelNotifications(serverUrl, post.channelId);
}

/** Marks a post of the thread and all later replies as unread. */
export const markThreadAsUnread = (
  serverUrl: string,
  teamId: string | undefined,
  { threadId, postId }: { threadId: string; postId: string },
) =>
  attempt('error on markThreadAsUnread', serverUrl, async ({ client, database }) => {
    keptUnread = threadId; // at once: a reply may arrive before the answer
    const inTeamId = teamId || (await getCurrentTeamId(database));
    await (await wish(serverUrl, { kind: 'thread_reading', subject: threadId, value: { until: null } })).sent;
    const post = await getPostById(database, postId);
    return whileListening(serverUrl, async (hasHeard) => {
      const data = await orFoundDone(
        () => client.markThreadAsUnread('me', inTeamId, { threadId, postId }),
        async () => {
          const thread = await client.getThread('me', inTeamId, threadId);
          return post && Number(thread.last_viewed_at) < post.createAt && thread;
        },
      );
      await inPostTurn(serverUrl, async () => {
        const time = post && post.createAt - 1;
        const { unread_replies, unread_mentions } = data;
        // An event about the thread has told how much is unread, and the answer may be older.
        const counts = hasHeard(about.thread(threadId)) ? {} : { unread_replies, unread_mentions };
        noteOwnChange(serverUrl, about.thread(threadId));
        await updateThread(serverUrl, threadId, { changes: { last_viewed_at: time, viewed_at: time, ...counts } });
      });
      return { data };
    });
  });

export const updateThreadFollowing = async (
  serverUrl: string,
  threadId: string,
  { following, showSnackBar = false }: { following: boolean; showSnackBar?: boolean },
): Promise<{ error?: Error }> => {
  const value = { is_following: following };
  const { error } = await wish(serverUrl, { kind: 'following', subject: threadId, value });
  if (error) return { error };
  const undo = () => updateThreadFollowing(serverUrl, threadId, { following: !following });
  if (showSnackBar) showThreadFollowingSnackbar(undo, { following });
  return {};
};

interface SwitchToThreadOptions {
  isFromNotification?: boolean;
  /** Nobody has asked for the thread: if it can't be opened, nobody is told. */
  isQuiet?: boolean;
  groupLabel?: GroupLabel;
}

/**
 * Opens a thread. If its first post isn't stored, fetches it before, and doesn't open the thread if the user has gone
 * elsewhere meanwhile.
 */
export const fetchAndSwitchToThread = (
  serverUrl: string,
  rootId: string,
  { isFromNotification = false, isQuiet = false, groupLabel }: SwitchToThreadOptions = {},
) =>
  attemptLocally('error on fetchAndSwitchToThread', serverUrl, async ({ database }) => {
    const fetched = fetchPostThread(serverUrl, rootId, { groupLabel });
    const [isStillThere, root] = await Promise.all([notePlace(database), getPostById(database, rootId)]);
    if (!root) {
      const { error } = await fetched;
      if (!(await isStillThere())) return {};
      if (!(await getPostById(database, rootId))) {
        if (!isQuiet) await alertNoThread(database, error);
        return {};
      }
    } else if (!isQuiet && !root.deleteAt) {
      // The device may not have heard yet that it was deleted: the thread then closes soon after it has opened.
      void fetched.then(async ({ error }) => {
        if (!isNotFound(error)) return;
        const isHere = EphemeralStoreSingleton.getCurrentThreadId() === rootId || (await isStillThere());
        if (isHere) await alertNoThread(database, error);
      });
    }
    const thread = (await getIsCRTEnabled(database)) ? await getThreadById(database, rootId) : undefined;
    if (thread?.isFollowing) void markThreadAsViewed(serverUrl, rootId);
    await switchToThread(serverUrl, rootId, { isFromNotification });
    await showApps(serverUrl, database, { rootId, groupLabel });
    return {};
  });

export async function alertNoThread(database: Database, error?: unknown) {
  const intl = getIntlShape((await getCurrentUser(database))?.locale);
  const isHidden = !error || isForbiddenOrNotFound(error);
  if (isHidden) Alert.alert(intl.formatMessage(NOT_VIEWABLE.title), intl.formatMessage(NOT_VIEWABLE.text));
  else Alert.alert('', getErrorMessage(error, intl));
}

async function showApps(
  serverUrl: string,
  database: Database,
  { rootId, groupLabel }: { rootId: string; groupLabel?: GroupLabel },
) {
  const isEnabled = await AppsManagerSingleton.isAppsEnabled(serverUrl);
  const channelId = isEnabled && (await getPostById(database, rootId))?.channelId;
  if (!channelId) return;
  if (channelId === (await getCurrentChannelId(database))) {
    AppsManagerSingleton.copyMainBindingsToThread(serverUrl, channelId);
  } else {
    void AppsManagerSingleton.fetchBindings(serverUrl, channelId, { forThread: true, groupLabel });
  }
}
