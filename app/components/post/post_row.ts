import type { MarkdownScope } from '@/components/markdown/markdown_scope';
import type { PostModel } from '@/database/models/post';
import type { MentionKey, UserModel } from '@/database/models/user';
import type { ApiFileInfo } from '@/types/file';

/**
 * All that a post shows, read ahead by its list: nothing in a row subscribes to anything. It stays the same object until
 * something in it changes. The store's records in it change in place, so a `memo` may compare rows, never those records.
 */
export interface PostRow extends PostPlace {
  post: PostModel;
  author?: UserModel;
  currentUser?: UserModel;
  channelType?: string;
  /** The channel's team; for a direct or group message, or a channel that isn't stored, the current one. */
  teamId: string;
  /** Without their owner, who is the post's author. A local path is that of a copy that is really there. */
  files: readonly ApiFileInfo[];
  /** Oldest first. */
  reactions: readonly PostReaction[];
  canAddReaction: boolean;
  canRemoveReaction: boolean;
  /** The channel is archived, or read-only for this user. */
  areReactionsDisabled: boolean;
  canDelete: boolean;
  /** The user may delete anybody's posts in this channel. */
  canDeleteOthers: boolean;
  /** It offers to add people to the channel, and the user may do so. */
  isPostAddChannelMember: boolean;
  isSaved: boolean;
  /** The stored replies in the post's thread that aren't deleted. */
  commentCount: number;
  /** A stretch of the post's thread is stored, and so is its first post. */
  hasReplies: boolean;
  /** Somebody else has replied in a thread whose replies the user wants to be told of. */
  highlightReplyBar: boolean;
  /** Of a reply: who began the thread. */
  rootPostAuthor?: UserModel;
  /** The thread that the post begins, while threads are collapsed. */
  thread?: PostThread;
  settings: PostSettings;
  /** The server and the user both want previews of links. */
  showLinkPreviews: boolean;
  /** Where the link of the first embed leads, once the server has said so. */
  expandedLink?: string;
  /** For the message, the texts of its cards and notes, and the emoji of its reactions. */
  scope: MarkdownScope;
}

export interface PostReaction {
  emojiName: string;
  userId: string;
}

/** How a post stands to its neighbours in the list. */
export interface PostPlace {
  /** The same person wrote the one before, shortly before. */
  isConsecutivePost: boolean;
  /** The one before is a reply, of whatever thread. */
  followsReply: boolean;
  /** A reply that follows neither its thread's first post nor another reply to it. */
  isFirstReply: boolean;
  /** No reply of the same thread follows it. */
  isLastReply: boolean;
  isLastPost: boolean;
}

export interface PostThread {
  replyCount: number;
  isFollowing: boolean;
  isUnread: boolean;
  /** The one who was stored last comes first. */
  participants: readonly UserModel[];
  /** Empty for a direct or group message; missing while the channel isn't stored. */
  teamId?: string;
}

/** What the server and the user have set: the same object for all rows. */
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
