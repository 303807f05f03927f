/** Changes stored posts. The server isn't told. When a post isn't stored, the error is "Post not found". */

import { attemptLocally } from '@/actions/attempt';
import { ActionType, General, Post } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { PostModel } from '@/database/models/post';
import { take } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { prepareAsDeleted, prepareDeletePosts } from '@/database/operator/post_deletion';
import type { PostsActionType } from '@/database/operator/posts_in_channel';
import { prepareThreadsFromReceivedPosts } from '@/database/operator/thread_preparation';
import { prepareUsers } from '@/database/operator/user';
import { getIsCRTEnabled } from '@/database/queries/crt';
import {
  countUsersFromMentions,
  getPostById,
  getTimeForNewPost,
  queryPostsById,
  queryPostsInChannel,
} from '@/database/queries/post';
import { serverNow } from '@/state/server_clock';
import type { ApiPost, ApiPostAcknowledgement } from '@/types/post';
import type { ApiUser } from '@/types/user';
import { generateId } from '@/utils/identifier';
import { getLastFetchedAtFromPosts } from '@/utils/post/post';
import { getPostIdsForCombinedUserActivityPost, isCombinedPost } from '@/utils/post/post_list';
import { prepareChannelTimes } from './channel';

const { FILE, POST, POSTS_IN_THREAD, REACTION, THREAD, THREADS_IN_TEAM, THREAD_PARTICIPANT } = VL_TABLES.SERVER;

/** Tables with rows that belong to a post, and their column with the post's id. */
const DEPENDANTS = [
  [REACTION, 'post_id'],
  [FILE, 'post_id'],
  [POSTS_IN_THREAD, 'root_id'],
  [THREAD, 'id'],
  [THREAD_PARTICIPANT, 'thread_id'],
  [THREADS_IN_TEAM, 'thread_id'],
] as const;

interface StorePostsForChannelOptions {
  posts: ApiPost[];
  order: string[];
  previousPostId: string;
  actionType: PostsActionType;
  /** From when on changed posts were asked for. */
  since?: number;
  users: ApiUser[];
  /** Whether posts before this page are still to be fetched. `lastFetchedAt` then stays as it is. */
  hasGap?: boolean;
}

/**
 * Stores a page of a channel's posts with their authors, and updates the channel's `lastFetchedAt` and `lastPostAt`.
 * `order` holds the ids, newest first. `previousPostId` is the id of the post before the oldest one, or "".
 */
export const storePostsForChannel = (
  serverUrl: string,
  channelId: string,
  { posts, order, previousPostId, actionType, since, users, hasGap = false }: StorePostsForChannelOptions,
) =>
  attemptLocally('storePostsForChannel', serverUrl, async ({ database, operator }) => {
    const isCRTEnabled = await getIsCRTEnabled(database);
    const { lastPostAt, lastFetchedAt } = timesOf(posts, { isCRTEnabled });
    const times = { lastPostAt, lastFetchedAt: hasGap ? 0 : lastFetchedAt };
    const models = [
      ...(await operator.handlePosts({ actionType, since, order, posts, previousPostId, prepareRecordsOnly: true })),
      ...(users.length ? await prepareUsers(operator, users) : []),
      ...(await prepareChannelTimes(database, channelId, times)),
      ...(isCRTEnabled ? await prepareThreadsFromReceivedPosts(operator, posts, { updateLastFetchedAt: false }) : []),
    ];
    await operator.batchRecords(models, 'storePostsForChannel');
    return { models };
  });

interface NewestPage {
  posts: readonly ApiPost[];
  order: readonly string[];
  /** The id of the post before the page, if the server has told it. */
  previousPostId: string;
}

/**
 * If a channel's newest page reaches back to the first post, notes that all posts are stored: their stretch then begins
 * at 0. Does nothing if an event has begun a newer stretch, since posts may be missing between the two.
 */
export const noteFirstPost = (serverUrl: string, channelId: string, { posts, order, previousPostId }: NewestPage) =>
  attemptLocally('noteFirstPost', serverUrl, async ({ database, operator }) => {
    if (order.length >= General.POST_CHUNK_SIZE || previousPostId) return {};
    const [newest] = await queryPostsInChannel(database, channelId).extend(take(1)).fetch();
    if (!newest?.earliest || newest.earliest > Math.min(...posts.map(({ create_at }) => create_at))) return {};
    const widened = newest.prepareUpdate((stretch) => {
      stretch.earliest = 0;
    });
    await operator.batchRecords([widened], 'noteFirstPost');
    return {};
  });

/** While threads are collapsed, replies don't change the channel's `lastPostAt`. */
function timesOf(posts: ApiPost[], { isCRTEnabled }: { isCRTEnabled: boolean }) {
  const shown = isCRTEnabled ? posts.filter(({ root_id }) => !root_id) : posts;
  return {
    lastFetchedAt: getLastFetchedAtFromPosts(posts),
    lastPostAt: Math.max(0, ...shown.map(({ create_at }) => create_at)),
  };
}

/**
 * Deletes a post from this device as `prepareDeletePosts` does, but even one that was never sent. For a row that
 * combines several posts about people joining and leaving, deletes all of them.
 */
export const removePost = <P extends { id: string; type: string; props?: Record<string, unknown> | null }>(
  serverUrl: string,
  post: P,
) =>
  attemptLocally('Failed removePost', serverUrl, async ({ database, operator }) => {
    const isCombined = isCombinedPost(post);
    const ids = isCombined ? getPostIdsForCombinedUserActivityPost(post.id) : [post.id];
    const stored = await queryPostsById(database, ids).fetch();
    await operator.batchRecords(
      await prepareDeletePosts(database, stored, { unsentToo: true }),
      isCombined ? 'removePost (combined user activity)' : 'removePost',
    );
    return { post };
  });

/** Stores a post as deleted, as `prepareAsDeleted` prepares it. @public */
export const markPostAsDeleted = (serverUrl: string, { id }: { id: string }) =>
  attemptLocally('Failed markPostAsDeleted', serverUrl, async ({ database, operator }) => {
    const post = await getPostById(database, id);
    if (!post) throw new Error('Post not found');
    const model = prepareAsDeleted(post);
    await operator.batchRecords([model], 'markPostAsDeleted');
    return { model };
  });

/** Deletes many posts as `prepareDeletePosts` does, but without reading them first, and so even those never sent. */
export async function deletePosts(serverUrl: string, postIds: string[]): Promise<{ error?: unknown }> {
  try {
    const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
    const tables = [[POST, 'id'], ...DEPENDANTS] as const;
    const statements = tables.map(([table, column]) => ({
      sql: `delete from ${table} where ${column} in (select value from json_each(?))`,
      args: [JSON.stringify(postIds)],
    }));
    const names = tables.map(([table]) => table);
    await database.write(() => database.execute(statements, names), 'deletePosts');
    return {};
  } catch (error) {
    return { error };
  }
}

/** Does nothing when the user has already acknowledged the post. */
export const addPostAcknowledgement = (
  serverUrl: string,
  postId: string,
  { userId, acknowledgedAt }: { userId: string; acknowledgedAt: number },
) =>
  changeAcknowledgements('addPostAcknowledgement', serverUrl, {
    postId,
    change: (acknowledgements) =>
      acknowledgements.some(({ user_id }) => user_id === userId)
        ? acknowledgements
        : [...acknowledgements, { user_id: userId, acknowledged_at: acknowledgedAt, post_id: postId }],
  });

export const removePostAcknowledgement = (serverUrl: string, postId: string, userId: string) =>
  changeAcknowledgements('removePostAcknowledgement', serverUrl, {
    postId,
    change: (acknowledgements) => acknowledgements.filter(({ user_id }) => user_id !== userId),
  });

const changeAcknowledgements = (
  name: string,
  serverUrl: string,
  {
    postId,
    change,
  }: { postId: string; change: (acknowledgements: ApiPostAcknowledgement[]) => ApiPostAcknowledgement[] },
) =>
  attemptLocally(`Failed ${name}`, serverUrl, async ({ database, operator }) => {
    const post = await getPostById(database, postId);
    if (!post) throw new Error('Post not found');
    post.prepareUpdate((row) => {
      row.metadata = { ...row.metadata, acknowledgements: change(row.metadata?.acknowledgements ?? []) };
    });
    await operator.batchRecords([post], name);
    return {};
  });

// Ephemeral posts, which only exist on this device.

interface SendAddToChannelEphemeralPostOptions {
  addedUsernames: string[];
  messages: string[];
  channelId: string;
  rootId?: string;
}

/** Creates a post for each name in `addedUsernames`, with the text at the same index of `messages`. */
export const sendAddToChannelEphemeralPost = (
  serverUrl: string,
  user: Pick<ApiUser, 'id' | 'username'>,
  { addedUsernames, messages, channelId, rootId = '' }: SendAddToChannelEphemeralPostOptions,
) =>
  attemptLocally('Failed sendAddToChannelEphemeralPost', serverUrl, async () => {
    const posts = addedUsernames.map((addedUsername, i) =>
      ephemeralPost({
        user_id: user.id,
        channel_id: channelId,
        root_id: rootId,
        message: messages[i] ?? '',
        type: Post.POST_TYPES.EPHEMERAL_ADD_TO_CHANNEL,
        props: { username: user.username, addedUsername },
      }),
    );
    return { posts: await storeEphemeralPosts(serverUrl, posts) };
  });

/** Only for ephemeral posts: the server's copy would bring the former `props` back. */
export const changeLocalProps = (serverUrl: string, postId: string, props: Record<string, unknown>) =>
  attemptLocally('Failed changeLocalProps', serverUrl, async ({ database, operator }) => {
    const post = await getPostById(database, postId);
    post?.prepareUpdate((row) => {
      row.props = props;
    });
    if (post) await operator.batchRecords([post], 'changeLocalProps');
    return {};
  });

type Content = 'user_id' | 'channel_id' | 'root_id' | 'message' | 'type';

export function ephemeralPost(values: Pick<ApiPost, Content> & Partial<ApiPost>): ApiPost {
  const now = Date.now();
  return {
    id: generateId(),
    create_at: now,
    update_at: now,
    edit_at: 0,
    delete_at: 0,
    is_pinned: false,
    original_id: '',
    hashtags: '',
    pending_post_id: '',
    reply_count: 0,
    metadata: {},
    props: {},
    ...values,
  };
}

/** Stores posts of one channel or thread below all others. Gives them with their times. */
export async function storeEphemeralPosts(serverUrl: string, [first, ...others]: ApiPost[]) {
  if (!first) return [];
  const { database, operator } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
  const create_at = await getTimeForNewPost(database, first, serverNow(serverUrl));
  const posts = [first, ...others].map((post) => ({ ...post, create_at }));
  await operator.handlePosts({
    actionType: ActionType.POSTS.RECEIVED_NEW,
    order: posts.map(({ id }) => id),
    posts,
    prepareRecordsOnly: false,
  });
  return posts;
}

// These resolve to an empty list or 0 when the store can't be read.

export const getPosts = (serverUrl: string, postIds: string[], sort?: 'asc' | 'desc'): Promise<PostModel[]> =>
  readOr([], serverUrl, (database) => queryPostsById(database, postIds, sort).fetch());

/** Counts the users whom these mentions notify, including the members of groups. */
export const getUsersCountFromMentions = (serverUrl: string, mentionKeys: string[]): Promise<number> =>
  readOr(0, serverUrl, (database) => countUsersFromMentions(database, mentionKeys));

async function readOr<T>(fallback: T, serverUrl: string, read: (database: Database) => Promise<T>): Promise<T> {
  try {
    return await read(DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl).database);
  } catch {
    return fallback;
  }
}
