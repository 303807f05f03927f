import type { ApiFileInfo } from '@/types/file';

export interface ApiChannelBookmark {
  id: string;
  create_at: number;
  update_at: number;
  delete_at: number;
  channel_id: string;
  owner_id: string;
  file_id?: string;
  file?: ApiFileInfo;
  display_name: string;
  sort_order: number;
  link_url?: string;
  image_url?: string;
  emoji?: string;
  type: 'file' | 'link';
  original_id?: string;
  parent_id?: string;
}

/** Of one bookmark. What is absent stays as it is. */
export type BookmarkChanges = Partial<ApiChannelBookmark> & Pick<ApiChannelBookmark, 'channel_id' | 'id'>;

/** The server's answer to a changed bookmark. With `deleted`, the server has replaced that record by `updated`. */
export interface ApiChannelBookmarkUpdate {
  updated: ApiChannelBookmark;
  deleted?: ApiChannelBookmark;
}
