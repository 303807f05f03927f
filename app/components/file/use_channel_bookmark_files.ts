import { useEffect, useState } from 'react';
import { buildFilePreviewUrl, buildFileUrl } from '@/actions/remote/file';
import { getImageSize } from '@/components/gallery/image_size';
import { filesLocalPathValidation, getLocalFileInfo } from '@/database/queries/file';
import { useServerUrl } from '@/hooks/server_context';
import type { ApiFileInfo } from '@/types/file';
import { isImage } from '@/utils/file';
import { isShownByPreview } from './use_image_attachments';

interface Bookmark {
  fileId?: string | null;
  ownerId: string;
}

/**
 * The stored files of these bookmarks, in their order, each with the `uri` that loads it. Keep `bookmarks` the same
 * list for as long as it holds the same ones.
 */
export function useChannelBookmarkFiles(bookmarks: readonly Bookmark[]) {
  const serverUrl = useServerUrl();
  const [files, setFiles] = useState<readonly ApiFileInfo[]>([]);
  useEffect(() => {
    let isNewest = true;
    void Promise.all(bookmarks.map((bookmark) => getFileInfo(serverUrl, bookmark))).then((found) => {
      const stored = found.filter((file) => file !== undefined);
      if (isNewest && stored.length) setFiles(stored);
    });
    return () => {
      isNewest = false;
    };
  }, [serverUrl, bookmarks]);
  return files;
}

async function getFileInfo(serverUrl: string, { fileId, ownerId }: Bookmark): Promise<ApiFileInfo | undefined> {
  if (!fileId) return undefined;
  const { file: record } = await getLocalFileInfo(serverUrl, fileId);
  const [file] = await filesLocalPathValidation(record ? [record] : [], ownerId);
  if (!file) return undefined;
  const buildUrl = isShownByPreview(file) && file.has_preview_image ? buildFilePreviewUrl : buildFileUrl;
  const uri = file.localPath || buildUrl(serverUrl, fileId);
  // The gallery finds out by itself how large a picture is that can't be measured now.
  const size = isImage(file) && !file.width ? await getImageSize(uri).catch(() => undefined) : undefined;
  return { ...file, ...size, uri };
}
