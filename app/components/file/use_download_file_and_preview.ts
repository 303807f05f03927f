import { remove } from '@platform/files/files';
import { FileViewer } from '@platform/media/file_viewer';
import { DOUBLE_TAP_MS } from '@platform/react_native/taps';
import { useEffect, useRef, useState } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { downloadFile } from '@/actions/remote/file';
import { useServerUrl } from '@/hooks/server_context';
import type { ApiFileInfo } from '@/types/file';
import { fileExists, getLocalFilePathFromFile } from '@/utils/file/file';
import { logDebug } from '@/utils/log';
import { getFullErrorMessage } from '@/utils/server/client_error';
import { safeDecodeURIComponent } from '@/utils/url/url';
import { alertDownloadFailed, alertFailedToOpenDocument } from './alerts';
import { viewerLabels } from './viewer_labels';

/** Exists from the press until the viewer is closed or something fails. */
interface Opening {
  startedAt: number;
  task?: ReturnType<typeof downloadFile>;
  /** Whether it was cancelled or the component was removed. Then nothing more is shown. */
  isDropped: boolean;
}

/**
 * `toggleDownloadAndPreview` opens a file in the viewer, and downloads it first if necessary. Calling it again during
 * the download cancels that, except for the second press of a double tap. If the component is removed, the download
 * continues but the file isn't opened.
 */
export function useDownloadFileAndPreview() {
  const serverUrl = useServerUrl();
  const intl = useIntl();
  const [progress, setProgress] = useState<number>();
  const current = useRef<Opening>(undefined);
  useEffect(
    () => () => {
      if (current.current) current.current.isDropped = true;
    },
    [],
  );

  async function fetchCopy(file: ApiFileInfo, opening: Opening) {
    if (file.localPath && (await fileExists(file.localPath))) return file.localPath;
    const path = getLocalFilePathFromFile(serverUrl, file);
    if (await fileExists(path)) return path;
    if (!file.id) throw new Error('The file is neither on the device nor on the server');
    try {
      opening.task = downloadFile(serverUrl, file.id, path);
      setProgress(0);
      await opening.task.progress((fraction) => setProgress(fraction));
      return path;
    } finally {
      opening.task = undefined;
      setProgress(undefined);
    }
  }

  async function downloadAndPreview(file: ApiFileInfo, opening: Opening) {
    try {
      const path = await fetchCopy(file, opening);
      if (!opening.isDropped) await preview(serverUrl, file, { path, intl });
    } catch (error) {
      if (opening.isDropped || (error instanceof Error && error.message === 'cancelled')) return;
      logDebug('error on downloadAndPreviewFile', getFullErrorMessage(error));
      alertDownloadFailed(intl);
    } finally {
      current.current = undefined;
    }
  }

  function toggleDownloadAndPreview(file: ApiFileInfo) {
    if (!current.current) {
      current.current = { startedAt: performance.now(), isDropped: false };
      void downloadAndPreview(file, current.current);
    } else if (current.current.task && performance.now() - current.current.startedAt > DOUBLE_TAP_MS) {
      current.current.isDropped = true;
      current.current.task.cancel();
    }
  }

  return { downloading: progress !== undefined, progress: progress ?? 0, toggleDownloadAndPreview };
}

/** Resolves when the viewer is closed. */
async function preview(serverUrl: string, file: ApiFileInfo, { path, intl }: { path: string; intl: IntlShape }) {
  try {
    await new Promise<void>((onDismiss, reject) => {
      const displayName = safeDecodeURIComponent(file.name);
      FileViewer.open(path, { displayName, labels: viewerLabels(intl), onDismiss }).catch(reject);
    });
  } catch {
    alertFailedToOpenDocument(file, intl);
    // Removes the downloaded file, so that it is downloaded again next time. Don't remove `path`: for a draft's file
    // that may be the user's only copy.
    if (file.id)
      await remove(getLocalFilePathFromFile(serverUrl, file)).catch((error) => logDebug('error on remove', error));
  }
}
