import { DownloadWithAction } from '@/components/file/DownloadWithAction';
import type { DownloadRequest } from '@/components/file/use_download_with_action';
import { Events } from '@/constants';
import type { GalleryAction } from '@/constants/events';
import { DeviceEvents } from '@/utils/device_events';

/** Downloads a file that a page needs, and tells the footer by `GALLERY_ACTIONS` when it begins and ends. */
export function PageDownload({ onDone, ...request }: DownloadRequest & { onDone: () => void }) {
  const setAction = (action: GalleryAction) => {
    DeviceEvents.emit(Events.GALLERY_ACTIONS, action);
    if (action === 'none') onDone();
  };
  return <DownloadWithAction {...request} setAction={setAction} />;
}
