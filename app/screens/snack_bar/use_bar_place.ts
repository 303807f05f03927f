import { useRoomBelowPosts } from '@/components/post_list/end_of_posts';
import { Screens } from '@/constants';
import { TABLET_SIDEBAR_WIDTH } from '@/constants/view';
import { useIsTablet, useWindowDimensions } from '@/hooks/device';

const FULL_WIDTH: ReadonlySet<string | undefined> = new Set([
  Screens.THREAD,
  Screens.PERMALINK,
  Screens.MANAGE_CHANNEL_MEMBERS,
  Screens.MENTIONS,
  Screens.SAVED_MESSAGES,
]);

/** The space between the bar and the composer. */
const GAP = 8;

/**
 * Places the bar near the lower edge, or above the composer if there is one. On a tablet it is beside the channel list,
 * if `sourceScreen` has one.
 */
export function useBarPlace(sourceScreen: string | undefined) {
  const { height, width } = useWindowDimensions();
  const roomBelowPosts = useRoomBelowPosts();
  const isBesideList = useIsTablet() && !FULL_WIDTH.has(sourceScreen);
  const room = isBesideList ? width - TABLET_SIDEBAR_WIDTH : width;
  const left = isBesideList && sourceScreen !== Screens.CHANNEL_INFO ? TABLET_SIDEBAR_WIDTH : 0;
  return {
    bottom: roomBelowPosts === undefined ? height * 0.04 + (isBesideList ? 40 : 0) : roomBelowPosts + GAP,
    left: left + room * 0.02,
    width: room * 0.96,
  };
}
