import type { Size } from '@/utils/file/images';

/** What a thumbnail shows. The browser has it at hand, so it can be drawn elsewhere without a wait. */
interface ThumbnailPicture extends Size {
  address: string;
}

/** The best picture that has arrived in a thumbnail: the later ones lie over their stand-ins. */
export function getThumbnailPicture(thumbnail?: HTMLElement): ThumbnailPicture | undefined {
  const images = thumbnail ? [thumbnail, ...thumbnail.querySelectorAll('img')] : [];
  // One pixel is what is left of a picture that failed.
  const image = images
    .filter((element) => element instanceof HTMLImageElement)
    .findLast(({ complete, naturalWidth }) => complete && naturalWidth > 1);
  return image && { address: image.currentSrc, width: image.naturalWidth, height: image.naturalHeight };
}

/** Where a thumbnail is in the window. Nothing when it is gone, out of sight or flush with the left or upper edge. */
export function measureItem(thumbnail: HTMLElement | undefined, window: Size): DOMRect | undefined {
  const box = thumbnail?.getBoundingClientRect();
  if (!box?.width || !box.height || !box.x || !box.y) return undefined;
  return box.right > 0 && box.bottom > 0 && box.x < window.width && box.y < window.height ? box : undefined;
}
