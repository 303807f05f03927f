import { useEffect, useLayoutEffect } from 'react';
import type Animated from 'react-native-reanimated';
import { useCollapsibleHeader } from '@/hooks/collapsible_header';

/** The header waits this long before it opens, so that a press outside the field hits what was under the finger. */
const REOPEN_MS = 100;

export type SearchHeader = ReturnType<typeof useSearchHeader>;

/** The large title collapses while the search field is in use, and stays collapsed while there are results. */
export function useSearchHeader({ isSearching, isFieldFocused }: { isSearching: boolean; isFieldFocused: boolean }) {
  const header = useCollapsibleHeader<Animated.ScrollView>({ isLargeTitle: true });
  const { glideTo, hideHeader, unlock, scrollValue } = header;

  useLayoutEffect(() => {
    if (!isSearching) return unlock();
    hideHeader(true);
    scrollValue.value = 0; // the list is gone, and will come back at its top
  }, [isSearching, hideHeader, unlock, scrollValue]);

  useEffect(() => {
    if (isFieldFocused) return;
    const timer = setTimeout(glideTo, REOPEN_MS, 0);
    return () => clearTimeout(timer);
  }, [isFieldFocused, glideTo]);

  return header;
}
