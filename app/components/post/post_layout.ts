/** Decides how a post is drawn, depending on the posts before and after it. */
import { Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import type { UserModel } from '@/database/models/user';
import { areConsecutivePosts } from '@/utils/post/post';
import { ensureString } from '@/utils/values';
import type { PostPlace, PostRow } from './post_row';

export function postPlaceOf(
  post: PostModel,
  { author, previous, next }: { author?: UserModel; previous?: PostModel; next?: PostModel } = {},
): PostPlace {
  const { rootId } = post;
  return {
    isConsecutivePost: !author?.isBot && areConsecutivePosts(post, previous),
    followsReply: Boolean(previous?.rootId),
    isFirstReply: rootId !== '' && rootId !== (previous?.rootId || previous?.id),
    isLastReply: rootId === '' || rootId !== next?.rootId,
    isLastPost: !next,
  };
}

/** Whether to draw the post without picture and header. The first post of a thread always has them. */
export function continuesPrevious({ post, isConsecutivePost, isFirstReply, followsReply, hasReplies }: PostRow) {
  if (!isConsecutivePost) return false;
  return post.rootId ? !isFirstReply && hasReplies : !followsReply && !hasReplies;
}

/** Returns the priority to show a label for, or "". */
export function shownPriority({ post, settings }: PostRow, location: string): string {
  if (!settings.isPostPriorityEnabled || (location === Screens.THREAD && post.rootId)) return '';
  return ensureString(post.metadata?.priority?.priority);
}
