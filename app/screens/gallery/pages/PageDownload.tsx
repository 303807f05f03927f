import { DownloadWithAction } from '@/components/file/DownloadWithAction';
import type { DownloadRequest } from '@/components/file/use_download_with_action';
import { Events } from '@/constants';
import type { GalleryAction } from '@/constants/events';
import { DeviceEvents } from '@/utils/device_events';

/** A download that a page needs for itself. The footer hears of its end too. */
export function PageDownload({ onDone, ...request }: DownloadRequest & { onDone: () => void }) {
  const setAction = (action: GalleryAction) => {
    DeviceEvents.emit(Events.GALLERY_ACTIONS, action);
    if (action === 'none') onDone();
  };
  return <DownloadWithAction {...request} setAction={setAction} />;
}
