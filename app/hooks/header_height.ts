import { useMemo } from 'react';
import {
  DEFAULT_HEADER_HEIGHT,
  LARGE_HEADER_TITLE_HEIGHT,
  SUBTITLE_HEIGHT,
  TABLET_HEADER_HEIGHT,
} from '@/constants/view';
import { useIsTablet, useSafeAreaInsets, useTextScale } from './device';

/** The height of the bar at the top of a screen, with the part that the system covers. */
export function useDefaultHeaderHeight(): number {
  const { top } = useSafeAreaInsets();
  return (useIsTablet() ? TABLET_HEADER_HEIGHT : DEFAULT_HEADER_HEIGHT) * useTextScale() + top;
}

/** The height of the bar with a large title and subtitle below it. */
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
