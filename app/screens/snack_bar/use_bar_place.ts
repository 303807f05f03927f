import type { RefObject } from 'react';
import type { ViewInstance } from 'react-native';
import { useEndOfPosts } from '@/components/post_list/end_of_posts';
import { Screens } from '@/constants';
import { BOTTOM_TAB_HEIGHT, TABLET_SIDEBAR_WIDTH } from '@/constants/view';
import { useIsTablet, useSafeAreaInsets, useWindowDimensions } from '@/hooks/device';

const FULL_WIDTH: ReadonlySet<string | undefined> = new Set([
  Screens.THREAD,
  Screens.PERMALINK,
  Screens.MANAGE_CHANNEL_MEMBERS,
  Screens.MENTIONS,
  Screens.SAVED_MESSAGES,
]);

const TABS: ReadonlySet<string | undefined> = new Set([Screens.SEARCH, Screens.MENTIONS, Screens.SAVED_MESSAGES]);

/** The space between the bar and what it stands on. */
const GAP = 8;

/**
 * Places the bar near the lower edge, but never over the composer or the tab bar. On a tablet it is beside the channel
 * list, if `sourceScreen` has one.
 */
export function useBarPlace(bar: RefObject<ViewInstance | null>, sourceScreen: string | undefined) {
  const { height, width } = useWindowDimensions();
  const { bottom } = useSafeAreaInsets();
  const endOfPosts = useEndOfPosts(bar);
  const ground = TABS.has(sourceScreen) ? BOTTOM_TAB_HEIGHT + bottom : endOfPosts;
  const isBesideList = useIsTablet() && !FULL_WIDTH.has(sourceScreen);
  const room = isBesideList ? width - TABLET_SIDEBAR_WIDTH : width;
  const left = isBesideList && sourceScreen !== Screens.CHANNEL_INFO ? TABLET_SIDEBAR_WIDTH : 0;
  return {
    bottom: ground === undefined ? height * 0.04 + (isBesideList ? 40 : 0) : ground + GAP,
    left: left + room * 0.02,
    width: room * 0.96,
  };
}
