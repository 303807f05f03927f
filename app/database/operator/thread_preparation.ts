import { VL_TABLES } from '@/constants/database';
import { PostTypes } from '@/constants/post';
import type { PostModel } from '@/database/models/post';
import type { ThreadModel } from '@/database/models/thread';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import type { ApiPost } from '@/types/post';
import type { ServerDataOperator } from './server_operator';

const { POST, THREAD } = VL_TABLES.SERVER;

/**
 * Prepares threads for the posts that begin one. With `updateLastFetchedAt`, also updates `lastFetchedAt` in the
 * threads that the other posts reply to. A post that is older than its stored version doesn't change its thread: an
 * event may have brought the newer version while these posts were being fetched.
 */
export async function prepareThreadsFromReceivedPosts(
  operator: ServerDataOperator,
  posts: ApiPost[],
  { updateLastFetchedAt }: { updateLastFetchedAt: boolean },
): Promise<Model[]> {
  const roots = posts.filter(beginsThread);
  const changedAt = await readTimesOfChange(operator.database, roots);
  const current = roots.filter(({ id, update_at }) => update_at >= (changedAt.get(id) ?? 0));
  const threads = current.map((post) => ({
    id: post.id,
    participants: post.participants,
    reply_count: post.reply_count ?? 0,
    last_reply_at: post.last_reply_at || post.create_at,
    is_following: post.is_following,
    lastFetchedAt: post.create_at,
  }));
  const models = threads.length ? await operator.handleThreads({ threads, prepareRecordsOnly: true }) : [];
  if (!updateLastFetchedAt) return models;
  const prepared = new Set(models.map(({ id }) => id));
  const fetchTimes = newestChanges(posts);
  const answered = await operator.database
    .get<ThreadModel>(THREAD)
    .query(where('id', oneOf([...fetchTimes.keys()])))
    .fetch();
  const updated = answered
    .filter(({ id }) => !prepared.has(id))
    .map((thread) =>
      thread.prepareUpdate((row) => {
        row.lastFetchedAt = Math.max(row.lastFetchedAt, fetchTimes.get(row.id) ?? 0);
      }),
    );
  return [...models, ...updated];
}

async function readTimesOfChange(database: Database, posts: ApiPost[]): Promise<Map<string, number>> {
  const ids = posts.map(({ id }) => id);
  const stored = await database
    .get<PostModel>(POST)
    .query(where('id', oneOf(ids)))
    .fetchValues('id', 'update_at');
  return new Map(stored.map(({ id, update_at }) => [String(id), Number(update_at)]));
}

const beginsThread = ({ root_id, type, delete_at }: ApiPost): boolean =>
  !root_id && !delete_at && (!type || type === PostTypes.CUSTOM_CALLS);

/** The time of the last change among the given replies, by thread id. */
function newestChanges(posts: ApiPost[]): Map<string, number> {
  const times = new Map<string, number>();
  for (const { root_id, create_at, update_at, delete_at } of posts) {
    if (root_id) times.set(root_id, Math.max(times.get(root_id) ?? 0, create_at, update_at, delete_at));
  }
  return times;
}
