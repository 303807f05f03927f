import { Keyboard } from 'react-native';
import { Screens } from '@/constants';
import { showOverlay } from '@/navigation/navigation';
import type { GalleryItem } from './gallery_item';

/** `galleryIdentifier` names the thumbnails that belong together. */
export function openGalleryAtIndex(
  galleryIdentifier: string,
  initialIndex: number,
  items: readonly GalleryItem[],
  hideActions = false,
) {
  Keyboard.dismiss();
  void showOverlay(Screens.GALLERY, { galleryIdentifier, hideActions, initialIndex, items });
}
