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

/** What a change of a bookmark answers: a changed one may take the place of the old. */
export interface ApiChannelBookmarkUpdate {
  updated: ApiChannelBookmark;
  deleted?: ApiChannelBookmark;
}
