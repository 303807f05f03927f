import { saveVideoFrame } from '@platform/media/video_frame';
import { useEffect, useEffectEvent, useState } from 'react';
import { buildFilePreviewUrl, buildFileUrl } from '@/actions/remote/file';
import { getLocalFileInfo, updateLocalFile } from '@/database/queries/file';
import { useServerUrl } from '@/hooks/server_context';
import type { ApiFileInfo } from '@/types/file';
import { inTurn } from '@/utils/async/in_turn';
import { fileExists, getLocalFilePathFromFile } from '@/utils/file/file';
import { logDebug } from '@/utils/log';
import { getFullErrorMessage } from '@/utils/server/client_error';

/** The picture that stands for a video. Only one that was just made tells the video's size. */
export interface Frame {
  uri?: string;
  width?: number;
  height?: number;
}

const FRAME_TIME_MS = 1000;

/**
 * The stored frame of a video. When there is none, one is made and stored as soon as the video is in view; when that
 * fails, it is the server's preview.
 */
export function useVideoFrame(file: ApiFileInfo, { inViewPort }: { inViewPort: boolean }): Frame {
  const serverUrl = useServerUrl();
  const [frame, setFrame] = useState<Frame>({ uri: storedFrameOf(file) });
  const source = file.localPath || (file.id ? buildFileUrl(serverUrl, file.id) : '');

  const getThumbnail = useEffectEvent(async (isWanted: () => boolean): Promise<Frame | undefined> => {
    const stored = storedFrameOf(file);
    if (stored && (await fileExists(stored))) return { uri: stored };
    // A video that has been scrolled away while it waited gives up its turn.
    return inTurn('video frame', async () => (isWanted() ? makeFrame(serverUrl, file, source) : undefined));
  });

  useEffect(() => {
    if (!inViewPort || !source) return undefined;
    let isWanted = true;
    void getThumbnail(() => isWanted).then((found) => isWanted && found && setFrame(found));
    return () => {
      isWanted = false;
    };
  }, [inViewPort, source]);
  return frame;
}

/** What a server sends in this field is no path. */
const storedFrameOf = ({ mini_preview }: ApiFileInfo) =>
  mini_preview?.startsWith('file://') ? mini_preview : undefined;

async function makeFrame(serverUrl: string, file: ApiFileInfo, source: string): Promise<Frame> {
  try {
    const place = getLocalFilePathFromFile(serverUrl, { id: file.id || file.clientId, name: 'frame.jpg' });
    const { path, width, height } = await saveVideoFrame(source, FRAME_TIME_MS, place);
    void storeFrame(serverUrl, file, { mini_preview: path, width, height });
    return { uri: path, width, height };
  } catch (error) {
    logDebug('error on getThumbnail', getFullErrorMessage(error));
    return { uri: file.id && buildFilePreviewUrl(serverUrl, file.id) };
  }
}

/** Starts from the row as it is now: meanwhile the server may have confirmed the post, under another id. */
async function storeFrame(serverUrl: string, file: ApiFileInfo, frame: Partial<ApiFileInfo>) {
  if (!file.id) return;
  const { file: stored } = await getLocalFileInfo(serverUrl, file.id);
  await updateLocalFile(serverUrl, { ...(stored?.toFileInfo('') ?? file), ...frame });
}
