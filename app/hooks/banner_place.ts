import { useTopBarHeight } from '@platform/navigation/TopBar';
import { useLayoutEffect } from 'react';
import { appStore } from '@/state/store';
import { useIsTablet, useSafeAreaInsets } from './device';

/** The height of the calls that stand where banners come. A message's banner comes below them. */
export const callsHeight = appStore(0);

/** Must be called by each component that shows calls there. */
export function useCallsAtBannerPlace(height: number) {
  useLayoutEffect(() => {
    callsHeight.set(callsHeight.get() + height);
    return () => callsHeight.set(callsHeight.get() - height);
  }, [height]);
}

/** The height of the top bar that banners leave free. */
export function useFreeTopBar(): number {
  const barHeight = useTopBarHeight();
  return useIsTablet() ? 0 : barHeight;
}

/**
 * A style for what lies over all screens, at their upper end. On a phone the buttons of a form's bar, such as "Save",
 * stay free. On a tablet the banner lies between them.
 */
export function useBannerPlace() {
  return { marginTop: useSafeAreaInsets().top + useFreeTopBar(), width: useIsTablet() ? 500 : '95%' } as const;
}
