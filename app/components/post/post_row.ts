import type { MarkdownScope } from '@/components/markdown/markdown_scope';
import type { PostModel } from '@/database/models/post';
import type { MentionKey, UserModel } from '@/database/models/user';
import type { ApiFileInfo } from '@/types/file';

/**
 * Everything that a post shows, read by its list, so that nothing in a row subscribes to the database. The object stays
 * the same until something in it changes. `memo` may compare rows, but not the records in them, which change in place.
 */
export interface PostRow extends PostPlace {
  post: PostModel;
  author?: UserModel;
  currentUser?: UserModel;
  channelType?: string;
  /** The team of the post's channel, or the current team if the channel has none or isn't in the database. */
  teamId: string;
  /** The post's files without `user_id`. `localPath` is only set if the copy exists. */
  files: readonly ApiFileInfo[];
  /** Sorted from oldest to newest. */
  reactions: readonly PostReaction[];
  canAddReaction: boolean;
  canRemoveReaction: boolean;
  /** Whether the channel is archived, or the user may not write in it. */
  areReactionsDisabled: boolean;
  canDelete: boolean;
  /** Whether the user may delete other people's posts in this channel. */
  canDeleteOthers: boolean;
  /** Whether the post offers to add people to the channel and the user may do so. */
  isPostAddChannelMember: boolean;
  isSaved: boolean;
  /** How many replies of the post's thread are in the database, without deleted ones. */
  commentCount: number;
  /** Whether the thread's first post and some of its replies without a gap are in the database. */
  hasReplies: boolean;
  /** Whether this is another person's post in a thread about which the user wants to be notified. */
  highlightReplyBar: boolean;
  /** The author of the first post, if this is a reply. */
  rootPostAuthor?: UserModel;
  /** The thread that begins with this post, if collapsed threads are enabled. */
  thread?: PostThread;
  settings: PostSettings;
  /** Whether both the server and the user have enabled previews of links. */
  showLinkPreviews: boolean;
  /** The address to which the first embed's link leads, once the server has sent it. */
  expandedLink?: string;
  /** Covers the message, the texts of cards and system messages, and the emoji of reactions. */
  scope: MarkdownScope;
}

export interface PostReaction {
  emojiName: string;
  userId: string;
}

/** How a post relates to the posts before and after it in the list. */
export interface PostPlace {
  /** Whether the previous post has the same author and is only a little older. */
  isConsecutivePost: boolean;
  /** Whether the previous post is a reply in any thread. */
  followsReply: boolean;
  /** Whether this is a reply, and the previous post neither belongs to its thread nor begins it. */
  isFirstReply: boolean;
  /** Whether the next post isn't a reply in the same thread. */
  isLastReply: boolean;
  isLastPost: boolean;
}

export interface PostThread {
  replyCount: number;
  isFollowing: boolean;
  isUnread: boolean;
  /** Begins with the participant who was stored last. */
  participants: readonly UserModel[];
}

/** Settings of the server and the user. All rows share the same object. */
export interface PostSettings {
  appsEnabled: boolean;
  isCRTEnabled: boolean;
  isPostAcknowledgementEnabled: boolean;
  isPostPriorityEnabled: boolean;
  isCustomStatusEnabled: boolean;
  enablePostIconOverride: boolean;
  enablePostUsernameOverride: boolean;
  hideGuestTags: boolean;
  canDownloadFiles: boolean;
  publicLinkEnabled: boolean;
  isMilitaryTime: boolean;
  teammateNameDisplay: string;
  mentionKeys: readonly MentionKey[];
  highlightKeys: readonly MentionKey[];
}

/** A post's id changes when the server confirms it. The pending id keeps the key, and so the row, the same. */
export const keyOfRow = ({ post, currentUser }: Pick<PostRow, 'post' | 'currentUser'>): string =>
  post.pendingPostId && post.userId === currentUser?.id ? post.pendingPostId : post.id;
