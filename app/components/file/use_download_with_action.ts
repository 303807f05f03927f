import { FileViewer } from '@platform/media/file_viewer';
import { saveFile, savePhoto } from '@platform/media/save';
import { Share } from '@platform/media/share';
import { useEffect, useEffectEvent, useState } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import type { GalleryAction, GalleryItem } from '@/components/gallery/gallery_item';
import { updateLocalFilePath } from '@/database/queries/file';
import { useServerUrl } from '@/hooks/server_context';
import { logDebug } from '@/utils/log';
import { getFullErrorMessage } from '@/utils/server/client_error';
import { alertFailedToOpenDocument } from './alerts';
import { fetchItem, savedNameOf } from './item_download';
import { viewerLabels } from './viewer_labels';

export interface DownloadRequest {
  action: GalleryAction;
  item: GalleryItem;
  /** Gets the "file://…" path once the file is at hand, also when the toast has gone by then. */
  onDownloadSuccess?: (path: string) => void;
}

/** "handedOver": the share sheet, the viewer or the owner has it. "fileSaved": the browser's downloads have it. */
export type Outcome = 'handedOver' | 'fileSaved' | 'imageSaved' | 'videoSaved' | 'downloadFailed' | 'saveFailed';

interface Step {
  serverUrl: string;
  item: GalleryItem;
  path: string;
  intl: IntlShape;
}

/**
 * Fetches the item and acts on it, once: it keeps to the request of its first call, since the gallery may have paged
 * on by the end. A download outlives the component, but then only fills the cache. A cancelled one has no outcome.
 */
export function useDownloadWithAction(request: DownloadRequest) {
  const serverUrl = useServerUrl();
  const intl = useIntl();
  const [{ action, item, onDownloadSuccess }] = useState(request);
  const [cancelling] = useState(() => new AbortController());
  const [progress, setProgress] = useState(0);
  const [outcome, setOutcome] = useState<Outcome>();

  const startDownload = useEffectEvent(async (isMounted: () => boolean) => {
    try {
      const path = await fetchItem(serverUrl, item, {
        onProgress: (fraction) => setProgress(fraction),
        signal: cancelling.signal,
      });
      setProgress(1);
      onDownloadSuccess?.(path);
      if (isMounted()) setOutcome(await runStep(action, { serverUrl, item, path, intl }));
    } catch (error) {
      if (cancelling.signal.aborted) return;
      logDebug('error on startDownload', getFullErrorMessage(error));
      setOutcome('downloadFailed');
    }
  });
  useEffect(() => {
    let isMounted = true;
    void startDownload(() => isMounted);
    return () => {
      isMounted = false;
    };
  }, []);

  return { action, progress, outcome, cancel: () => cancelling.abort() };
}

async function runStep(action: GalleryAction, step: Step): Promise<Outcome> {
  if (action === 'sharing') shareFile(step);
  else if (action === 'opening') await openFile(step);
  else if (action !== 'external') return save(step);
  return 'handedOver';
}

function shareFile(step: Step) {
  recordPath(step);
  // The toast doesn't wait for the sheet.
  const sharing = Share.open({ urls: [step.path], filenames: [savedNameOf(step.item)] });
  sharing.catch((error) => logDebug('error on shareFile', getFullErrorMessage(error)));
}

async function openFile({ item, path, intl }: Step) {
  const options = { displayName: item.name, labels: viewerLabels(intl) };
  await FileViewer.open(path, options).catch(() => alertFailedToOpenDocument(item, intl));
}

async function save(step: Step): Promise<Outcome> {
  const { item, path } = step;
  try {
    await (item.type === 'file' ? saveFile : savePhoto)(path, savedNameOf(item));
  } catch (error) {
    logDebug('error on save', getFullErrorMessage(error));
    return 'saveFailed';
  }
  recordPath(step);
  return SAVED[item.type];
}

const SAVED = { file: 'fileSaved', image: 'imageSaved', avatar: 'imageSaved', video: 'videoSaved' } as const;

/** The id of a profile picture is a user's, not a file's. */
function recordPath({ serverUrl, item, path }: Step) {
  if (item.type !== 'avatar') void updateLocalFilePath(serverUrl, item.id, path);
}
