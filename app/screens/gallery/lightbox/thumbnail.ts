import type { Size } from '@/utils/file/images';

/** The picture in a thumbnail. The browser has already loaded it, so it can be drawn elsewhere at once. */
interface ThumbnailPicture extends Size {
  address: string;
}

/** The best picture that has loaded in a thumbnail. Later images lie on top of their lower-quality placeholders. */
export function getThumbnailPicture(thumbnail?: HTMLElement): ThumbnailPicture | undefined {
  const images = thumbnail ? [thumbnail, ...thumbnail.querySelectorAll('img')] : [];
  // A picture that failed to load has been replaced by one of a single pixel.
  const image = images
    .filter((element) => element instanceof HTMLImageElement)
    .findLast(({ complete, naturalWidth }) => complete && naturalWidth > 1);
  return image && { address: image.currentSrc, width: image.naturalWidth, height: image.naturalHeight };
}

/** The thumbnail's position in the window. Undefined if it is gone, out of sight or touches the left or upper edge. */
export function measureItem(thumbnail: HTMLElement | undefined, window: Size): DOMRect | undefined {
  const box = thumbnail?.getBoundingClientRect();
  if (!box?.width || !box.height || !box.x || !box.y) return undefined;
  return box.right > 0 && box.bottom > 0 && box.x < window.width && box.y < window.height ? box : undefined;
}
