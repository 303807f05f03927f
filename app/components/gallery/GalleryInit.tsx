import { type ReactNode, useEffect } from 'react';
import { GalleryManager } from './gallery_manager';

/** Wrap the thumbnails of a gallery in it. It removes the gallery when they are removed. */
export function GalleryInit({ galleryIdentifier, children }: { galleryIdentifier: string; children: ReactNode }) {
  // Not a layout effect: React ends those when the open gallery freezes this screen.
  useEffect(() => () => GalleryManager.remove(galleryIdentifier), [galleryIdentifier]);
  return children;
}
