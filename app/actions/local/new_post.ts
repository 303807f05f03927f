import { ActionType, Post } from '@/constants';
import type { Model } from '@/database/objects/model';
import type { PostsActionType } from '@/database/operator/posts_in_channel';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getIsCRTEnabled } from '@/database/queries/crt';
import type { ApiPost } from '@/types/post';
import { updateLastPostAt } from './channel';
import { createThreadFromNewPost } from './thread';

const { RECEIVED_IN_THREAD, RECEIVED_NEW } = ActionType.POSTS;

/** Whether a post shows only in its thread: while threads are collapsed, a channel's list has no replies. */
export const isKeptInThread = (
  { root_id }: Pick<ApiPost, 'root_id'>,
  { isCRTEnabled }: { isCRTEnabled: boolean },
): boolean => isCRTEnabled && Boolean(root_id);

export const newPostType = (
  post: Pick<ApiPost, 'root_id'>,
  { isCRTEnabled }: { isCRTEnabled: boolean },
): PostsActionType => (isKeptInThread(post, { isCRTEnabled }) ? RECEIVED_IN_THREAD : RECEIVED_NEW);

/**
 * Prepares a new post, its thread, and the time of its channel's latest post. A post that only this user sees
 * (`EPHEMERAL`) changes neither thread nor channel. Call it and write the records within `inPostTurn`.
 */
export async function prepareNewPost(serverUrl: string, operator: ServerDataOperator, post: ApiPost): Promise<Model[]> {
  const isCRTEnabled = await getIsCRTEnabled(operator.database);

  const models: Model[] = await operator.handlePosts({
    actionType: newPostType(post, { isCRTEnabled }),
    order: [post.id],
    posts: [post],
    prepareRecordsOnly: true,
  });
  if (post.type === Post.POST_TYPES.EPHEMERAL) return models;
  if (isCRTEnabled)
    models.push(...((await createThreadFromNewPost(serverUrl, post, { prepareRecordsOnly: true })).models ?? []));
  if (!isKeptInThread(post, { isCRTEnabled })) {
    const { member } = await updateLastPostAt(serverUrl, post.channel_id, {
      lastPostAt: post.create_at,
      prepareRecordsOnly: true,
    });
    if (member) models.push(member);
  }
  return models;
}

/**
 * Puts a new post that is already stored into its channel's list. It may have been loaded with its thread or through a
 * link, which doesn't add it there. Call it and write the records within `inPostTurn`.
 */
export async function prepareListing(serverUrl: string, operator: ServerDataOperator, post: ApiPost): Promise<Model[]> {
  if (isKeptInThread(post, { isCRTEnabled: await getIsCRTEnabled(operator.database) })) return [];
  const chunks = await operator.handlePostsInChannel([post], { actionType: RECEIVED_NEW, prepareRecordsOnly: true });
  const { member } = await updateLastPostAt(serverUrl, post.channel_id, {
    lastPostAt: post.create_at,
    prepareRecordsOnly: true,
  });
  return member ? [...chunks, member] : chunks;
}
