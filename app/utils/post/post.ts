import { Post } from '@/constants';
import { toMilliseconds } from '@/constants/duration';
import { PostPriorityType } from '@/constants/post';
import type { PostModel } from '@/database/models/post';
import type { UserModel } from '@/database/models/user';
import type { ApiPost, ApiPostList, ApiPostPriority } from '@/types/post';
import { displayUsername } from '@/utils/user/user';
import { ensureString } from '@/utils/values';

const { IGNORE_POST_TYPES, POST_COLLAPSE_TIMEOUT, POST_TYPES } = Post;
const EPHEMERAL_TYPES: readonly string[] = [POST_TYPES.EPHEMERAL, POST_TYPES.EPHEMERAL_ADD_TO_CHANNEL];

// The following functions take a stored post as well as one from the server.

export const isSystemMessage = ({ type }: Pick<ApiPost, 'type'>): boolean =>
  Boolean(type?.startsWith(POST_TYPES.SYSTEM_MESSAGE_PREFIX));

export const fromAutoResponder = ({ type }: Pick<ApiPost, 'type'>): boolean =>
  type === POST_TYPES.SYSTEM_AUTO_RESPONDER;

export const isFromWebhook = ({ props }: Pick<ApiPost, 'props'>): boolean => props?.from_webhook === 'true';

/** Whether the post leaves its channel read, as those about people joining and leaving do. */
export const shouldIgnorePost = ({ type }: Pick<ApiPost, 'type'>): boolean => IGNORE_POST_TYPES.includes(type);

// The following functions take a stored post.

export const isEdited = ({ editAt }: Pick<PostModel, 'editAt'>): boolean => editAt > 0;

/** Whether only this device has the post: a system message to this user alone, or the remains of a deleted post. */
export const isPostEphemeral = ({ type, deleteAt }: Pick<PostModel, 'type' | 'deleteAt'>): boolean =>
  EPHEMERAL_TYPES.includes(type) || deleteAt > 0;

/** Whether the server knows the post by this id, so that older and newer posts can be requested from it. */
export const isOnServer = (post: Pick<PostModel, 'id' | 'pendingPostId' | 'type' | 'deleteAt'>): boolean =>
  post.id !== post.pendingPostId && !isPostEphemeral(post);

/** Whether the post is marked as failed. `markAsFailed` does that, also while an answer may still come. */
export const isPostFailed = ({ props }: Pick<ApiPost, 'props'>): boolean => Boolean(props?.failed);

export const isPostPendingOrFailed = (post: Pick<PostModel, 'id' | 'pendingPostId' | 'props'>): boolean =>
  post.pendingPostId === post.id || isPostFailed(post);

/** Which parts of a message's priority the server offers to the user. */
export type PriorityOffer = Readonly<Record<keyof ApiPostPriority, boolean>>;

/** Leaves out of a chosen priority what the server doesn't offer. It may have switched it off since. */
export const offeredPriority = (chosen: ApiPostPriority | undefined, offer: PriorityOffer): ApiPostPriority => ({
  priority: (offer.priority && chosen?.priority) || PostPriorityType.STANDARD,
  requested_ack: offer.requested_ack && Boolean(chosen?.requested_ack),
  persistent_notifications: offer.persistent_notifications && Boolean(chosen?.persistent_notifications),
});

/** Whether the post has a priority, asks for acknowledgements or repeats its notifications. */
export const hasPriority = (chosen: ApiPostPriority | undefined): boolean =>
  Boolean(chosen?.priority || chosen?.requested_ack || chosen?.persistent_notifications);

/** Whether the time is more than five minutes before `now`. Both are by the same clock. */
export const moreThan5minAgo = (time: number, now: number): boolean => now - time > toMilliseconds({ minutes: 5 });

type Written = Pick<PostModel, 'userId' | 'createAt' | 'type' | 'props'>;

/** Whether the same person wrote both posts by hand within `POST_COLLAPSE_TIMEOUT`. */
export function areConsecutivePosts(post: Written | undefined, previousPost: Written | undefined): boolean {
  if (!post || !previousPost || post.userId !== previousPost.userId) return false;
  return post.createAt - previousPost.createAt <= POST_COLLAPSE_TIMEOUT && isByHand(post) && isByHand(previousPost);
}

const isByHand = (post: Written) => !post.props?.from_webhook && !isSystemMessage(post);

interface PostUserDisplayNameOptions {
  author?: UserModel;
  teammateNameDisplay?: string;
  enablePostUsernameOverride?: boolean;
}

/** The name above a post: the one that its webhook asks for, if the server allows that, else the author's. */
export function postUserDisplayName(
  post: Pick<PostModel, 'props'>,
  { author, teammateNameDisplay, enablePostUsernameOverride = false }: PostUserDisplayNameOptions = {},
): string {
  const override = enablePostUsernameOverride && isFromWebhook(post) && ensureString(post.props?.override_username);
  return override || displayUsername(author, { locale: author?.locale, teammateNameDisplay });
}

// The following functions take what the server sends.

export const processPostsFetched = ({ order, posts, prev_post_id }: Partial<ApiPostList>) => ({
  posts: Object.values(posts ?? {}),
  order: order ?? [],
  previousPostId: prev_post_id ?? '',
});

/** The posts whose ids are in `order`, in that order. Servers may send null for an empty list. */
export const filterPostsInOrderedArray = (
  posts: Record<string, ApiPost> | null | undefined,
  order: readonly string[] | null | undefined,
): Map<string, ApiPost> =>
  new Map(
    order?.flatMap((id) => {
      const post = posts?.[id];
      return post ? [[id, post]] : [];
    }),
  );

/** When any of the posts was last created, edited or deleted; 0 without posts. */
export const getLastFetchedAtFromPosts = (posts: readonly ApiPost[] = []): number =>
  posts.reduce((latest, { create_at, update_at, delete_at }) => Math.max(latest, create_at, update_at, delete_at), 0);

/** Whether the server's `post` replaces the stored pending one. Any sender can write any `pending_post_id`. */
export const replacesPendingPost = (post: ApiPost, stored?: PostModel): boolean =>
  stored !== undefined &&
  stored.id === post.pending_post_id &&
  stored.id !== post.id &&
  stored.id === stored.pendingPostId &&
  stored.userId === post.user_id;
