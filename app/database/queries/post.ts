/** Reads posts, and the stretches: spans of time from which all posts of a channel or thread are stored. */
import { combineLatest, distinctUntilChanged, map, type Observable } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import type { PostModel } from '@/database/models/post';
import type { PostsInChannelModel } from '@/database/models/posts_in_channel';
import type { PostsInThreadModel } from '@/database/models/posts_in_thread';
import type { UserModel } from '@/database/models/user';
import { between, mostlyEmpty, on, oneOf, sortBy, take, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { ApiPost } from '@/types/post';
import { isOnServer, type PriorityOffer } from '@/utils/post/post';
import { getConfigValue, observeConfigBooleanValue } from './config';
import { queryGroupsByNames } from './group';
import { querySavedPostsPreferences } from './preference';
import { findRow } from './shared';
import { observeCurrentUser, observeUser, queryUsersByUsername } from './user';

const { POST, POSTS_IN_CHANNEL, POSTS_IN_THREAD } = VL_TABLES.SERVER;

type Direction = 'asc' | 'desc';

const postRows = (database: Database) => database.get<PostModel>(POST);

// Stretches.

export const queryPostsInChannel = (database: Database, channelId: string) =>
  database.get<PostsInChannelModel>(POSTS_IN_CHANNEL).query(where('channel_id', channelId), sortBy('latest', 'desc'));

/** Finds nothing when the thread's first post is deleted or missing, unless `includeDeleted` is set. */
export const queryPostsInThread = (
  database: Database,
  rootId: string,
  { sorted = false, includeDeleted = false }: { sorted?: boolean; includeDeleted?: boolean } = {},
) =>
  database
    .get<PostsInThreadModel>(POSTS_IN_THREAD)
    .query(
      where('root_id', rootId),
      ...(includeDeleted ? [] : [on(POST, where('delete_at', 0))]),
      ...(sorted ? [sortBy('latest', 'desc')] : []),
    );

interface StretchOptions {
  earliest: number;
  latest: number;
  inThread?: boolean;
  includeDeleted?: boolean;
  limit?: number;
}

/** The posts of a stretch, newest first. `id` is the channel's or, with `inThread`, that of the thread's first post. */
export const queryPostsChunk = (
  database: Database,
  id: string,
  { earliest, latest, inThread = false, includeDeleted = false, limit = 0 }: StretchOptions,
) =>
  postRows(database).query(
    where(inThread ? 'root_id' : 'channel_id', id),
    where('create_at', between(earliest, latest)),
    ...(includeDeleted ? [] : [where('delete_at', 0)]),
    sortBy('create_at', 'desc'),
    ...(limit ? [take(limit)] : []),
  );

/** The posts of the channel's newest stretch, newest first. */
export async function getRecentPostsInChannel(
  database: Database,
  channelId: string,
  { includeDeleted = false }: { includeDeleted?: boolean } = {},
): Promise<PostModel[]> {
  const [newest] = await queryPostsInChannel(database, channelId).extend(take(1)).fetch();
  if (!newest) return [];
  return queryPostsChunk(database, channelId, {
    earliest: newest.earliest,
    latest: newest.latest,
    includeDeleted,
  }).fetch();
}

/** Whether the channel's newest stretch has posts and reaches back to the channel's first one. */
export async function hasFirstPost(database: Database, channelId: string): Promise<boolean> {
  const [newest] = await queryPostsInChannel(database, channelId).extend(take(1)).fetch();
  if (newest?.earliest !== 0) return false;
  // Without replies, of which there may be thousands while threads are collapsed.
  const posts = await queryPostsBetween(database, 0, { latest: newest.latest, channelId, rootId: '' }).fetch();
  return posts.some(isOnServer);
}

/** Ids of users who wrote in the channel, or in any channel, and aren't stored. */
export async function getUnknownAuthorIds(database: Database, channelId?: string): Promise<string[]> {
  const authors = await database.select<{ id: string }>(
    `select distinct user_id as id from Post
     where user_id <> '' and user_id not in (select id from User) ${channelId ? 'and channel_id = ?' : ''}`,
    channelId ? [channelId] : [],
  );
  return authors.map(({ id }) => id);
}

/** The replies of the thread's newest stretch, newest first, followed by the thread's first post. */
export async function getRecentPostsInThread(database: Database, rootId: string): Promise<PostModel[]> {
  const { root, newest } = await findThread(database, rootId);
  if (!root) return [];
  const replies = newest
    ? await queryPostsChunk(database, rootId, {
        earliest: newest.earliest,
        latest: newest.latest,
        inThread: true,
      }).fetch()
    : [];
  return [...replies, root];
}

/** The newest reply that the server has. It may be deleted. */
export async function getLastPostInThread(database: Database, rootId: string): Promise<PostModel | undefined> {
  const { root, newest } = await findThread(database, rootId);
  if (!root || !newest) return undefined;
  const replies = queryPostsChunk(database, rootId, {
    earliest: newest.earliest,
    latest: newest.latest,
    inThread: true,
    includeDeleted: true,
  });
  const ids = await replies.fetchValues('id', 'pending_post_id');
  const last = ids.find(({ id, pending_post_id }) => id !== pending_post_id);
  return last && getPostById(database, String(last.id));
}

async function findThread(database: Database, rootId: string) {
  const [root, [newest]] = await Promise.all([
    getPostById(database, rootId),
    queryPostsInThread(database, rootId, { sorted: true, includeDeleted: true }).extend(take(1)).fetch(),
  ]);
  return { root, newest };
}

// Posts.

/** Resolves to undefined when the post isn't stored or can't be read. */
export const getPostById = (database: Database, postId: string): Promise<PostModel | undefined> =>
  findRow(postRows(database), postId);

export const observePost = (database: Database, postId: string): Observable<PostModel | undefined> =>
  postRows(database).observe(postId);

/** @public */
export const observePostAuthor = (database: Database, post: PostModel): Observable<UserModel | undefined> =>
  observeUser(database, post.userId);

export const queryPostsById = (database: Database, postIds: string[], sort?: Direction) =>
  postRows(database).query(where('id', oneOf(postIds)), ...(sort ? [sortBy('create_at', sort)] : []));

/** The post that was stored under this id when it was sent, whether the server has it by now or not. */
export const queryPostsByPendingId = (database: Database, pendingId: string) =>
  postRows(database).query(where('pending_post_id', pendingId));

export const queryPostsByType = (database: Database, type: string) => postRows(database).query(where('type', type));

export const queryPostReplies = (
  database: Database,
  rootId: string,
  { excludeDeleted = true }: { excludeDeleted?: boolean } = {},
) => postRows(database).query(where('root_id', rootId), ...(excludeDeleted ? [where('delete_at', 0)] : []));

interface QueryPostsBetweenOptions {
  latest: number;
  sort?: Direction | null;
  userId?: string;
  channelId?: string;
  rootId?: string | null;
}

/**
 * Finds failed posts and system messages too. An empty `userId` or `channelId` matches any. A `rootId` of "" finds posts
 * that aren't replies; without `rootId`, all are found.
 */
export const queryPostsBetween = (
  database: Database,
  earliest: number,
  { latest, sort, userId, channelId, rootId }: QueryPostsBetweenOptions,
) =>
  postRows(database).query(
    where('create_at', between(earliest, latest)),
    ...(channelId ? [where('channel_id', channelId)] : []),
    ...(userId ? [where('user_id', userId)] : []),
    ...(typeof rootId === 'string' ? [where('root_id', rootId || mostlyEmpty)] : []),
    ...(sort ? [sortBy('create_at', sort)] : []),
  );

/** Oldest first. */
export const queryPinnedPostsInChannel = (database: Database, channelId: string) =>
  postRows(database).query(where('channel_id', channelId), where('is_pinned', true), sortBy('create_at'));

export const observePinnedPostsInChannel = (database: Database, channelId: string): Observable<PostModel[]> =>
  queryPinnedPostsInChannel(database, channelId).observe();

/**
 * A time for a post that this device makes: `now`, but later than the newest post of its channel and its thread. The
 * clocks of the device and the server may differ, and a post among older ones wouldn't be seen.
 */
export async function getTimeForNewPost(
  database: Database,
  { channel_id, root_id }: Pick<ApiPost, 'channel_id'> & Partial<ApiPost>,
  now: number,
): Promise<number> {
  const [newest] = await database.select<{ time: number | null }>(
    `select max(time) as time from (
       select latest as time from ${POSTS_IN_CHANNEL} where channel_id = ?1
       union all select latest from ${POSTS_IN_THREAD} where root_id = ?2
       union all select create_at from ${POST} where id = ?2)`,
    [channel_id, root_id ?? ''],
  );
  return Math.max(now, (newest?.time ?? 0) + 1);
}

// Saved posts.

export const observePostSaved = (database: Database, postId: string): Observable<boolean> =>
  querySavedPostsPreferences(database, { name: postId })
    .observeWithColumns(['value'])
    .pipe(map(([preference]) => preference?.value === 'true'));

// What the server allows.

/** @public */
export const getIsPostPriorityEnabled = async (database: Database): Promise<boolean> =>
  (await getConfigValue(database, 'PostPriority')) === 'true';

/** @public */
export const getIsPostAcknowledgementsEnabled = async (database: Database): Promise<boolean> =>
  (await getConfigValue(database, 'PostAcknowledgements')) === 'true';

export const observeIsPostPriorityEnabled = (database: Database): Observable<boolean> =>
  observeConfigBooleanValue(database, 'PostPriority');

export const observeIsPostAcknowledgementsEnabled = (database: Database): Observable<boolean> =>
  observeConfigBooleanValue(database, 'PostAcknowledgements');

/** Whether the user may send persistent notifications, which repeat until the mentioned people react. */
export const observePersistentNotificationsEnabled = (database: Database): Observable<boolean> =>
  combineLatest([
    observeCurrentUser(database),
    observeConfigBooleanValue(database, 'AllowPersistentNotifications'),
    observeConfigBooleanValue(database, 'AllowPersistentNotificationsForGuests'),
  ]).pipe(
    map(([user, allowed, allowedForGuests]) => allowed && (!user?.isGuest || allowedForGuests)),
    distinctUntilChanged(),
  );

export const observePriorityOffer = (database: Database): Observable<PriorityOffer> =>
  combineLatest([
    observeIsPostPriorityEnabled(database),
    observeIsPostAcknowledgementsEnabled(database),
    observePersistentNotificationsEnabled(database),
  ]).pipe(
    map(([priority, acknowledges, persists]) => ({
      priority,
      requested_ack: priority && acknowledges,
      persistent_notifications: priority && acknowledges && persists,
    })),
  );

/** Counts the people whom these mentions notify. A name may be a user's or a group's. */
export async function countUsersFromMentions(database: Database, names: string[]): Promise<number> {
  const [groups, users] = await Promise.all([
    queryGroupsByNames(database, names).fetch(),
    queryUsersByUsername(database, names).fetchCount(),
  ]);
  return groups.reduce((sum, { memberCount }) => sum + memberCount, users);
}
