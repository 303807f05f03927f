/**
 * Changes the stored threads, and opens their screens. The server isn't told. A thread has the id of its first post.
 */

import type { ScreenOptions } from '@platform/navigation/screen_options';
import { attemptLocally } from '@/actions/attempt';
import { ActionType, General, Navigation, Screens } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { ThreadModel } from '@/database/models/thread';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { prepareCommonSystemValues, setCurrentTeamAndChannelId } from '@/database/operator/system_values';
import { prepareThreadsFromReceivedPosts } from '@/database/operator/thread_preparation';
import { prepareUsers } from '@/database/operator/user';
import { addChannelToTeamHistory, addTeamToTeamHistory } from '@/database/operator/visited_places';
import { getChannelById } from '@/database/queries/channel';
import { getPostById } from '@/database/queries/post';
import { getCurrentTeamId, getCurrentUserId } from '@/database/queries/system';
import { getThreadById, queryThreads, queryThreadsById } from '@/database/queries/thread';
import { getCurrentUser } from '@/database/queries/user';
import { getFilledMessage, getLocalizedMessage, t } from '@/i18n/messages';
import {
  dismissAllModals,
  dismissAllModalsAndPopToRoot,
  dismissAllOverlays,
  goToScreen,
} from '@/navigation/navigation';
import { getThemeFromState } from '@/navigation/navigation_options';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { serverNow } from '@/state/server_clock';
import type { ApiPost, ApiThreadParticipant } from '@/types/post';
import type { ApiThread } from '@/types/thread';
import type { ApiUser } from '@/types/user';
import { inTurn } from '@/utils/async/in_turn';
import { isTablet } from '@/utils/device';
import { DeviceEvents } from '@/utils/device_events';
import { changeOpacity } from '@/utils/theme/color';
import { groupBy } from '@/utils/values';
import { openInMainPane } from './main_pane';

/** Missing fields keep their stored values. */
interface ThreadChanges {
  /**
   * Null counts as missing too, because `updateThread` merges with `??`; `false` and 0 are real
   * values and get stored.
   */
  is_following?: boolean | null;
  reply_count?: number | null;
  last_viewed_at?: number | null;
  /**
   * After `markThreadAsViewed` this holds the previous `last_viewed_at`, so the two fields differ
   * until the whole thread is marked as read.
   */
  viewed_at?: number | null;
  unread_mentions?: number | null;
  unread_replies?: number | null;
}

/**
 * Merges the changes into one stored thread and writes it at once. An id that isn't stored throws
 * before anything is written.
 */
export const updateThread = (serverUrl: string, threadId: string, { changes }: { changes: ThreadChanges }) =>
  attemptLocally('Failed updateThread', serverUrl, async ({ database, operator }) => {
    const thread = await getThreadById(database, threadId);
    if (!thread) throw new Error('Thread not found');
    const model = thread.prepareUpdate((row) => {
      // `??` lets falsy values through, which `||` would drop. With `is_following: false` and
      // `unread_replies: 0`, a followed thread with 3 unread replies ends up unfollowed with 0,
      // while its reply count stays as it was.
      row.isFollowing = changes.is_following ?? row.isFollowing;
      row.replyCount = changes.reply_count ?? row.replyCount;
      row.lastViewedAt = changes.last_viewed_at ?? row.lastViewedAt;
      row.viewedAt = changes.viewed_at ?? row.viewedAt;
      row.unreadMentions = changes.unread_mentions ?? row.unreadMentions;
      row.unreadReplies = changes.unread_replies ?? row.unreadReplies;
    });
    // `prepareUpdate` only readies the change on the record; this batch is what writes it.
    await operator.batchRecords([model], 'updateThread');
    return { model };
  });

/**
 * Prepares the threads of new replies, and creates those of new first posts. Call it only while threads are collapsed,
 * and not with a first post and its reply together.
 */
export async function prepareThreadsFromNewPosts(operator: ServerDataOperator, posts: ApiPost[]): Promise<Model[]> {
  // A reply carries the id of its first post in `root_id`; a post with an empty `root_id` begins a
  // thread itself.
  const replies = posts.filter(({ root_id }) => root_id);
  const firstPosts = posts.filter(({ root_id }) => !root_id);
  // `prepareReplies` looks for threads in the store, and a thread that is merely prepared here
  // isn't there yet. That is why a first post and its reply can't share a call: the reply's count
  // would find no record to update.
  return [
    ...(replies.length ? await prepareReplies(operator, replies) : []),
    ...(firstPosts.length
      ? await prepareThreadsFromReceivedPosts(operator, firstPosts, { updateLastFetchedAt: false })
      : []),
  ];
}

/** Stores the thread of a new post, as `prepareThreadsFromNewPosts` prepares it. @public */
export const createThreadFromNewPost = (serverUrl: string, post: ApiPost) =>
  attemptLocally('Failed createThreadFromNewPost', serverUrl, async ({ operator }) => {
    // A single post takes just one of the two paths, so the rule about first posts and their
    // replies is kept.
    const models = await prepareThreadsFromNewPosts(operator, [post]);
    await operator.batchRecords(models, 'createThreadFromNewPost');
    return { models };
  });

/** The newest reply's `reply_count` counts. */
async function prepareReplies(operator: ServerDataOperator, replies: ApiPost[]): Promise<Model[]> {
  const byThread = groupBy(replies, ({ root_id }) => root_id);
  // Threads that aren't stored are left out of the result, so their reply counts are not updated.
  const threads = await queryThreadsById(operator.database, [...byThread.keys()]).fetch();
  const updated = threads.map((thread) =>
    thread.prepareUpdate((row) => {
      // `at(-1)` takes the last reply of the group, so the posts must come oldest first. Replies
      // with counts 4 and then 5 set 5; a last reply without a count keeps the stored one.
      row.replyCount = byThread.get(row.id)?.at(-1)?.reply_count ?? row.replyCount;
    }),
  );
  // Built from the posts and not from `threads`, so replies to a thread that isn't stored still
  // yield participants. Someone who wrote two of the replies is listed twice.
  const threadsParticipants = [...byThread].map(([thread_id, ofThread]) => ({
    thread_id,
    participants: ofThread.map(({ user_id }) => ({ thread_id, id: user_id })),
  }));
  // The lists name just the authors of these replies, not everybody who takes part in the thread.
  // The records are handed back unwritten, so that the caller can store them in one batch with the
  // counts.
  const participants = await operator.handleThreadParticipants({
    threadsParticipants,
    prepareRecordsOnly: true,
    skipSync: true,
  });
  return [...updated, ...participants];
}

/** Marks all threads of a team as read, and also those of direct and group messages, which every team lists. */
export const markTeamThreadsAsRead = (serverUrl: string, teamId: string) =>
  attemptLocally('Failed markTeamThreadsAsRead', serverUrl, async ({ database, operator }) => {
    // Threads that are already read aren't fetched, so their view times don't move.
    const unread = await queryThreads(database, { teamId, onlyUnread: true }).fetch();
    const models = prepareAsRead(serverUrl, unread);
    await operator.batchRecords(models, 'markTeamThreadsAsRead');
    return { models };
  });

/**
 * Writes nothing: the caller has to batch the returned models, as `markTeamThreadsAsRead` does.
 */
export function prepareAsRead(serverUrl: string, threads: ThreadModel[]): Model[] {
  // Read once, so that all threads of the call get the same time.
  const now = serverNow(serverUrl);
  return threads.map((thread) =>
    thread.prepareUpdate((row) => {
      row.unreadMentions = 0;
      row.unreadReplies = 0;
      row.lastViewedAt = now;
      // Both times become equal here, unlike in `markThreadAsViewed`, so no earlier reading
      // position is kept for the line above new replies.
      row.viewedAt = now;
    }),
  );
}

/** Marks a thread as seen. The line above new replies moves to where the user last stopped reading. */
export const markThreadAsViewed = (serverUrl: string, threadId: string) =>
  attemptLocally('Failed markThreadAsViewed', serverUrl, async ({ database, operator }) => {
    const model = await getThreadById(database, threadId);
    // Returned and not thrown, unlike in `updateThread`; callers find it in `error`.
    if (!model) return { error: new Error('Thread not found') };
    model.prepareUpdate((row: ThreadModel) => {
      // This has to come before the next assignment. With `lastViewedAt` 100 and the clock at 250,
      // the row ends with `viewedAt` 100 and `lastViewedAt` 250; in the other order both would be
      // 250 and the old position would be lost. The unread counts aren't touched.
      row.viewedAt = row.lastViewedAt;
      row.lastViewedAt = serverNow(serverUrl);
    });
    await operator.batchRecords([model], 'markThreadAsViewed');
    return { model };
  });

/** Stores threads that the server has listed for a team, with their first posts and participants. */
export const processReceivedThreads = (serverUrl: string, threads: ApiThread[], { teamId }: { teamId: string }) =>
  attemptLocally('Failed processReceivedThreads', serverUrl, async ({ operator }) => {
    const models = await prepareReceivedThreads(operator, threads, { teamId });
    // One batch for posts, threads and users, so that a thread isn't written apart from its first
    // post.
    await operator.batchRecords(models, 'processReceivedThreads');
    return { models };
  });

/** Prepares what `processReceivedThreads` stores. */
export async function prepareReceivedThreads(
  operator: ServerDataOperator,
  threads: ApiThread[],
  { teamId }: { teamId: string },
): Promise<Model[]> {
  const userId = await getCurrentUserId(operator.database);
  const posts = threads.flatMap(({ post }) => post ?? []);
  // The creation time of the first post serves as `lastFetchedAt`, or 0 if the server sent no
  // post.
  const received = threads.map((thread) => ({ ...thread, lastFetchedAt: thread.post?.create_at ?? 0 }));
  // Participants sent as bare ids can't become user records and are dropped here. They still reach
  // `handleThreads`, because `received` copies each thread with its participants.
  const users = threads.flatMap(({ participants }) => participants ?? []).filter(isWhole);
  // The current user's own record isn't prepared from a participant list. Someone who takes part
  // in two threads is in this list twice.
  const others = users.filter(({ id }) => id !== userId);
  const { RECEIVED_IN_CHANNEL: actionType } = ActionType.POSTS;

  // The three preparations run side by side and write nothing. Empty lists of posts or users are
  // skipped, but `handleThreads` is called even without threads.
  const prepared: Model[][] = await Promise.all([
    posts.length ? operator.handlePosts({ actionType, order: [], posts, prepareRecordsOnly: true }) : [],
    operator.handleThreads({ threads: received, teamId, prepareRecordsOnly: true }),
    others.length ? prepareUsers(operator, others) : [],
  ]);
  return prepared.flat();
}

/** Whether the participant is a whole user: some servers only send ids. */
const isWhole = (participant: ApiThreadParticipant): participant is ApiUser => participant.username !== undefined;

/**
 * The team that lists a thread: that of its channel. A thread of a direct or group message is listed in the open team.
 */
export async function getListingTeamId(database: Database, channelId: string | undefined, openTeamId?: string) {
  const channel = channelId ? await getChannelById(database, channelId) : undefined;
  // `||` instead of `??`, so that an empty `teamId` falls through as well as an unknown channel. A
  // direct message with `openTeamId` 't2' gives 't2'; the stored current team is read only if
  // neither is there.
  return channel?.teamId || openTeamId || getCurrentTeamId(database);
}

/**
 * Opens the threads screen of a team, by default of the current one. Waits for a channel switch that is still running.
 */
export const switchToGlobalThreads = (serverUrl: string, teamId?: string) =>
  inTurn('switch', serverUrl, () =>
    attemptLocally('Failed switchToGlobalThreads', serverUrl, async ({ database, operator }) => {
      const toTeamId = teamId || (await getCurrentTeamId(database));
      if (!toTeamId) throw new Error('no team to switch to');
      // The current channel is emptied, since this screen belongs to none. The call reports
      // failure through `error` instead of throwing, so it is thrown on the next line to stop
      // before the history changes.
      const { error } = await setCurrentTeamAndChannelId(operator, toTeamId, '');
      if (error) throw error;
      // The screen's id goes into the team's channel history in the place of a channel id.
      const models = await addChannelToTeamHistory(operator, toTeamId, {
        channelId: Screens.GLOBAL_THREADS,
        prepareRecordsOnly: true,
      });
      await operator.batchRecords(models, 'switchToGlobalThreads');
      // Not awaited, so the turn ends without waiting for the screen to open.
      void openInMainPane(Screens.GLOBAL_THREADS);
      return { models };
    }),
  );

/**
 * Opens the screen of a thread by its first post. User, post and channel must all be stored, and
 * are looked up before anything changes. From a notification, it first returns to the home screen,
 * or just uncovers the thread if it is already open.
 */
export async function switchToThread(
  serverUrl: string,
  rootId: string,
  { isFromNotification = false }: { isFromNotification?: boolean } = {},
) {
  const result = await attemptLocally('Failed switchToThread', serverUrl, async ({ database, operator }) => {
    const user = await getCurrentUser(database);
    if (!user) throw new Error('User not found');
    const post = await getPostById(database, rootId);
    if (!post) throw new Error('Post not found');
    const channel = await getChannelById(database, post.channelId);
    if (!channel) throw new Error('Channel not found');

    const currentTeamId = await getCurrentTeamId(database);
    // Direct and group messages have no team of their own, so the current team stays and
    // `makeCurrent` is skipped.
    const teamId = channel.teamId || currentTeamId;
    // Must be read before the next line overwrites it, since the check below compares it with
    // `rootId`.
    const shownThreadId = EphemeralStoreSingleton.getCurrentThreadId();
    EphemeralStoreSingleton.setCurrentThreadId(rootId);
    if (isFromNotification) {
      // The id alone doesn't prove that the screen exists, so the stack is asked too. If both
      // agree, removing what covers the thread is enough, and no second thread screen is pushed.
      if (shownThreadId === rootId && NavigationStoreSingleton.getScreensInStack().includes(Screens.THREAD)) {
        await dismissAllModals();
        await dismissAllOverlays();
        return {};
      }
      await leaveForThread(teamId !== currentTeamId);
    }
    // Within the same team the current channel stays too, even if the thread belongs to another
    // one.
    if (teamId !== currentTeamId) await makeCurrent(operator, teamId, channel.id);
    await goToScreen(Screens.THREAD, '', { passProps: { rootId }, options: threadOptions(user.locale, channel) });
    return {};
  });
  // Otherwise the store would name a thread whose screen didn't open. The id is emptied, not set
  // back to the earlier one.
  if (result.error) EphemeralStoreSingleton.setCurrentThreadId('');
  return result;
}

async function leaveForThread(isOtherTeam: boolean) {
  await dismissAllModalsAndPopToRoot();
  // The thread screen is pushed next, so home must be on top by then.
  await NavigationStoreSingleton.waitUntilScreenIsTop(Screens.HOME);
  if (isTablet() && isOtherTeam) DeviceEvents.emit(Navigation.NAVIGATION_HOME, Screens.GLOBAL_THREADS);
}

async function makeCurrent(operator: ServerDataOperator, teamId: string, channelId: string) {
  const models = await Promise.all([
    addTeamToTeamHistory(operator, teamId, { prepareRecordsOnly: true }),
    prepareCommonSystemValues(operator, { currentTeamId: teamId, currentChannelId: channelId }),
  ]);
  // Team history, current team and current channel change in one batch, so that the new team isn't
  // stored with the old team's channel.
  await operator.batchRecords(models.flat(), 'switchToThread');
}

/**
 * Built anew at each opening, so the texts follow the user's locale and the subtitle's colour the
 * theme of that moment.
 */
const threadOptions = (locale: string, channel: ChannelModel): ScreenOptions => ({
  topBar: {
    title: { text: getLocalizedMessage(locale, t('thread.header.thread'), 'Thread') },
    subtitle: {
      text: threadSubtitle(locale, channel),
      color: changeOpacity(getThemeFromState().sidebarHeaderTextColor, 0.72),
    },
  },
});

/**
 * A direct message shows the bare name. Other types, group messages included, put the name into a
 * translated phrase as `channelName`.
 */
export const threadSubtitle = (locale: string, { displayName, type }: ChannelModel) =>
  type === General.DM_CHANNEL
    ? displayName
    : getFilledMessage(locale, t('thread.header.thread_in'), { channelName: displayName });
