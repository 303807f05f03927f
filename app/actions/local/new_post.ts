import { ActionType, Post } from '@/constants';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import type { PostsActionType } from '@/database/operator/posts_in_channel';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import type { ApiPost } from '@/types/post';
import { prepareChannelTimes } from './channel';
import { prepareThreadsFromNewPosts } from './thread';

const { RECEIVED_IN_THREAD, RECEIVED_NEW } = ActionType.POSTS;

interface Options {
  isCRTEnabled: boolean;
}

/** Whether a post shows only in its thread: while threads are collapsed, a channel's list has no replies. */
export const isKeptInThread = ({ root_id }: Pick<ApiPost, 'root_id'>, { isCRTEnabled }: Options): boolean =>
  isCRTEnabled && Boolean(root_id);

export const newPostType = (post: Pick<ApiPost, 'root_id'>, { isCRTEnabled }: Options): PostsActionType =>
  isKeptInThread(post, { isCRTEnabled }) ? RECEIVED_IN_THREAD : RECEIVED_NEW;

/**
 * Prepares new posts, the oldest first, and their threads. A post that only this user sees (`EPHEMERAL`) has no thread.
 * Call it and write the records within `inPostTurn`. None of the posts may be a reply to another one of them, since
 * that one's thread isn't stored yet.
 */
export async function prepareNewPosts(
  operator: ServerDataOperator,
  { posts, isCRTEnabled }: Options & { posts: ApiPost[] },
): Promise<Model[]> {
  const prepare = async (actionType: PostsActionType): Promise<Model[]> => {
    const ofType = posts.filter((post) => newPostType(post, { isCRTEnabled }) === actionType);
    if (!ofType.length) return [];
    const order = ofType.map(({ id }) => id).toReversed();
    return operator.handlePosts({ actionType, order, posts: ofType, prepareRecordsOnly: true });
  };
  const prepareThreads = async (): Promise<Model[]> => {
    const lasting = posts.filter(({ type }) => type !== Post.POST_TYPES.EPHEMERAL);
    if (!isCRTEnabled || !lasting.length) return [];
    return prepareThreadsFromNewPosts(operator, lasting);
  };
  return (await Promise.all([prepare(RECEIVED_NEW), prepare(RECEIVED_IN_THREAD), prepareThreads()])).flat();
}

/**
 * Puts new posts that are already stored into their channels' lists, and updates the reply counts of their threads.
 * Such posts were loaded with their thread or through a link, which doesn't add them to the list, and the count that
 * came with them may be older. Call this and write the records within `inPostTurn`.
 */
export async function prepareListing(
  operator: ServerDataOperator,
  { posts, isCRTEnabled }: Options & { posts: ApiPost[] },
): Promise<Model[]> {
  const replies = posts.filter((post) => isKeptInThread(post, { isCRTEnabled }));
  const listed = posts.filter((post) => !isKeptInThread(post, { isCRTEnabled }));
  return [
    ...(replies.length ? await prepareThreadsFromNewPosts(operator, replies) : []),
    ...(listed.length
      ? await operator.handlePostsInChannel(listed, { actionType: RECEIVED_NEW, prepareRecordsOnly: true })
      : []),
  ];
}

/**
 * Prepares the channel's `lastPostAt` for a new post. Gives no record for a post that only this user sees, or that only
 * its thread shows.
 */
export async function prepareLastPostAt(
  database: Database,
  post: ApiPost,
  { isCRTEnabled }: Options,
): Promise<Model[]> {
  if (post.type === Post.POST_TYPES.EPHEMERAL || isKeptInThread(post, { isCRTEnabled })) return [];
  return prepareChannelTimes(database, post.channel_id, { lastPostAt: post.create_at });
}
