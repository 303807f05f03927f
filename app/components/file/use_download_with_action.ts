import { FileViewer } from '@platform/media/file_viewer';
import { saveFile, saveImageOrVideo } from '@platform/media/save';
import { Share } from '@platform/media/share';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { updateLocalFilePath } from '@/actions/local/file';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import type { GalleryAction } from '@/constants/events';
import { useServerUrl } from '@/hooks/server_context';
import { logDebug } from '@/utils/log';
import { getFullErrorMessage, wasCancelled } from '@/utils/server/client_error';
import { alertDownloadFailed, alertFailedToOpenDocument } from './alerts';
import { fetchItem, savedNameOf } from './item_download';
import { viewerLabels } from './viewer_labels';

export interface DownloadRequest {
  action: GalleryAction;
  item: GalleryItem;
  /** Is called with the "file://…" path once the file is on the device, even if the toast has gone. */
  onDownloadSuccess?: (path: string) => void;
}

/**
 * "handedOver" means that the share sheet, the viewer or `onDownloadSuccess` has the file, and "fileSaved" that it is
 * among the browser's downloads.
 */
export type Outcome = 'handedOver' | 'fileSaved' | 'imageSaved' | 'videoSaved' | 'downloadFailed' | 'saveFailed';

interface Step {
  serverUrl: string;
  item: GalleryItem;
  path: string;
  intl: IntlShape;
}

/**
 * Downloads the item and performs the action once. Later values of `request` are ignored, since the gallery may show
 * another item by then. Who has left meanwhile gets what they asked for, or an alert: only "opening" is dropped then.
 * `outcome` stays undefined after `cancel`.
 */
export function useDownloadWithAction(request: DownloadRequest) {
  const serverUrl = useServerUrl();
  const intl = useIntl();
  const [{ action, item, onDownloadSuccess }] = useState(request);
  const [cancelling] = useState(() => new AbortController());
  const [progress, setProgress] = useState(0);
  const [outcome, setOutcome] = useState<Outcome>();

  const isMounted = useRef(false);
  const isStarted = useRef(false);
  const report = (result: Outcome) => {
    if (isMounted.current) setOutcome(result);
    else if (isAskedFor(action) && FAILURES.includes(result)) alertDownloadFailed(intl);
  };

  const startDownload = useEffectEvent(async () => {
    try {
      const path = await fetchItem(serverUrl, item, {
        onProgress: (fraction) => setProgress(fraction),
        signal: cancelling.signal,
      });
      setProgress(1);
      onDownloadSuccess?.(path);
      if (isMounted.current || isAskedFor(action)) report(await runStep(action, { serverUrl, item, path, intl }));
    } catch (error) {
      if (cancelling.signal.aborted || (!isMounted.current && wasCancelled(error))) return;
      logDebug('error on startDownload', getFullErrorMessage(error));
      report('downloadFailed');
    }
  });
  useEffect(() => {
    isMounted.current = true;
    if (!isStarted.current) void startDownload();
    isStarted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);

  return { action, progress, outcome, cancel: () => cancelling.abort() };
}

const FAILURES: Outcome[] = ['downloadFailed', 'saveFailed'];

/** Whether it was chosen in a menu. The others are part of looking at a file. */
const isAskedFor = (action: GalleryAction) => action === 'downloading' || action === 'sharing';

async function runStep(action: GalleryAction, step: Step): Promise<Outcome> {
  if (action === 'sharing') shareFile(step);
  else if (action === 'opening') await openFile(step);
  else if (action !== 'external') return save(step);
  return 'handedOver';
}

function shareFile(step: Step) {
  recordPath(step);
  // Doesn't wait until the share sheet is closed.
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
    await (item.type === 'file' ? saveFile : saveImageOrVideo)(path, savedNameOf(item));
  } catch (error) {
    logDebug('error on save', getFullErrorMessage(error));
    return 'saveFailed';
  }
  recordPath(step);
  return SAVED[item.type];
}

const SAVED = { file: 'fileSaved', image: 'imageSaved', avatar: 'imageSaved', video: 'videoSaved' } as const;

/** Stores where the file is, except for profile pictures, whose id is a user's and not a file's. */
function recordPath({ serverUrl, item, path }: Step) {
  if (item.type !== 'avatar') void updateLocalFilePath(serverUrl, item.id, path);
}
