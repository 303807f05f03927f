import { useIsTablet, useWindowDimensions } from '@/hooks/device';
import { getViewPortWidth } from '@/utils/file/images';

/** Returns how wide a picture in a post can be: `layoutWidth` if it was measured, or else what the window leaves. */
export function usePictureRoom(
  layoutWidth: number | undefined,
  { isReplyPost, inAttachment = false }: { isReplyPost: boolean; inAttachment?: boolean },
) {
  useWindowDimensions(); // renders again when the window's size changes
  const isTablet = useIsTablet();
  return layoutWidth || getViewPortWidth({ isReplyPost, besideSidebar: isTablet, inAttachment });
}
