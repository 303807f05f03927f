import { useTopBarHeight } from '@platform/navigation/TopBar';
import { appStore } from '@/state/store';
import { useIsTablet, useSafeAreaInsets } from './device';

/** The height of the incoming calls at this place. A message's banner stands below them. */
export const callsHeight = appStore(0);

/**
 * A style for what lies over all screens, at their upper end. On a phone the buttons of a form's bar, such as "Save",
 * stay free. On a tablet the banner lies between them.
 */
export function useBannerPlace() {
  const isTablet = useIsTablet();
  const barHeight = useTopBarHeight();
  return { marginTop: useSafeAreaInsets().top + (isTablet ? 0 : barHeight), width: isTablet ? 500 : '95%' } as const;
}
