import { clamp } from '@/screens/gallery/motion';
import type { Size } from '@/utils/file/images';

const THUMBNAIL_RADIUS = 4;
/** Without a visible thumbnail the pages fade in while they grow from this scale to their full size. */
const FADING_SCALE = 0.85;

interface Moment {
  /** From 0, when the pages cover the thumbnail, to 1, when they fill the window. */
  progress: number;
  /** How far the user has swiped the item up or down. */
  translateY: number;
  page: Size;
  /** The size of the item, which is centred on its page. */
  target: Size;
  thumbnail?: DOMRect;
}

/**
 * The style of the layer that holds the pages. At the beginning it is scaled so that the item just covers the
 * thumbnail, and clipped to the thumbnail's shape. So the picture that grows is the page's own.
 */
export function getStageStyle({ progress, translateY, page, target, thumbnail }: Moment) {
  const left = 1 - progress;
  if (!thumbnail) {
    const scale = progress + FADING_SCALE * left;
    return { opacity: progress, clipPath: 'none', transform: [{ translateX: 0 }, { translateY }, { scale }] };
  }
  const { x, y, width, height } = thumbnail;
  const small = Math.max(width / target.width, height / target.height);
  const cut = [(page.height - height / small) / 2, (page.width - width / small) / 2].map((way) => `${way * left}px`);
  return {
    opacity: 1,
    clipPath: left ? `inset(${cut.join(' ')} round ${(THUMBNAIL_RADIUS / small) * left}px)` : 'none',
    transform: [
      { translateX: (x + width / 2 - page.width / 2) * left },
      { translateY: (y + height / 2 - page.height / 2) * left + translateY * progress },
      { scale: progress + small * left },
    ],
  };
}

/** The backdrop is gone when the item has been swiped 100 points away. */
export const getBackdropOpacity = (progress: number, translateY: number) =>
  progress * clamp(1 - Math.abs(translateY) / 100, 0, 1);
