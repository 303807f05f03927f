import type { ApiFileInfo } from '@/types/file';
import type { ApiPostMetadata } from '@/types/post';

/** An unsent message; the device's alone. */
export interface Draft {
  id?: string;
  channel_id?: string;
  root_id?: string;
  message?: string;
  files?: ApiFileInfo[];
  metadata?: ApiPostMetadata | null;
  update_at?: number;
}
