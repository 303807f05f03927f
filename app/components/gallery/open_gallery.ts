/*
 * Opens the gallery as an overlay in any orientation, starting with the item at `initialIndex`.
 * That index must mean the same file in `items` as in the thumbnails' `useGalleryItem` calls,
 * because the animation looks up its thumbnail by index.
 */
import type { ScreenOptions } from '@platform/navigation/screen_options';
import { Keyboard } from 'react-native';
import { Screens } from '@/constants';
import { showOverlay } from '@/navigation/navigation';
import { allOrientations } from '@/navigation/navigation_options';
import type { GalleryItem } from './gallery_item';

const OPTIONS: ScreenOptions = {
  orientation: allOrientations,
  overlay: { interceptTouchOutside: true },
  statusBar: { backgroundColor: '#000' },
};

/** `galleryIdentifier` is the one that was passed to `GalleryInit` and `useGalleryItem`. */
export function openGalleryAtIndex(
  galleryIdentifier: string,
  initialIndex: number,
  { items, hideActions = false }: { items: readonly GalleryItem[]; hideActions?: boolean },
) {
  Keyboard.dismiss();
  // Nothing waits for the overlay, so the function returns before it is shown.
  void showOverlay(Screens.GALLERY, {
    passProps: { galleryIdentifier, hideActions, initialIndex, items },
    options: OPTIONS,
  });
}
