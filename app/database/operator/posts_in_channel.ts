/**
 * A device rarely has all posts of a channel. Each row of `PostsInChannel` is a stretch: a span of time from which all
 * posts are stored. The list of posts shows the newest stretch.
 */
import type { ActionType } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { PostModel } from '@/database/models/post';
import type { PostsInChannelModel } from '@/database/models/posts_in_channel';
import { oneOf, sortBy, where } from '@/database/objects/conditions';
import type { Model } from '@/database/objects/model';
import { getCurrentUserId } from '@/database/queries/system';
import type { ApiPost } from '@/types/post';
import { logWarning } from '@/utils/log';
import { isOnServer } from '@/utils/post/post';
import { groupBy } from '@/utils/values';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { transformerOf } from './records';

const { MY_CHANNEL, POST, POSTS_IN_CHANNEL } = VL_TABLES.SERVER;

/** How a list of posts was obtained. */
export type PostsActionType = keyof typeof ActionType.POSTS;

type Handler = (
  operator: BaseDataOperator,
  posts: ApiPost[],
  options: { prepareRecordsOnly: boolean },
) => Promise<Model[]>;

/** The creation times of the first and the last post. */
export interface Range {
  earliest: number;
  latest: number;
}

interface RawPostsInChannel extends Range {
  channel_id: string;
}

/** Posts of one channel. `stretches` are its stored stretches, newest first. */
interface Received {
  operator: BaseDataOperator;
  posts: ApiPost[];
  channelId: string;
  range: Range;
  stretches: PostsInChannelModel[];
}

/** The posts may be from several channels. */
export async function handlePostsInChannel(
  operator: BaseDataOperator,
  posts: ApiPost[],
  { actionType, prepareRecordsOnly }: { actionType: PostsActionType | ''; prepareRecordsOnly: boolean },
): Promise<Model[]> {
  if (!posts.length || !actionType) {
    logWarning(
      'An empty or undefined "posts" array or an non-supported actionType has been passed to the handlePostsInChannel method',
    );
    return [];
  }
  return (await handlers[actionType]?.(operator, posts, { prepareRecordsOnly })) ?? [];
}

/**
 * Stores the span of a page of the newest posts: widens a stretch that the page overlaps, or creates one. The next
 * fetch starts at the end of the page (`lastFetchedAt`) if the channel was never fetched, or if posts after the page
 * may be missing.
 */
export const handleReceivedPostsInChannel = handlerOf('handleReceivedPostsInChannel', async (received) => {
  const { stretches, range: page } = received;
  const next = await findStretchAfter(received);
  const range = next ? { ...page, latest: next.latest } : await withUnsent(received);
  const holds = (stretch: Range, time: number) => stretch.earliest <= time && time <= stretch.latest;
  const touched = stretches.find((stretch) => holds(stretch, range.earliest) || holds(stretch, range.latest));
  return [
    ...merged(widen(received, touched, range), stretches),
    ...(await prepareFetchPoint(received, (time) => (!time || (next && time > page.latest) ? page.latest : time))),
  ];
});

/**
 * Finds a stretch that is newer than the page and has to be joined with it. The list of posts only shows the newest
 * stretch, and would otherwise show nothing older.
 *
 * Such a stretch began before the page arrived, with a post that the page can't list: a newer one of the user's own,
 * one that only this user sees, or one that is deleted. The next fetch brings what others wrote between the page and
 * the stretch.
 */
async function findStretchAfter({ operator: { database }, channelId, range, stretches }: Received) {
  const next = stretches.findLast(({ earliest }) => earliest > range.latest);
  if (!next) return undefined;
  const begunBy = await database
    .get<PostModel>(POST)
    .query(where('channel_id', channelId), where('create_at', next.earliest))
    .fetch();
  const userId = await getCurrentUserId(database);
  return begunBy.some((post) => isOnServer(post) && post.userId !== userId) ? undefined : next;
}

/**
 * Posts since a time include old posts that were changed. They don't show that all posts between them are stored, so
 * they only widen an existing stretch.
 */
export const handleReceivedPostsInChannelSince = handlerOf('handleReceivedPostsInChannelSince', async (received) =>
  received.stretches.length ? widenUpwards({ ...received, range: await withUnsent(received) }) : [],
);

export const handleReceivedPostsInChannelBefore = handlerOf('handleReceivedPostsInChannelBefore', (received) => {
  const { range, stretches } = received;
  const [newest] = stretches;
  return merged(widen(received, newest, { ...range, latest: newest?.latest ?? range.latest }), stretches);
});

/**
 * Widens the newest stretch to a new post. A stretch that began with a message sent from this device starts at the
 * device's time. If the device's clock is fast, the server's copy of the message is earlier, and the stretch is widened
 * downwards too.
 */
export const handleReceivedNewPostForChannel = handlerOf('handleReceivedNewPostForChannel', async (received) => {
  const { posts, range, stretches } = received;
  const fetchPoint = await prepareFirstFetchPoint(received);
  const beganNewest = posts.some((post) => sentAt(post) === stretches[0]?.earliest);
  return [...(beganNewest ? widen(received, stretches[0], range) : widenUpwards(received)), ...fetchPoint];
});

/** The missing types (posts around a permalink, posts of a thread) don't change the stretches. */
const handlers: Partial<Record<PostsActionType, Handler>> = {
  RECEIVED_IN_CHANNEL: handleReceivedPostsInChannel,
  RECEIVED_SINCE: handleReceivedPostsInChannelSince,
  RECEIVED_BEFORE: handleReceivedPostsInChannelBefore,
  RECEIVED_NEW: handleReceivedNewPostForChannel,
};

function handlerOf(name: string, change: (received: Received) => Model[] | Promise<Model[]>): Handler {
  return async (operator, posts, { prepareRecordsOnly }) => {
    if (isEmptyInput(posts, 'posts', `${name} method`)) return [];
    const channels = groupBy(posts, ({ channel_id }) => channel_id);
    const stored = await operator.database
      .get<PostsInChannelModel>(POSTS_IN_CHANNEL)
      .query(where('channel_id', oneOf([...channels.keys()])), sortBy('latest', 'desc'))
      .fetch();
    const changes = [...channels].map(([channelId, ofChannel]) => {
      const { firstPost, lastPost } = getPostListEdges(ofChannel);
      const range = { earliest: firstPost.create_at, latest: lastPost.create_at };
      const stretches = stored.filter((stretch) => stretch.channelId === channelId);
      return change({ operator, posts: ofChannel, channelId, range, stretches });
    });
    const models = (await Promise.all(changes)).flat();
    if (!prepareRecordsOnly) await operator.batchRecords(models, name);
    return models;
  };
}

/** Extends the range to the newest unsent message of the channel, which belongs to the newest stretch too. */
async function withUnsent({ operator, channelId, range }: Received): Promise<Range> {
  const [unsent] = await operator.database.select<{ latest: number | null }>(
    `select max(create_at) as latest from ${POST} where channel_id = ? and create_at > ? and id = pending_post_id`,
    [channelId, range.latest],
  );
  return { ...range, latest: unsent?.latest ?? range.latest };
}

function widenUpwards(received: Received): Model[] {
  const { range, stretches } = received;
  const [newest] = stretches;
  return widen(received, newest, { ...range, earliest: newest?.earliest ?? range.earliest });
}

/** Widens `record` to hold the range, or creates a stretch without one. Gives an empty list when nothing changes. */
function widen({ operator, channelId }: Received, record: PostsInChannelModel | undefined, range: Range) {
  const earliest = Math.min(range.earliest, record?.earliest ?? range.earliest);
  const latest = Math.max(range.latest, record?.latest ?? range.latest);
  if (earliest === record?.earliest && latest === record.latest) return [];
  const raw = { channel_id: channelId, earliest, latest };
  return [transformPostsInChannelRecord({ database: operator.database, value: { raw, record } })];
}

/** The widened stretch, if any, and the stretches that it now overlaps, which are merged into it. */
const merged = ([target]: PostsInChannelModel[], stretches: PostsInChannelModel[]): Model[] =>
  target ? [...new Set([target, ...mergePostInChannelChunks(target, stretches)])] : [];

/** Merges the stretches that overlap `target` into it, and deletes them. `stretches` must be sorted, newest first. */
export function mergePostInChannelChunks(
  target: PostsInChannelModel,
  stretches: readonly PostsInChannelModel[],
): PostsInChannelModel[] {
  const { earliest, latest } = target;
  const range = { earliest, latest };
  const absorbed: PostsInChannelModel[] = [];
  for (const stretch of stretches) {
    if (stretch.latest < range.earliest) break;
    if (stretch.id === target.id || stretch.earliest > range.latest) continue;
    range.earliest = Math.min(range.earliest, stretch.earliest);
    range.latest = Math.max(range.latest, stretch.latest);
    absorbed.push(stretch.prepareDestroyPermanently());
  }
  const grew = range.earliest < earliest || range.latest > latest;
  return grew ? [...absorbed, target.prepareUpdate((stretch) => Object.assign(stretch, range))] : absorbed;
}

/**
 * Sets `lastFetchedAt` when posts arrive in a channel that was never fetched. It becomes the start of the newest
 * stretch, so that the next fetch brings all posts since. The stretch may start with a message that couldn't be sent.
 */
async function prepareFirstFetchPoint(received: Received): Promise<Model[]> {
  const { posts, range, stretches } = received;
  if (posts.every(({ id, pending_post_id }) => id === pending_post_id)) return [];
  const first = Math.min(range.earliest, stretches[0]?.earliest ?? range.earliest);
  return prepareFetchPoint(received, (time) => time || first);
}

async function prepareFetchPoint({ operator, channelId }: Received, change: (time: number) => number) {
  const channel = await operator.database.get<MyChannelModel>(MY_CHANNEL).findOptional(channelId);
  const lastFetchedAt = channel && change(channel.lastFetchedAt);
  if (!channel || lastFetchedAt === channel.lastFetchedAt) return [];
  return [channel.prepareUpdate((row) => Object.assign(row, { lastFetchedAt }))];
}

/** When the post was sent, by the clock of the device that sent it. Its pending id is "user id:time". */
const sentAt = ({ pending_post_id = '' }: ApiPost): number => Number(pending_post_id.split(':')[1]);

/** The oldest and the newest of the posts. Throws when there are none. */
export function getPostListEdges<P extends Pick<ApiPost, 'create_at'>>(posts: readonly P[]) {
  const [first, ...others] = posts;
  if (!first) throw new Error('An empty list of posts has no edges');
  const edges = { firstPost: first, lastPost: first };
  for (const post of others) {
    if (post.create_at < edges.firstPost.create_at) edges.firstPost = post;
    if (post.create_at >= edges.lastPost.create_at) edges.lastPost = post;
  }
  return edges;
}

interface PostList {
  /** Ids, newest first. */
  order?: readonly string[];
  posts: readonly ApiPost[];
  /** The id of the post before the oldest one. */
  previousPostId?: string;
}

/** The posts named by `order`, oldest first, each with the id of the one before it in `prev_post_id`. */
export function createPostsChain({ order = [], posts, previousPostId = '' }: PostList): ApiPost[] {
  const postsById = new Map(order.length ? posts.map((post) => [post.id, post]) : []);
  return order
    .flatMap((id, i) => {
      const post = postsById.get(id);
      return post ? { ...post, prev_post_id: order[i + 1] ?? previousPostId } : [];
    })
    .reverse();
}

export const transformPostsInChannelRecord = transformerOf<PostsInChannelModel, RawPostsInChannel>(
  POSTS_IN_CHANNEL,
  (range, raw) => {
    range.channelId = raw.channel_id;
    range.earliest = raw.earliest;
    range.latest = raw.latest;
  },
);
