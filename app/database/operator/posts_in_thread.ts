/*
 * Keeps, for each thread, a stored span from its earliest to its latest known reply. Replies
 * arrive grouped by root id; the newest stored row of each thread is looked up, its range is
 * joined with the range of the replies, and the result goes through the transformer as an update
 * or a new row. The rows are written here in one batch, or only handed back prepared for the
 * caller to write.
 */
import { VL_TABLES } from '@/constants/database';
import type { PostsInThreadModel } from '@/database/models/posts_in_thread';
import { oneOf, sortBy, where } from '@/database/objects/conditions';
import type { ApiPost } from '@/types/post';
import { logWarning } from '@/utils/log';
import type { BaseDataOperator } from './base_operator';
import { getPostListEdges, type PostsActionType, type Range } from './posts_in_channel';
import { transformerOf } from './records';

/** Replies by the id of their thread's first post. */
export type Replies = ReadonlyMap<string, ApiPost[]>;

interface RawPostsInThread extends Range {
  root_id: string;
}

/**
 * Posts that arrive in these ways leave the thread rows untouched. The empty string stands for a
 * call without an action type.
 */
const WITHOUT_STRETCH: (PostsActionType | '')[] = ['RECEIVED_AROUND', 'RECEIVED_POST_THREAD', ''];

export async function handlePostsInThread(
  operator: BaseDataOperator,
  postsMap: Replies,
  { actionType, prepareRecordsOnly }: { actionType: PostsActionType | ''; prepareRecordsOnly: boolean },
): Promise<PostsInThreadModel[]> {
  // An empty map is checked first and logs a warning, while an action type from the list ends the
  // call silently.
  if (isEmptyMap(postsMap, 'handlePostsInThread') || WITHOUT_STRETCH.includes(actionType)) return [];
  return handleReceivedPostsInThread(operator, postsMap, { prepareRecordsOnly });
}

/**
 * Widens the newest `PostsInThread` row of each thread to the received replies, even if replies between are missing.
 */
export async function handleReceivedPostsInThread(
  operator: BaseDataOperator,
  postsMap: Replies,
  { prepareRecordsOnly }: { prepareRecordsOnly: boolean },
): Promise<PostsInThreadModel[]> {
  if (isEmptyMap(postsMap, 'handleReceivedPostsInThread')) return [];
  const { database } = operator;
  const stretches = await database
    .get<PostsInThreadModel>(VL_TABLES.SERVER.POSTS_IN_THREAD)
    .query(where('root_id', oneOf([...postsMap.keys()])), sortBy('latest'))
    .fetch();
  // The rows are sorted by `latest`, and a Map keeps the last value set for a key, so a thread
  // with several rows ends up with its newest.
  const newest = new Map(stretches.map((stretch) => [stretch.rootId, stretch]));
  const models = [...postsMap].map(([root_id, replies]) => {
    // Throws on an empty list, so each root id in the map needs at least one reply.
    const { firstPost, lastPost } = getPostListEdges(replies);
    const record = newest.get(root_id);
    // A stored range only grows: a row of 100 to 200 and replies at 150 and 260 give 100 to 260.
    // Without a row, the range is that of the replies.
    const earliest = Math.min(firstPost.create_at, record?.earliest ?? firstPost.create_at);
    const latest = Math.max(lastPost.create_at, record?.latest ?? lastPost.create_at);
    return transformPostInThreadRecord({ database, value: { raw: { root_id, earliest, latest }, record } });
  });
  if (!prepareRecordsOnly) await operator.batchRecords(models, 'handleReceivedPostsInThread');
  return models;
}

function isEmptyMap(postsMap: Replies, handler: string): boolean {
  if (postsMap.size) return false;
  logWarning(`An empty or undefined "postsMap" object has been passed to the ${handler} method`);
  return true;
}

export const transformPostInThreadRecord = transformerOf<PostsInThreadModel, RawPostsInThread>(
  VL_TABLES.SERVER.POSTS_IN_THREAD,
  (range, raw) => {
    range.rootId = raw.root_id;
    range.earliest = raw.earliest;
    range.latest = raw.latest;
  },
);
