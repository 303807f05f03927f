import { useMemo } from 'react';
import {
  DEFAULT_HEADER_HEIGHT,
  LARGE_HEADER_TITLE_HEIGHT,
  SUBTITLE_HEIGHT,
  TABLET_HEADER_HEIGHT,
} from '@/constants/view';
import { useIsTablet, useSafeAreaInsets, useTextScale } from './device';

/** Of the bar at the top of a screen, with what the system takes from the upper edge. */
export function useDefaultHeaderHeight(): number {
  const { top } = useSafeAreaInsets();
  return (useIsTablet() ? TABLET_HEADER_HEIGHT : DEFAULT_HEADER_HEIGHT) * useTextScale() + top;
}

/** With a large title below the bar. */
export const useLargeHeaderHeight = (): number =>
  useDefaultHeaderHeight() + (LARGE_HEADER_TITLE_HEIGHT + SUBTITLE_HEIGHT) * useTextScale();

export function useHeaderHeight() {
  const defaultHeight = useDefaultHeaderHeight();
  const largeHeight = useLargeHeaderHeight();
  return useMemo(
    () => ({ defaultHeight, largeHeight, headerOffset: largeHeight - defaultHeight }),
    [defaultHeight, largeHeight],
  );
}
