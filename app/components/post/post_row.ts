import type { MarkdownScope } from '@/components/markdown/markdown_scope';
import type { FileModel } from '@/database/models/file';
import type { PostModel } from '@/database/models/post';
import type { UserModel } from '@/database/models/user';

/**
 * All that a post shows, read ahead by its list: nothing in a row subscribes to anything. It stays the same object until
 * something in it changes. The store's records in it change in place, so a `memo` may compare rows, never those records.
 */
export interface PostRow {
  post: PostModel;
  author?: UserModel;
  currentUser?: UserModel;
  channelType?: string;
  /** The channel's team; for a direct or group message, or a channel that isn't stored, the current one. */
  teamId: string;
  files: readonly FileModel[];
  /** Oldest first. */
  reactions: readonly PostReaction[];
  canAddReaction: boolean;
  canRemoveReaction: boolean;
  /** The channel is archived, or read-only for this user. */
  areReactionsDisabled: boolean;
  /** The server and the user both want previews of links. */
  showLinkPreviews: boolean;
  /** For the message, the texts of its cards and notes, and the emoji of its reactions. */
  scope: MarkdownScope;
}

export interface PostReaction {
  emojiName: string;
  userId: string;
}
