// Bookmarks of the channel "c1", in the form in which a server sends them.

import type { ApiChannelBookmark } from '@/types/bookmark';

export const linkBookmark = (name: string, values: Partial<ApiChannelBookmark> = {}): ApiChannelBookmark => ({
  ...{ id: `b-${name}`, create_at: 1, update_at: 1, delete_at: 0, sort_order: 0, channel_id: 'c1', owner_id: 'ann' },
  ...{ type: 'link', display_name: name, link_url: `https://example.com/${name}` },
  ...values,
});

/** The file's id is its name. */
export function fileBookmark(name: `${string}.${'png' | 'pdf'}`, values: Partial<ApiChannelBookmark> = {}) {
  const extension = name.slice(-3);
  const mime_type = extension === 'pdf' ? 'application/pdf' : 'image/png';
  const file = { id: name, name, extension, mime_type, size: 2048 };
  return linkBookmark(name, { type: 'file', link_url: '', file_id: name, file, ...values });
}
