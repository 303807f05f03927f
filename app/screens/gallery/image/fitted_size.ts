import type { GalleryItem } from '@/components/gallery/gallery_item';
import { calculateDimensions, type Size } from '@/utils/file/images';

export const isSvg = ({ extension }: GalleryItem) => extension?.toLowerCase() === 'svg';

export const isPicture = ({ type }: GalleryItem) => type === 'image' || type === 'avatar';

export const hasSize = ({ width = 0, height = 0 }: Partial<Size>) =>
  width > 0 && height > 0 && Number.isFinite(width * height);

/** The size of an item when it fits its page. An item of unknown size gets the whole page. */
export function getFittedSize(item: GalleryItem, page: Size): Size {
  const side = Math.min(page.width, page.height);
  if (isSvg(item)) return { width: side, height: side };
  return hasSize(item)
    ? calculateDimensions(item.height, item.width, { viewPortWidth: page.width, viewPortHeight: page.height })
    : page;
}
