import { clamp } from '@/screens/gallery/motion';
import type { Size } from '@/utils/file/images';

const THUMBNAIL_RADIUS = 4;
/** From this scale the pages fade in when there is no thumbnail to grow out of. */
const FADING_SCALE = 0.85;

interface Moment {
  /** 0 on the thumbnail, 1 when the pages fill the window. */
  progress: number;
  /** The way of a swipe up or down. */
  translateY: number;
  page: Size;
  /** The size of the item, in the middle of the page. */
  target: Size;
  thumbnail?: DOMRect;
}

/**
 * The style of the layer that holds the pages. On the thumbnail it is shrunk until the item just covers that, and cut to
 * its shape; so the picture that grows is the page's own, and none has to take another's place.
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

/** It is gone after 100 points of a swipe. */
export const getBackdropOpacity = (progress: number, translateY: number) =>
  progress * clamp(1 - Math.abs(translateY) / 100, 0, 1);
