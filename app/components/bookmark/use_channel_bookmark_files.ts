/*
 * Collects the files of bookmarks for the gallery. Bookmarks without a file are dropped, so a
 * position in the result isn't the position of the bookmark.
 */
import { useMemo } from 'react';
import { buildFilePreviewUrl, buildFileUrl } from '@/actions/remote/file';
import { isShownByPreview } from '@/components/file/use_image_attachments';
import { useServerUrl } from '@/hooks/server_context';
import type { ApiChannelBookmark } from '@/types/bookmark';
import type { ApiFileInfo } from '@/types/file';

/** The bookmarks' files that are in the database, each with the `uri` that loads it. */
export function useChannelBookmarkFiles(bookmarks: readonly ApiChannelBookmark[]): ApiFileInfo[] {
  const serverUrl = useServerUrl();
  // Keeps the same array until the bookmarks or the server change. Each file is copied, so the
  // bookmarks' own objects don't get a `uri`.
  return useMemo(
    () => bookmarks.flatMap(({ file }) => (file ? { ...file, uri: uriOf(serverUrl, file) } : [])),
    [bookmarks, serverUrl],
  );
}

function uriOf(serverUrl: string, file: ApiFileInfo) {
  const buildUrl = isShownByPreview(file) && file.has_preview_image ? buildFilePreviewUrl : buildFileUrl;
  // A local copy wins over both URLs.
  return file.localPath || buildUrl(serverUrl, file.id ?? '');
}
