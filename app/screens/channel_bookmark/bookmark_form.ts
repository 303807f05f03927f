// What the editor holds, and how a link or a file changes that.
import type { BookmarkEditorProps } from '@/components/bookmark/open_editor';
import type { ApiChannelBookmark } from '@/types/bookmark';
import type { ApiFileInfo } from '@/types/file';

interface BookmarkForm {
  /** What Save sends. A new bookmark has none before its link or file is there. */
  record?: ApiChannelBookmark;
  /** The file whose icon stands beside the title. */
  file?: ApiFileInfo;
  /** The address or file on screen isn't that of the record: it is being checked or uploaded, or it was refused. */
  isBehind?: boolean;
}

export interface FoundLink {
  url: string;
  title: string;
  /** "" for a page without an icon. */
  imageUrl: string;
}

const EDITABLE = ['display_name', 'emoji', 'file_id', 'image_url', 'link_url'] as const;

export const formAsOpened = ({ bookmark, file }: BookmarkEditorProps): BookmarkForm => ({ record: bookmark, file });

export const formWithLink = (opened: BookmarkEditorProps, { url, title, imageUrl }: FoundLink): BookmarkForm => ({
  record: { ...recordOf(opened), link_url: url, image_url: imageUrl, display_name: title },
});

/** Also for a file that isn't uploaded, and so can't be saved. A chosen emoji stays. */
export const formWithFile = (opened: BookmarkEditorProps, last: BookmarkForm, file: ApiFileInfo): BookmarkForm => ({
  record: { ...(last.record ?? recordOf(opened)), file_id: file.id ?? '', display_name: file.name },
  file,
});

/** `before` is the bookmark that is edited. */
export function canSave({ record, isBehind }: BookmarkForm, before?: ApiChannelBookmark): boolean {
  if (!record || isBehind || !record.display_name.trim()) return false;
  if (!(record.type === 'link' ? record.link_url : record.file_id)) return false;
  return !before || EDITABLE.some((field) => (record[field] ?? '') !== (before[field] ?? ''));
}

const recordOf = ({ bookmark, channelId, ownerId, type }: BookmarkEditorProps): ApiChannelBookmark =>
  bookmark ?? {
    ...{ id: '', create_at: 0, update_at: 0, delete_at: 0, sort_order: 0, display_name: '' },
    ...{ channel_id: channelId, owner_id: ownerId, type },
  };
