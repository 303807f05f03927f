import { ActionType, Post } from '@/constants';
import type { Model } from '@/database/objects/model';
import type { PostsActionType } from '@/database/operator/posts_in_channel';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getIsCRTEnabled } from '@/database/queries/crt';
import type { ApiPost } from '@/types/post';
import { updateLastPostAt } from './channel';
import { createThreadFromNewPost } from './thread';

const { RECEIVED_IN_THREAD, RECEIVED_NEW } = ActionType.POSTS;

/** While threads are collapsed, replies are no part of their channel's list. */
export const isKeptInThread = (
  { root_id }: Pick<ApiPost, 'root_id'>,
  { isCRTEnabled }: { isCRTEnabled: boolean },
): boolean => isCRTEnabled && Boolean(root_id);

export const newPostType = (
  post: Pick<ApiPost, 'root_id'>,
  { isCRTEnabled }: { isCRTEnabled: boolean },
): PostsActionType => (isKeptInThread(post, { isCRTEnabled }) ? RECEIVED_IN_THREAD : RECEIVED_NEW);

/**
 * The post, the thread that it begins or adds to, and the time of its channel's latest post; a message for one person
 * alone changes neither. All within `inPostTurn`.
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
 * For a new post that is stored already. It may have come by itself, with its thread or through a link, which gave it no
 * place in its channel's list. Within `inPostTurn`.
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
