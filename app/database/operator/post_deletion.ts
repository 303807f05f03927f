import { VL_TABLES } from '@/constants/database';
import type { PostModel } from '@/database/models/post';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';

const { FILE, POSTS_IN_THREAD, REACTION, THREAD, THREADS_IN_TEAM, THREAD_PARTICIPANT } = VL_TABLES.SERVER;

/**
 * Prepares the deletion of posts and all that belongs to them; the posts come first. Replies stay, and so do drafts of
 * replies; posts that were never sent only go if `unsentToo`. Reads each table once for all posts. Rows of threads that
 * can't be read stay too: no screen leads to them without their posts. A followed thread goes with its first post, and a
 * sync brings it back only when it has news.
 */
export async function prepareDeletePosts(
  database: Database,
  posts: PostModel[],
  { unsentToo = false }: { unsentToo?: boolean } = {},
): Promise<Model[]> {
  const going = posts.filter(({ id, pendingPostId }) => unsentToo || id !== pendingPostId);
  if (!going.length) return [];
  const ids = going.map(({ id }) => id);
  const rowsOf = (table: string, column: string): Promise<Model[]> =>
    database
      .get(table)
      .query(where(column, oneOf(ids)))
      .fetch();
  const dependants = await Promise.all([
    rowsOf(FILE, 'post_id'),
    rowsOf(REACTION, 'post_id'),
    rowsOf(POSTS_IN_THREAD, 'root_id').catch(() => []),
    rowsOf(THREAD_PARTICIPANT, 'thread_id').catch(() => []),
    rowsOf(THREADS_IN_TEAM, 'thread_id').catch(() => []),
    rowsOf(THREAD, 'id').catch(() => []),
  ]);
  return [...going, ...dependants.flat()].map((record) => record.prepareDestroyPermanently());
}

/** Prepares the deletion of one post as `prepareDeletePosts` does, but even if it was never sent. */
export const prepareDeletePost = (post: PostModel): Promise<Model[]> =>
  prepareDeletePosts(post.database, [post], { unsentToo: true });

/** Prepares a post as deleted: emptied, and marked as such. Its row stays. */
export const prepareAsDeleted = (post: PostModel) =>
  post.prepareUpdate((row) => {
    row.deleteAt = Date.now();
    row.message = '';
    row.messageSource = '';
    row.metadata = undefined;
    row.props = undefined;
  });
