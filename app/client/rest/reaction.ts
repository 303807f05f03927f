/*
 * Adds, removes and lists the reactions to a post, each with one request through `Requester`.
 */
import type { ApiReaction } from '@/types/reaction';
import type { ApiSuccess } from '@/types/system';
import { getPostRoute, getReactionsRoute, getUserRoute } from './paths';
import type { Requester } from './request';
import { segment } from './segment';

export const reactionRoutes = (client: Requester) => ({
  addReaction: (user_id: string, post_id: string, emoji_name: string) =>
    client.doFetch<ApiReaction>(getReactionsRoute(), { method: 'post', body: { user_id, post_id, emoji_name } }),

  // Post and emoji are part of the path here, not of a body, so `segment` must encode them: `a/b`
  // becomes `a%2Fb`.
  removeReaction: (userId: string, postId: string, emojiName: string) =>
    client.doFetch<ApiSuccess>(`${getUserRoute(userId)}/posts/${segment(postId)}/reactions/${segment(emojiName)}`, {
      method: 'delete',
    }),

  getReactionsForPost: (postId: string) =>
    client.doFetchList<ApiReaction>(`${getPostRoute(postId)}/reactions`, { method: 'get' }),
});
