import { remove } from '@platform/files/files';
import { FileViewer } from '@platform/media/file_viewer';
import { DOUBLE_TAP_MS } from '@platform/react_native/taps';
import { useEffect, useRef } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { downloadFile } from '@/actions/remote/file';
import { useServerUrl } from '@/hooks/server_context';
import { useKept } from '@/hooks/use_store';
import { OpenLists } from '@/state/open_lists';
import { keyedStore } from '@/state/store';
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
  /** Whether the person is still where they pressed. If not, nothing more is shown. */
  isAwaited: () => boolean;
  task?: ReturnType<typeof downloadFile>;
  /** How much is loaded, while `task` runs. */
  progress?: number;
  isCancelled?: boolean;
}

/**
 * By server and file: a list takes away the row that was pressed, and the file may be drawn in several places.
 *
 * @internal
 */
export const openings = keyedStore<Opening | undefined>(undefined);

/**
 * `toggleDownloadAndPreview` opens a file in the viewer, and downloads it first if necessary. Calling it again during
 * the download cancels that, except for the second press of a double tap. If nothing shows the file any more, and no open
 * list has it, the download continues but the file isn't opened.
 */
export function useDownloadFileAndPreview(drawn: ApiFileInfo) {
  const serverUrl = useServerUrl();
  const intl = useIntl();
  const isAwaited = useIsStillHere(drawn);
  const key = `${serverUrl} ${drawn.id || drawn.localPath}`;
  const [shown] = useKept(openings, key);
  const progress = shown?.isAwaited() ? shown.progress : undefined;

  function toggleDownloadAndPreview(file: ApiFileInfo) {
    const opening = openings.get(key);
    const here = { startedAt: performance.now(), isAwaited };
    if (!opening) {
      openings.set(key, here);
      void downloadAndPreview(serverUrl, file, { key, intl });
    } else if (!opening.isAwaited()) {
      openings.set(key, { ...opening, ...here });
    } else if (opening.task && here.startedAt - opening.startedAt > DOUBLE_TAP_MS) {
      openings.set(key, { ...opening, isCancelled: true });
      opening.task.cancel();
    }
  }

  return { downloading: progress !== undefined, progress: progress ?? 0, toggleDownloadAndPreview };
}

function useIsStillHere(file: ApiFileInfo) {
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  return () => isMounted.current || OpenLists.hold(file);
}

interface Place {
  key: string;
  intl: IntlShape;
}

async function downloadAndPreview(serverUrl: string, file: ApiFileInfo, { key, intl }: Place) {
  const isWanted = () => {
    const opening = openings.get(key);
    return opening?.isAwaited() && !opening.isCancelled;
  };
  try {
    const path = await fetchCopy(serverUrl, file, key);
    if (isWanted()) await preview(serverUrl, file, { path, intl });
  } catch (error) {
    if (!isWanted() || (error instanceof Error && error.message === 'cancelled')) return;
    logDebug('error on downloadAndPreviewFile', getFullErrorMessage(error));
    alertDownloadFailed(intl);
  } finally {
    openings.reset(key);
  }
}

async function fetchCopy(serverUrl: string, file: ApiFileInfo, key: string) {
  if (file.localPath && (await fileExists(file.localPath))) return file.localPath;
  const path = getLocalFilePathFromFile(serverUrl, file);
  if (await fileExists(path)) return path;
  if (!file.id) throw new Error('The file is neither on the device nor on the server');
  const note = (change: Pick<Opening, 'task' | 'progress'>) => {
    const opening = openings.get(key);
    if (opening) openings.set(key, { ...opening, ...change });
  };
  try {
    const task = downloadFile(serverUrl, file.id, path);
    note({ task, progress: 0 });
    await task.progress((progress) => note({ progress }));
    return path;
  } finally {
    note({ task: undefined, progress: undefined });
  }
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
