import { useIsTablet, useSafeAreaInsets } from '@/hooks/device';

/** The space below the composer that the system covers. In a tablet's channel it is 0, because the tab bar is below. */
export function useBottomInset(isChannelScreen: boolean) {
  const { bottom } = useSafeAreaInsets();
  return useIsTablet() && isChannelScreen ? 0 : bottom;
}
