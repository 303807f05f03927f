/** Handles events about changes to posts. `new_post.ts` handles new ones. */

import { isKeptInThread } from '@/actions/local/new_post';
import { addPostAcknowledgement, removePostAcknowledgement } from '@/actions/local/post';
import { fetchChannelStats } from '@/actions/remote/load_channels';
import { fetchThread } from '@/actions/remote/load_threads';
import { fetchPostById } from '@/actions/remote/post';
import { fetchPostAuthors } from '@/actions/remote/post_author';
import { markUnreadFrom, refreshChannel } from '@/actions/remote/refresh_channel';
import { fetchMissingProfilesByIds } from '@/actions/remote/user';
import { orAgain } from '@/actions/resync';
import { ActionType } from '@/constants';
import type { ServerDatabase } from '@/database/manager/database_manager';
import type { ThreadModel } from '@/database/models/thread';
import type { Database } from '@/database/objects/database';
import { prepareAsDeleted } from '@/database/operator/post_deletion';
import { getChannelById, getMyChannel } from '@/database/queries/channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getPostById, queryPostsById } from '@/database/queries/post';
import { getCurrentTeamId } from '@/database/queries/system';
import { getThreadById } from '@/database/queries/thread';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiPost, ApiPostAcknowledgement } from '@/types/post';
import type { WebsocketEventMessage } from '@/types/websocket';
import { ensureNumber, groupBy, pluckUnique, safeParseJSON } from '@/utils/values';
import { handleInPostTurn } from './handle';

/** Stores the newest version of each edited post. Of those that aren't stored, only the pinned ones are fetched. */
export async function storeEdits(
  serverUrl: string,
  { database, operator }: ServerDatabase,
  messages: WebsocketEventMessage[],
) {
  // The map is keyed by post id, so a later event replaces an earlier one: edits A1, B1, A2 leave
  // A2 and B1, and each post is written once.
  const edited = new Map(parsePosts(messages).map((post) => [post.id, post]));
  // This runs before the first await, and also for posts that turn out not to be stored, so each
  // change is noted before a query or request below begins.
  for (const id of edited.keys()) EphemeralStoreSingleton.addPostChange(serverUrl, id);
  const stored = await queryPostsById(database, [...edited.keys()]).fetch();
  // Not awaited, so that requests don't hold up the storing. The set also holds ids of posts
  // stored as deleted, so a pinned post that is already marked as deleted isn't fetched again.
  void fetchPinned(serverUrl, [...edited.values()], new Set(stored.map(({ id }) => id)));
  // Starts from the stored rows, not from the events, so edits of posts that aren't stored drop
  // out here. A row with `deleteAt` gives an empty list too: a late edit can't bring back a
  // deleted post.
  const posts = stored.flatMap(({ id, deleteAt, isPinned }) => {
    const post = deleteAt ? undefined : edited.get(id);
    // `isPinned` still has the value from before the edit, so this must be compared before
    // `handlePosts` writes. A missing `is_pinned` counts as false. The channel's stats are fetched
    // only if the pin was set or removed.
    if (post && isPinned !== Boolean(post.is_pinned)) void fetchChannelStats(serverUrl, post.channel_id);
    return post ?? [];
  });
  if (!posts.length) return;
  await operator.handlePosts({ actionType: ActionType.POSTS.RECEIVED_NEW, posts, prepareRecordsOnly: false });
  // Authors are looked up only for the posts that were written, and nobody waits for them.
  void fetchPostAuthors(serverUrl, posts);
}

/** Fetches posts that are pinned but not stored: the user may be looking at the list of pinned messages. */
async function fetchPinned(serverUrl: string, edited: ApiPost[], stored: ReadonlySet<string>) {
  // `stored` was read before this batch is written, so a post is either updated by `storeEdits` or
  // fetched here, not both.
  const pinned = edited.filter(({ id, is_pinned }) => is_pinned && !stored.has(id));
  // One request per channel: three pinned posts in two channels cause two.
  for (const channelId of pluckUnique('channel_id')(pinned)) void fetchChannelStats(serverUrl, channelId);
  // One post at a time, so that a burst of events doesn't start as many requests at once.
  // `storeEdits` doesn't wait for this loop.
  for (const { id } of pinned) await fetchPostById(serverUrl, id);
}

/**
 * Marks posts as deleted. Updates the threads of replies, even if the replies aren't stored. Deletes the threads of
 * first posts.
 */
export async function storeDeletions(
  serverUrl: string,
  { database, operator }: ServerDatabase,
  messages: WebsocketEventMessage[],
) {
  const posts = parsePosts(messages);
  // The deletion is noted before the first await, for unstored posts as well.
  for (const { id } of posts) EphemeralStoreSingleton.addPostChange(serverUrl, id, { deleted: true });
  const isCRTEnabled = await getIsCRTEnabled(database);
  const replies = posts.filter((post) => isKeptInThread(post, { isCRTEnabled }));
  // Unique ids, so that a post whose deletion is reported twice is looked up once and its row is
  // prepared once.
  const stored = await queryPostsById(database, pluckUnique('id')(posts)).fetch();
  // Noted before the threads are read and written below. A count of 5 in the event is noted as 4;
  // a missing or zero count is skipped, so the result can't be negative.
  for (const { root_id, reply_count } of replies)
    if (reply_count) EphemeralStoreSingleton.noteReplyCount(serverUrl, root_id, reply_count - 1);
  const threadsOfReplies = await Promise.all(replies.map((reply) => prepareThread(database, reply)));
  // The deleted posts and the lower reply counts go into one batch, so that a thread isn't seen
  // with a count that disagrees with its posts.
  await operator.batchRecords([...stored.map(prepareAsDeleted), ...threadsOfReplies.flat()], 'storeDeletions');
  // After the batch, each thread is refreshed once: four deleted replies in two threads give two
  // groups, and the first reply of each stands for its thread.
  for (const [reply] of groupBy(replies, ({ root_id }) => root_id).values())
    if (reply) await refreshThread(serverUrl, database, reply);
  // A post without `root_id` is a first post, and its thread has the same id. `delete_at` is this
  // device's time, not the server's.
  const threads = posts.flatMap(({ id, root_id }) => (root_id ? [] : { id, reply_count: 0, delete_at: Date.now() }));
  if (threads.length) await operator.handleThreads({ threads, prepareRecordsOnly: false });
}

/** The event's `reply_count` still includes the deleted reply. */
async function prepareThread(database: Database, { root_id, reply_count }: ApiPost): Promise<ThreadModel[]> {
  // Without a count there is nothing to compute, so the query is skipped.
  const thread = reply_count ? await getThreadById(database, root_id) : undefined;
  // The second test of `reply_count` adds nothing at run time, since `thread` is then undefined;
  // it tells the type checker that the subtraction below has a number.
  if (!thread || !reply_count) return [];
  return [
    thread.prepareUpdate((row) => {
      row.replyCount = reply_count - 1;
    }),
  ];
}

/**
 * `prepareThread` changes only the reply count. The rest of the thread, such as what is unread,
 * can't be worked out from the event, so it is asked of the server.
 */
async function refreshThread(serverUrl: string, database: Database, { channel_id, root_id }: ApiPost) {
  const channel = await getChannelById(database, channel_id);
  if (!channel || !(await getThreadById(database, root_id))) return;
  // A channel that belongs to no team has no team id to put in the request; the team that is open
  // now serves instead.
  const teamId = channel.teamId || (await getCurrentTeamId(database));
  // Not awaited: the deletions still to be handled don't wait for the network.
  void orAgain(serverUrl, () => fetchThread(serverUrl, teamId, { threadId: root_id }));
}

/**
 * The user has marked a post as unread. The event doesn't tell how many messages are now unread, so fetch the channel.
 */
export const handlePostUnread = (serverUrl: string, { broadcast, data }: WebsocketEventMessage) =>
  handleInPostTurn('handlePostUnread', serverUrl, async ({ database }) => {
    // If the user's membership of the channel isn't stored, there is nothing to mark and nothing
    // is fetched.
    const channel = await getMyChannel(database, broadcast.channel_id ?? '');
    if (!channel) return;
    // A message from exactly `last_viewed_at` counts as seen, so the unread ones start one
    // millisecond later: 1000 becomes 1001. This is awaited first, so the channel already shows as
    // unread when the refresh begins.
    await markUnreadFrom(serverUrl, channel, ensureNumber(data.last_viewed_at) + 1);
    void refreshChannel(serverUrl, channel.id);
  });

export const handlePostAcknowledgementAdded = (serverUrl: string, { data }: WebsocketEventMessage) =>
  changeAcknowledgement('handlePostAcknowledgementAdded', serverUrl, {
    data,
    // Runs only once `changeAcknowledgement` has found the post in the database.
    change: ({ acknowledged_at, post_id, user_id }) => {
      // The profile is only needed to show who acknowledged, so storing doesn't wait for it.
      void fetchMissingProfilesByIds(serverUrl, [user_id]);
      // The promise is returned so that the posts' turn lasts until the acknowledgement is stored.
      return addPostAcknowledgement(serverUrl, post_id, { userId: user_id, acknowledgedAt: acknowledged_at ?? 0 });
    },
  });

export const handlePostAcknowledgementRemoved = (serverUrl: string, { data }: WebsocketEventMessage) =>
  changeAcknowledgement('handlePostAcknowledgementRemoved', serverUrl, {
    data,
    change: ({ post_id, user_id }) => removePostAcknowledgement(serverUrl, post_id, user_id),
  });

interface ChangeAcknowledgementOptions {
  data: WebsocketEventMessage['data'];
  /**
   * Its promise is awaited within the turn; what it resolves to is ignored.
   */
  change: (acknowledgement: ApiPostAcknowledgement) => Promise<unknown>;
}

/**
 * The common path of both events: read the acknowledgement, note the change, and call `change` if
 * the post is stored. An unreadable acknowledgement ends it before anything is noted.
 */
const changeAcknowledgement = (name: string, serverUrl: string, { data, change }: ChangeAcknowledgementOptions) =>
  handleInPostTurn(name, serverUrl, async ({ database }) => {
    const acknowledgement = safeParseJSON(data.acknowledgement);
    if (!isAcknowledgement(acknowledgement)) return;
    // Noted before the query and whether or not the post is stored, as in `storeEdits`.
    EphemeralStoreSingleton.addPostChange(serverUrl, acknowledgement.post_id);
    if (await getPostById(database, acknowledgement.post_id)) await change(acknowledgement);
  });

/**
 * An unreadable post gives an empty list, so one bad event doesn't stop the others of its batch.
 * The order of the events is kept, which `storeEdits` relies on to find the newest.
 */
const parsePosts = (messages: WebsocketEventMessage[]) => messages.flatMap(({ data }) => parsePost(data.post) ?? []);

export function parsePost(text: unknown): ApiPost | undefined {
  const value = safeParseJSON(text);
  return isPost(value) ? value : undefined;
}

/**
 * Only the presence of these two keys is tested. Other fields may be missing, which is why the
 * code above allows for an absent `reply_count` or `is_pinned`.
 */
const isPost = (value: unknown): value is ApiPost =>
  typeof value === 'object' && value !== null && 'id' in value && 'channel_id' in value;

/**
 * `acknowledged_at` isn't tested, hence its fallback to 0 above.
 */
const isAcknowledgement = (value: unknown): value is ApiPostAcknowledgement =>
  typeof value === 'object' && value !== null && 'post_id' in value && 'user_id' in value;
