import { useEffect, useEffectEvent, useState } from 'react';
import { readUploadAnswer, uploadFile } from '@/actions/remote/file';
import { ClientError } from '@/client/rest/client_error';
import { useServerUrl } from '@/hooks/server_context';
import type { ApiFileInfo } from '@/types/file';

export interface Upload {
  file: ApiFileInfo;
  /** From 0 to 1, while the upload runs. */
  progress?: number;
  hasFailed?: boolean;
}

/**
 * Uploads one file at a time. A further `start` cancels the previous upload, as does leaving the screen. `onEnd` gets
 * the server's record of the file or, after a failure, the file that was given. One that `isTooLarge` fails at once, and
 * `onEnd` doesn't hear of it.
 */
export function useBookmarkUpload(
  channelId: string,
  { isTooLarge, onEnd }: { isTooLarge: (file: ApiFileInfo) => boolean; onEnd: (file: ApiFileInfo) => void },
) {
  const serverUrl = useServerUrl();
  const [request, setRequest] = useState<{ file: ApiFileInfo }>();
  const [upload, setUpload] = useState<Upload>();
  const report = useEffectEvent(onEnd);

  useEffect(() => {
    if (!request) return;
    const { file } = request;
    let isRunning = true;
    const end = (uploaded?: ApiFileInfo) => {
      if (!isRunning) return;
      isRunning = false;
      setUpload({ file: uploaded ?? file, hasFailed: !uploaded });
      report(uploaded ?? file);
    };
    const { cancel } = uploadFile(serverUrl, file, {
      channelId,
      onProgress: (progress) => isRunning && setUpload({ file, progress }),
      onComplete: (response) => {
        const answer = readUploadAnswer(serverUrl, response);
        end(answer instanceof ClientError ? undefined : answer);
      },
      onError: () => end(),
      isBookmark: true,
    });
    if (!cancel) end();
    return () => {
      if (isRunning) cancel?.();
      isRunning = false;
    };
  }, [request, serverUrl, channelId]);

  function start(file: ApiFileInfo) {
    const isRefused = isTooLarge(file);
    setUpload(isRefused ? { file, hasFailed: true } : { file, progress: 0 });
    setRequest(isRefused ? undefined : { file });
  }

  return { upload, start };
}
