import { useCallback, useEffect, useMemo, useState } from 'react';
import { useIntl } from 'react-intl';
import { attachFiles } from '@/actions/remote/draft_upload';
import { useServerUrl } from '@/hooks/server_context';
import { DraftUploadManagerSingleton } from '@/managers/draft_upload_manager';
import type { ExtractedFileInfo } from '@/utils/file/file';
import { getErrorMessage } from '@/utils/server/client_error';

const ERROR_SHOWN_MS = 5000;

export interface FileAdder {
  addFiles: (files: readonly ExtractedFileInfo[]) => Promise<void>;
  /** Runs what copies and adds files. Meanwhile the message, which is to have them, can't be sent. */
  holdSending: <T>(work: () => Promise<T>) => Promise<T>;
}

/** Adds picked and pasted files to a draft. `uploadFileError` says for a while why a file wasn't added. */
export function useDraftFiles(channelId: string, rootId: string) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  // An object, so that the same message shows for another five seconds when it occurs again.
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

  const [holds, setHolds] = useState(0);
  const attaching = useMemo<FileAdder>(() => {
    const holdSending: FileAdder['holdSending'] = (work) => {
      setHolds((count) => count + 1);
      return work().finally(() => setHolds((count) => count - 1));
    };
    return { addFiles, holdSending };
  }, [addFiles]);

  return { attaching, isSendingHeld: holds > 0, uploadFileError: error?.message };
}
