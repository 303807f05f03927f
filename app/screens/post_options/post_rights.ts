import { Permissions, Screens } from '@/constants';
import { MAX_ALLOWED_REACTIONS } from '@/constants/emoji';
import type { PostModel } from '@/database/models/post';
import { serverNow } from '@/state/server_clock';
import { isFromWebhook, isSystemMessage } from '@/utils/post/post';
import { isMinimumServerVersion } from '@/utils/server/version';

export const NO_EDIT_LIMIT = -1;

export interface PostFacts {
  post: Pick<PostModel, 'createAt' | 'props' | 'type'>;
  isOwn: boolean;
  isArchived: boolean;
  /** Whether this is a default channel in which only administrators may write, and the user isn't one. */
  isReadOnly: boolean;
  /** What the user's roles permit for this post. */
  may: { post: boolean; react: boolean; edit: boolean; delete: boolean };
  /** The number of different emoji with which people have reacted. */
  emojiCount: number;
  /** Seconds during which a post can be edited. */
  editLimit: number;
  /** The setting that limits editing on servers before version 6. */
  allowEditPost?: string;
  serverVersion?: string;
}

export interface Opening {
  serverUrl: string;
  /** The screen whose list shows the post. */
  sourceScreen: string;
  showAddReaction?: boolean;
}

export type PostRights = ReturnType<typeof getPostRights>;

/** What the user can do with the post now. */
export function getPostRights(facts: PostFacts, { serverUrl, sourceScreen, showAddReaction = false }: Opening) {
  const { post, isOwn, isArchived, isReadOnly, may, emojiCount } = facts;
  const isSystem = isSystemMessage(post);
  const isOpen = !isArchived && !isReadOnly;
  const canChange = isOpen && !isSystem;
  return {
    canAddReaction: canChange && may.react && showAddReaction && emojiCount < MAX_ALLOWED_REACTIONS,
    canReply: canChange && may.post && sourceScreen !== Screens.THREAD,
    canMarkAsUnread: !isArchived && !isSystem && (!isOwn || isFromWebhook(post)),
    canPin: canChange,
    canEdit: canChange && may.post && may.edit && isInEditTime(serverUrl, facts),
    canDelete: isOpen && may.post && may.delete,
  };
}

function isInEditTime(serverUrl: string, { post, editLimit, allowEditPost, serverVersion }: PostFacts) {
  const isLimitedByOldSetting =
    allowEditPost === Permissions.ALLOW_EDIT_POST_TIME_LIMIT && !isMinimumServerVersion(serverVersion, 6);
  if (editLimit === NO_EDIT_LIMIT && !isLimitedByOldSetting) return true;
  return post.createAt + editLimit * 1000 > serverNow(serverUrl);
}
