import { MAX_LIST_HEIGHT, MAX_LIST_TABLET_DIFF } from '@/constants/autocomplete';
import { useIsTablet, useWindowDimensions } from '@/hooks/device';

/** The greatest height of a list of suggestions. */
export function useMaxListHeight(): number {
  const { width, height } = useWindowDimensions();
  return useIsTablet() && width > height ? MAX_LIST_HEIGHT - MAX_LIST_TABLET_DIFF : MAX_LIST_HEIGHT;
}
