import { useMemo } from 'react';
import { buildFilePreviewUrl, buildFileUrl } from '@/actions/remote/file';
import { useServerUrl } from '@/hooks/server_context';
import type { ApiFileInfo } from '@/types/file';
import { isAudio, isGif, isImage, isSvg, isVideo } from '@/utils/file/file';

/**
 * Divides files into media (pictures, videos and audio), each with the `uri` that loads it, and other files. Media that
 * are neither on the device nor on the server are left out.
 */
export function useImageAttachments(filesInfo: readonly ApiFileInfo[]) {
  const serverUrl = useServerUrl();
  return useMemo(
    () => ({
      images: filesInfo.filter(isMedia).flatMap((file): ApiFileInfo[] => {
        if (file.localPath) return [{ ...file, uri: file.localPath }];
        const buildUrl = isShownByPreview(file) ? buildFilePreviewUrl : buildFileUrl;
        return file.id ? [{ ...file, uri: buildUrl(serverUrl, file.id) }] : [];
      }),
      nonImages: filesInfo.filter((file) => !isMedia(file)).map((file) => ({ ...file })),
    }),
    [filesInfo, serverUrl],
  );
}

const isMedia = (file: ApiFileInfo) => isImage(file) || isVideo(file) || isAudio(file);

/** Whether to show the server's preview instead of the file. That of a GIF isn't animated, and an SVG has none. */
export const isShownByPreview = (file: ApiFileInfo) => isImage(file) && !isGif(file) && !isSvg(file);
