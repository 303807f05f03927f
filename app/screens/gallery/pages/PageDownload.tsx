import { DeviceEventEmitter } from 'react-native';
import { DownloadWithAction } from '@/components/file/DownloadWithAction';
import type { DownloadRequest } from '@/components/file/use_download_with_action';
import type { GalleryAction } from '@/components/gallery/gallery_item';
import { Events } from '@/constants';

/** A download that a page needs for itself. The footer hears of its end too. */
export function PageDownload({ onDone, ...request }: DownloadRequest & { onDone: () => void }) {
  const setAction = (action: GalleryAction) => {
    DeviceEventEmitter.emit(Events.GALLERY_ACTIONS, action);
    if (action === 'none') onDone();
  };
  return <DownloadWithAction {...request} setAction={setAction} />;
}
