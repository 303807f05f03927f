import type { ApiFileInfo } from '@/types/file';
import type { ApiPostMetadata } from '@/types/post';

/** Where a draft belongs. In a channel outside threads, `rootId` is "". */
export interface DraftPlace {
  serverUrl: string;
  channelId: string;
  rootId: string;
}

/** An unsent message. Only this device has it. */
export interface Draft {
  id?: string;
  channel_id?: string;
  root_id?: string;
  message?: string;
  files?: ApiFileInfo[];
  metadata?: ApiPostMetadata | null;
  update_at?: number;
}
