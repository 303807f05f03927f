import { useCallback, useEffect, useMemo, useState } from 'react';
import { useIntl } from 'react-intl';
import { attachFiles } from '@/actions/remote/draft_upload';
import { useServerUrl } from '@/hooks/server_context';
import { DraftUploadManagerSingleton, uploadStateOf } from '@/managers/draft_upload_manager';
import type { ApiFileInfo } from '@/types/file';
import { type ExtractedFileInfo, uploadDisabledWarning } from '@/utils/file/file';
import { getErrorMessage } from '@/utils/server/client_error';

const ERROR_SHOWN_MS = 5000;

export interface FileAdder {
  addFiles: (files: readonly ExtractedFileInfo[]) => Promise<void>;
  /** Runs what copies and adds files. Meanwhile the message, which is to have them, can't be sent. */
  holdSending: <T>(work: () => Promise<T>) => Promise<T>;
}

interface Draft {
  channelId: string;
  rootId: string;
  files: readonly ApiFileInfo[];
  canUploadFiles: boolean;
}

interface Failure {
  message: string;
  /** The file whose upload has failed. Undefined if files weren't added at all. */
  clientId?: string;
}

/**
 * Adds picked and pasted files to a draft. `uploadFileError` says for a while why a file wasn't added or uploaded, and
 * all the time that the server no longer takes the files that the draft has.
 */
export function useDraftFiles({ channelId, rootId, files, canUploadFiles }: Draft) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  // An object, so that the same message shows for another five seconds when it occurs again.
  const [error, setError] = useState<Failure>();

  useEffect(
    () =>
      DraftUploadManagerSingleton.registerErrorHandler({ serverUrl, channelId, rootId }, (failure, clientId) =>
        setError({ message: getErrorMessage(failure, intl), clientId }),
      ),
    [intl, serverUrl, channelId, rootId],
  );

  useEffect(() => {
    if (!error) return;
    const timer = setTimeout(() => setError(undefined), ERROR_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [error]);

  const addFiles = useCallback(
    async (added: readonly ExtractedFileInfo[]) => {
      if (!added.length) return;
      setError(undefined);
      const { error: refusal } = await attachFiles(intl, { serverUrl, channelId, rootId }, added);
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

  const disabled = files.length && !canUploadFiles ? uploadDisabledWarning(intl) : undefined;
  const uploadFileError = error && concerns(error, files) ? error.message : disabled;
  return { attaching, isSendingHeld: holds > 0, uploadFileError };
}

/** The reason of a failed upload goes when the file is uploaded again, or removed. */
const concerns = ({ clientId }: Failure, files: readonly ApiFileInfo[]) =>
  !clientId || files.some((file) => file.clientId === clientId && uploadStateOf(file) === 'failed');
