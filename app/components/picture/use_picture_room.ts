import { useIsTablet, useWindowDimensions } from '@/hooks/device';
import { getViewPortWidth } from '@/utils/file/images';

/** The width that a post has for a picture: `layoutWidth` where that is known, else what the window leaves. */
export function usePictureRoom(
  layoutWidth: number | undefined,
  { isReplyPost, inAttachment = false }: { isReplyPost: boolean; inAttachment?: boolean },
) {
  useWindowDimensions(); // draws again in a window of another size
  const isTablet = useIsTablet();
  return layoutWidth || getViewPortWidth({ isReplyPost, besideSidebar: isTablet, inAttachment });
}
