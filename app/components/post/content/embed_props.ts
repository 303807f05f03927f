import type { ApiPostMetadata } from '@/types/post';

/** What the preview of a post's first link is given. */
export interface EmbedProps {
  link: string;
  metadata: ApiPostMetadata | null | undefined;
  postId: string;
  isReplyPost: boolean;
  /** 0 or absent when it isn't measured. */
  layoutWidth?: number;
  location: string;
}
