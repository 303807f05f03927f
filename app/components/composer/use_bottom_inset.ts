import { useIsTablet, useSafeAreaInsets } from '@/hooks/device';

/** A tablet's channel stands on the tab bar, which keeps clear of the system's bar itself. */
export function useBottomInset(isChannelScreen: boolean) {
  const { bottom } = useSafeAreaInsets();
  return useIsTablet() && isChannelScreen ? 0 : bottom;
}
