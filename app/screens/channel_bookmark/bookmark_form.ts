// The content of the bookmark editor, and how a link or a file changes it.
import type { BookmarkEditorProps } from '@/components/bookmark/open_editor';
import type { ApiChannelBookmark, BookmarkChanges } from '@/types/bookmark';
import type { ApiFileInfo } from '@/types/file';
import { readFileInfo } from '@/utils/file/file_record';
import { ensureString, isRecord, readTexts } from '@/utils/values';

interface BookmarkForm {
  /** What will be saved. Undefined for a new bookmark until its link or file is there. */
  record?: ApiChannelBookmark;
  /** The file whose icon stands beside the title. */
  file?: ApiFileInfo;
  /** Whether the address or file on screen isn't in `record`: it is being checked or uploaded, or was refused. */
  isBehind?: boolean;
  /** The address on screen, while it isn't in `record`. */
  typed?: string;
}

export interface FoundLink {
  url: string;
  title: string;
  /** The address of the page's icon; "" for a page without one. */
  imageUrl: string;
}

const EDITABLE = ['display_name', 'emoji', 'file_id', 'image_url', 'link_url'] as const;

export const formAsOpened = ({ bookmark, file }: BookmarkEditorProps): BookmarkForm => ({ record: bookmark, file });

/** The form as a banner, a link or a reload left it, kept as JSON. Undefined if nothing was kept. */
export function formLeftBehind(opened: BookmarkEditorProps, kept: unknown): BookmarkForm | undefined {
  if (!isRecord(kept)) return undefined;
  const record = isRecord(kept.record) ? { ...recordOf(opened), ...readTexts(kept.record) } : undefined;
  const typed = ensureString(kept.typed) || undefined;
  return { record, file: readFileInfo(kept.file) ?? opened.file, typed, isBehind: Boolean(typed) };
}

/** What would be lost with the form. Of a bookmark that exists, this is only what was edited. */
export function unsavedPart(form: BookmarkForm, before?: ApiChannelBookmark) {
  if (!form.typed && !canSave(form, before)) return undefined;
  if (!before || !form.record) return form;
  const record = changesTo(before, form.record);
  return { ...form, record, file: record.file_id ? form.file : undefined };
}

export const formWithTyped = (opened: BookmarkEditorProps, typed: string): BookmarkForm => ({
  ...formAsOpened(opened),
  isBehind: true,
  typed,
});

export const formWithLink = (opened: BookmarkEditorProps, { url, title, imageUrl }: FoundLink): BookmarkForm => ({
  record: { ...recordOf(opened), link_url: url, image_url: imageUrl, display_name: title },
});

/** Also takes a file that isn't uploaded, which `canSave` then refuses. An emoji that was chosen stays. */
export const formWithFile = (opened: BookmarkEditorProps, last: BookmarkForm, file: ApiFileInfo): BookmarkForm => ({
  record: { ...(last.record ?? recordOf(opened)), file_id: file.id ?? '', display_name: file.name },
  file,
});

/** `before` is the bookmark being edited, if it isn't a new one. */
export function canSave({ record, isBehind }: BookmarkForm, before?: ApiChannelBookmark): boolean {
  if (!record || isBehind || !record.display_name.trim()) return false;
  if (!(record.type === 'link' ? record.link_url : record.file_id)) return false;
  return !before || changedFields(record, before).length > 0;
}

/** Leaves out what wasn't edited: somebody else may have changed that meanwhile. */
export const changesTo = (before: ApiChannelBookmark, record: ApiChannelBookmark): BookmarkChanges => ({
  id: record.id,
  channel_id: record.channel_id,
  ...Object.fromEntries(changedFields(record, before).map((field) => [field, record[field] ?? ''])),
});

const changedFields = (record: ApiChannelBookmark, before: ApiChannelBookmark) =>
  EDITABLE.filter((field) => (record[field] ?? '') !== (before[field] ?? ''));

const recordOf = ({ bookmark, channelId, ownerId, type }: BookmarkEditorProps): ApiChannelBookmark =>
  bookmark ?? {
    ...{ id: '', create_at: 0, update_at: 0, delete_at: 0, sort_order: 0, display_name: '' },
    ...{ channel_id: channelId, owner_id: ownerId, type },
  };
