import type { ThreadOptions } from '@/client/rest/post';
import { General, Post } from '@/constants';
import { lt, notIn, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { getPostListEdges } from '@/database/operator/posts_in_channel';
import { getPostById, queryPostReplies } from '@/database/queries/post';
import type { ApiPost, ApiPostList } from '@/types/post';
import { processPostsFetched } from '@/utils/post/post';

const { EPHEMERAL, EPHEMERAL_ADD_TO_CHANNEL } = Post.POST_TYPES;

/**
 * Fetches a thread's replies page by page until they meet the stored ones, since gaps are never filled later. `goneIds`
 * are the ids of stored replies that the server doesn't have, be they deleted or unsent.
 */
export async function followThread(
  database: Database,
  postId: string,
  { options, ask }: { options: ThreadOptions; ask: (options: ThreadOptions) => Promise<ApiPostList> },
): Promise<{ posts: ApiPost[]; goneIds: string[] }> {
  const stored = await readStored(database, postId);
  const found = new Map<string, ApiPost>();
  let earliest = Number.POSITIVE_INFINITY;
  let next: ThreadOptions | undefined = options;
  while (next) {
    const { posts } = processPostsFetched(await ask(next));
    const replies = posts.filter(({ id, root_id }) => root_id && !found.has(id));
    for (const post of posts) found.set(post.id, post);
    earliest = isFull(options, replies) ? Math.min(earliest, getPostListEdges(replies).firstPost.create_at) : 0;
    next = await getNextPage(database, options, replies);
  }
  const isDown = options.direction === 'down';
  const { fromCreateAt = 0 } = options;
  const from = isDown ? fromCreateAt : earliest;
  const to = isDown || !fromCreateAt ? Number.POSITIVE_INFINITY : fromCreateAt;
  const gone = stored.filter(({ id, createAt }) => createAt > from && createAt < to && !found.has(id));
  return { posts: [...found.values()], goneIds: gone.map(({ id }) => id) };
}

/** The stored replies, without ephemeral ones. */
async function readStored(database: Database, postId: string): Promise<{ id: string; createAt: number }[]> {
  const rootId = (await getPostById(database, postId))?.rootId || postId;
  const rows = await queryPostReplies(database, rootId)
    .extend(where('type', notIn([EPHEMERAL, EPHEMERAL_ADD_TO_CHANNEL])))
    .fetchValues('id', 'create_at');
  return rows.map(({ id, create_at }) => ({ id: String(id), createAt: Number(create_at) }));
}

const isFull = ({ fetchAll, perPage = General.POST_CHUNK_SIZE }: ThreadOptions, replies: ApiPost[]): boolean =>
  !fetchAll && replies.length > 0 && replies.length >= perPage;

async function getNextPage(
  database: Database,
  options: ThreadOptions,
  replies: ApiPost[],
): Promise<ThreadOptions | undefined> {
  if (!isFull(options, replies)) return undefined;
  const { firstPost, lastPost } = getPostListEdges(replies);
  const isDown = options.direction === 'down';
  if (!isDown && (options.fromPost || !(await isAboveGap(database, firstPost)))) return undefined;
  const { id, create_at } = isDown ? lastPost : firstPost;
  return { ...options, fromPost: id, fromCreateAt: create_at };
}

/** Whether there may be a gap below this reply: older replies are stored, but this one isn't. */
async function isAboveGap(database: Database, { id, root_id, create_at }: ApiPost): Promise<boolean> {
  if (await getPostById(database, id)) return false;
  return (
    (await queryPostReplies(database, root_id)
      .extend(where('create_at', lt(create_at)))
      .fetchCount()) > 0
  );
}
