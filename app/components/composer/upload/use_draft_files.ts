import { useCallback, useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { attachFiles } from '@/actions/remote/draft_upload';
import { useServerUrl } from '@/hooks/server_context';
import { DraftUploadManagerSingleton } from '@/managers/draft_upload_manager';
import type { ExtractedFileInfo } from '@/utils/file/file';
import { getErrorMessage } from '@/utils/server/client_error';

const ERROR_SHOWN_MS = 5000;

/** Takes picked and pasted files into a draft, and tells for a while why some were refused or didn't get through. */
export function useDraftFiles(channelId: string, rootId: string) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  // In a record, so that the same text a second time gets its own five seconds.
  const [error, setError] = useState<{ message: string }>();

  useEffect(
    () =>
      DraftUploadManagerSingleton.registerErrorHandler({ serverUrl, channelId, rootId }, (failure) =>
        setError({ message: getErrorMessage(failure, intl) }),
      ),
    [intl, serverUrl, channelId, rootId],
  );

  useEffect(() => {
    if (!error) return;
    const timer = setTimeout(() => setError(undefined), ERROR_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [error]);

  const addFiles = useCallback(
    async (files: readonly ExtractedFileInfo[]) => {
      if (!files.length) return;
      setError(undefined);
      const { error: refusal } = await attachFiles(intl, { serverUrl, channelId, rootId }, files);
      if (refusal) setError(refusal);
    },
    [intl, serverUrl, channelId, rootId],
  );

  return { addFiles, uploadFileError: error?.message };
}
