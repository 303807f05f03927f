import type { ThreadOptions } from '@/client/rest/post';
import { General, Post } from '@/constants';
import { notIn, take, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { getPostListEdges } from '@/database/operator/posts_in_channel';
import { getPostById, queryPostReplies, queryPostsInThread } from '@/database/queries/post';
import type { ApiPost, ApiPostList } from '@/types/post';
import { processPostsFetched } from '@/utils/post/post';

const { EPHEMERAL, EPHEMERAL_ADD_TO_CHANNEL } = Post.POST_TYPES;

interface FollowThreadOptions {
  options: Omit<ThreadOptions, 'direction'>;
  ask: (options: ThreadOptions) => Promise<ApiPostList>;
  store: (posts: ApiPost[]) => Promise<void>;
  /** Whether to fetch only one page, as with `fromPost`, and not all down to where the thread's list begins. */
  isSinglePage?: boolean;
}

/**
 * Fetches and stores a thread's replies, the newest page first. What is stored of a thread's list may have gaps, and may
 * have been edited or deleted since: nothing else tells of it. `goneIds` are the ids of stored replies that the server
 * doesn't have, be they deleted or unsent. `hasMore` tells whether it has older ones than those fetched.
 */
export async function followThread(
  database: Database,
  postId: string,
  { options, ask, store, isSinglePage }: FollowThreadOptions,
): Promise<{ posts: ApiPost[]; goneIds: string[]; hasMore: boolean }> {
  const { fetchAll, perPage = General.POST_CHUNK_SIZE, fromCreateAt = Number.POSITIVE_INFINITY } = options;
  const isWhole = !isSinglePage && !options.fromPost;
  const stored = await readStored(database, postId);
  const found = new Map<string, ApiPost>();
  const unstored = new Map<string, ApiPost>();
  let earliest = Number.POSITIVE_INFINITY;
  let hasMore = false;
  let next: ThreadOptions | undefined = options;
  while (next) {
    const answer = await ask(next);
    const { posts } = processPostsFetched(answer);
    const replies = posts.filter(({ root_id }) => root_id);
    hasMore = replies.length >= perPage || (replies.length > 0 && answer.has_next === true); // some may be left out
    const first = !fetchAll && hasMore ? getPostListEdges(replies).firstPost : undefined;
    const goesOn = first && isWhole && !found.has(first.id) && (await isWithinList(database, first));
    for (const post of posts) for (const kept of [found, unstored]) kept.set(post.id, post);
    if (posts.length) earliest = first?.create_at ?? 0; // each page has at least the thread's first post
    next = goesOn ? { ...options, fromPost: first.id, fromCreateAt: first.create_at } : undefined;
    // Pages that don't reach stored replies wait for the next one: if that failed, there would be a gap below them.
    if (goesOn && !(await getPostById(database, first.id))) continue;
    await store([...unstored.values()]);
    unstored.clear();
  }
  const gone = stored.filter(({ id, createAt }) => createAt > earliest && createAt < fromCreateAt && !found.has(id));
  return { posts: [...found.values()], goneIds: gone.map(({ id }) => id), hasMore };
}

/** The stored replies, without ephemeral ones. */
async function readStored(database: Database, postId: string): Promise<{ id: string; createAt: number }[]> {
  const rootId = (await getPostById(database, postId))?.rootId || postId;
  const rows = await queryPostReplies(database, rootId)
    .extend(where('type', notIn([EPHEMERAL, EPHEMERAL_ADD_TO_CHANNEL])))
    .fetchValues('id', 'create_at');
  return rows.map(({ id, create_at }) => ({ id: String(id), createAt: Number(create_at) }));
}

/** Whether the thread's list begins above this reply. */
async function isWithinList(database: Database, { root_id, create_at }: ApiPost): Promise<boolean> {
  const stretches = queryPostsInThread(database, root_id, { sorted: true, includeDeleted: true });
  const [newest] = await stretches.extend(take(1)).fetch();
  return newest !== undefined && newest.earliest < create_at;
}
