import { saveVideoFrame } from '@platform/media/video_frame';
import { useEffect, useEffectEvent, useState } from 'react';
import { updateLocalFile } from '@/actions/local/file';
import { buildFilePreviewUrl, buildFileUrl } from '@/actions/remote/file';
import { getLocalFileInfo } from '@/database/queries/file';
import { useServerUrl } from '@/hooks/server_context';
import type { ApiFileInfo } from '@/types/file';
import { inTurn } from '@/utils/async/in_turn';
import { fileExists, getLocalFilePathFromFile } from '@/utils/file/file';
import { logDebug } from '@/utils/log';
import { getFullErrorMessage } from '@/utils/server/client_error';

/** The picture that represents a video. The size is only known if the frame was just extracted. */
export interface Frame {
  uri?: string;
  width?: number;
  height?: number;
}

const FRAME_TIME_MS = 1000;

/**
 * Returns the stored frame of a video. If there is none, extracts and stores one as soon as the video is on screen. If
 * that fails, the server's preview is used. It is tried again for another `attempt`.
 */
export function useVideoFrame(
  file: ApiFileInfo,
  { inViewPort, attempt }: { inViewPort: boolean; attempt: number },
): Frame {
  const serverUrl = useServerUrl();
  const [frame, setFrame] = useState<Frame>({ uri: storedFrameOf(file) });
  const source = file.localPath || (file.id ? buildFileUrl(serverUrl, file.id) : '');

  const getThumbnail = useEffectEvent(async (isWanted: () => boolean): Promise<Frame | undefined> => {
    const stored = storedFrameOf(file);
    if (stored && (await fileExists(stored))) return { uri: stored };
    // Frames are extracted one after the other. Skips this one if the video was removed while it waited.
    return inTurn('video frame', '', async () => (isWanted() ? makeFrame(serverUrl, file, source) : undefined));
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt makes the frame anew.
  useEffect(() => {
    if (!inViewPort || !source) return undefined;
    let isWanted = true;
    void getThumbnail(() => isWanted).then((found) => isWanted && found && setFrame(found));
    return () => {
      isWanted = false;
    };
  }, [inViewPort, source, attempt]);
  return frame;
}

/** `mini_preview` only holds a path if the app has written it: the server uses the field for something else. */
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

/** Reads the file's record again before changing it: when the server confirms a post, its id changes. */
async function storeFrame(serverUrl: string, file: ApiFileInfo, frame: Partial<ApiFileInfo>) {
  if (!file.id) return;
  const { file: stored } = await getLocalFileInfo(serverUrl, file.id);
  await updateLocalFile(serverUrl, { ...(stored?.toFileInfo('') ?? file), ...frame });
}
