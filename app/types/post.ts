import type { ApiCustomEmoji } from '@/types/emoji';
import type { ApiFileInfo } from '@/types/file';
import type { ApiReaction } from '@/types/reaction';
import type { ApiUser } from '@/types/user';

export interface ApiPost {
  id: string;
  create_at: number;
  update_at: number;
  edit_at: number;
  delete_at: number;
  is_pinned?: boolean;
  user_id: string;
  channel_id: string;
  /** The id of the thread's first post; "" for a post that isn't a reply. */
  root_id: string;
  original_id: string;
  message: string;
  message_source?: string;
  /** "" for a message that a person wrote. */
  type: string;
  /** Null or absent once the post is deleted. */
  props?: Record<string, unknown> | null;
  hashtags?: string;
  /** The id that the sending client gave the post before the server gave it `id`. */
  pending_post_id: string;
  file_ids?: string[];
  metadata?: ApiPostMetadata | null;

  // These describe the thread that begins with this post.
  reply_count?: number;
  last_reply_at?: number;
  participants?: ApiThreadParticipant[] | null;
  is_following?: boolean;

  /** Set by the app. */
  prev_post_id?: string;
}

/** The server sends either the whole user or only the id. */
export type ApiThreadParticipant = Pick<ApiUser, 'id'> & Partial<ApiUser>;

export interface ApiPostMetadata {
  acknowledgements?: ApiPostAcknowledgement[];
  embeds?: ApiPostEmbed[];
  emojis?: ApiCustomEmoji[];
  files?: ApiFileInfo[];
  /** The size and format of each image, by its address. */
  images?: Record<string, PostImageMetadata>;
  priority?: ApiPostPriority;
  reactions?: ApiReaction[];
}

export interface ApiPostAcknowledgement {
  user_id: string;
  post_id: string;
  acknowledged_at: number;
}

export interface ApiPostEmbed {
  type: 'app_bindings' | 'image' | 'message_attachment' | 'opengraph' | 'permalink' | 'youtube' | 'link';
  url?: string;
  /** For an embed of the type "opengraph", an `ApiOpenGraph`. */
  data?: unknown;
}

export interface ApiOpenGraph {
  type?: string;
  url?: string;
  title?: string;
  description?: string;
  site_name?: string;
  images?: { url?: string; secure_url?: string; type?: string; width?: number; height?: number }[];
}

export interface PostImageMetadata {
  width: number;
  height: number;
  format?: string;
  /** More than 1 for an animated image. */
  frame_count?: number;
  url?: string;
}

export interface ApiPostPriority {
  priority: '' | 'important' | 'urgent';
  requested_ack?: boolean;
  persistent_notifications?: boolean;
}

export interface ApiPostList {
  /** Newest first. */
  order: string[];
  posts: Record<string, ApiPost>;
  next_post_id?: string;
  prev_post_id?: string;
  has_next?: boolean;
  /** In the answer to a search: the words that were found in each post, by the post's id. */
  matches?: Record<string, string[]>;
}
