import { type ReactNode, useEffect } from 'react';
import { GalleryManager } from './gallery_manager';

/** Stands round the thumbnails of one gallery, which is forgotten when they go. */
export function GalleryInit({ galleryIdentifier, children }: { galleryIdentifier: string; children: ReactNode }) {
  // Not a layout effect: those end when the open gallery freezes this screen.
  useEffect(() => () => GalleryManager.remove(galleryIdentifier), [galleryIdentifier]);
  return children;
}
