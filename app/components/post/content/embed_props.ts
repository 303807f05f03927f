import type { ApiPostMetadata } from '@/types/post';

/** The props for the preview of a post's first link. */
export interface EmbedProps {
  link: string;
  metadata: ApiPostMetadata | null | undefined;
  postId: string;
  isReplyPost: boolean;
  /** 0 or undefined before it was measured. */
  layoutWidth?: number;
  location: string;
}
