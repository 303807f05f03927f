import { Post } from '@/constants';
import type { ApiPost, ApiPostList } from '@/types/post';

const { IGNORE_POST_TYPES, POST_TIME_TO_FAIL, POST_TYPES } = Post;

// These take a post as it is stored and as the server sends it.

export const isSystemMessage = ({ type }: Pick<ApiPost, 'type'>): boolean =>
  Boolean(type?.startsWith(POST_TYPES.SYSTEM_MESSAGE_PREFIX));

export const isFromWebhook = ({ props }: Pick<ApiPost, 'props'>): boolean => props?.from_webhook === 'true';

/** People coming and going, for example, make no channel unread. */
export const shouldIgnorePost = ({ type }: Pick<ApiPost, 'type'>): boolean => IGNORE_POST_TYPES.includes(type);

interface StoredPost extends Pick<ApiPost, 'id' | 'props'> {
  pendingPostId: string;
  updateAt: number;
}

/** Couldn't be sent, or has been on its way for too long. */
export const isPostFailed = ({ id, pendingPostId, props, updateAt }: StoredPost): boolean =>
  Boolean(props?.failed) || (pendingPostId === id && Date.now() - updateAt > POST_TIME_TO_FAIL);

export const processPostsFetched = ({ order, posts, prev_post_id }: Partial<ApiPostList>) => ({
  posts: Object.values(posts ?? {}),
  order: order ?? [],
  previousPostId: prev_post_id ?? '',
});

/** The posts that the order names, in that order, by id. */
export const filterPostsInOrderedArray = (
  posts: Record<string, ApiPost> = {},
  order: readonly string[] = [],
): Map<string, ApiPost> =>
  new Map(
    order.flatMap((id) => {
      const post = posts[id];
      return post ? [[id, post]] : [];
    }),
  );

/** The newest change of any of the posts; 0 without posts. */
export const getLastFetchedAtFromPosts = (posts: readonly ApiPost[] = []): number =>
  posts.reduce((latest, { create_at, update_at, delete_at }) => Math.max(latest, create_at, update_at, delete_at), 0);
