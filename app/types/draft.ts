import type { ApiFileInfo } from '@/types/file';
import type { ApiPostMetadata } from '@/types/post';

/** Which draft is meant. A channel's own has the root id "". */
export interface DraftPlace {
  serverUrl: string;
  channelId: string;
  rootId: string;
}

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
