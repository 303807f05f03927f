import { DeviceEventEmitter } from 'react-native';
import { DownloadWithAction } from '@/components/file/DownloadWithAction';
import type { DownloadRequest } from '@/components/file/use_download_with_action';
import type { GalleryAction } from '@/components/gallery/gallery_item';
import { Events } from '@/constants';

/** Downloads a file that a page needs, and tells the footer by `GALLERY_ACTIONS` when it begins and ends. */
export function PageDownload({ onDone, ...request }: DownloadRequest & { onDone: () => void }) {
  const setAction = (action: GalleryAction) => {
    DeviceEventEmitter.emit(Events.GALLERY_ACTIONS, action);
    if (action === 'none') onDone();
  };
  return <DownloadWithAction {...request} setAction={setAction} />;
}
