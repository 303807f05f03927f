import { useCallback, useRef, useState } from 'react';
import { useAnimatedScrollHandler, useDerivedValue, useSharedValue } from 'react-native-reanimated';
import { useSafeAreaInsets } from './device';
import { useHeaderHeight } from './header_height';

/** How many points a header that is pulled down may grow beyond its large height. */
export const MAX_OVERSCROLL = 80;

interface Scroller {
  scrollTo?(place: { y: number; animated: boolean }): void;
  scrollToOffset?(place: { offset: number; animated: boolean }): void;
}

/** What the scroll handlers remember: the offset at which the current drag began. */
interface Drag extends Record<string, unknown> {
  start?: number;
}

/**
 * A header that shrinks while the list below it scrolls, and opens again at the list's top. Give `scrollRef`,
 * `onScroll` and `scrollPaddingTop` to an animated list. After a drag the hook scrolls the list until the header is
 * either open or closed, or calls `ownSnap` to do so. The header follows every scroll, whether a finger, a wheel, a
 * screen reader or code causes it.
 */
export function useCollapsibleHeader<List extends Scroller>({
  isLargeTitle,
  ownSnap,
}: {
  isLargeTitle: boolean;
  ownSnap?: (offset: number) => void;
}) {
  const { defaultHeight, largeHeight, headerOffset } = useHeaderHeight();
  const insets = useSafeAreaInsets();
  const scrollRef = useRef<List>(null);
  const scrollValue = useSharedValue(0);
  const scrollEnabled = useSharedValue(true);
  const [lockValue, setLockValue] = useState(0);
  const openHeight = isLargeTitle ? largeHeight : defaultHeight;

  const scrollTo = useCallback((offset: number, { animated }: { animated: boolean }) => {
    const list = scrollRef.current;
    if (list?.scrollToOffset) list.scrollToOffset({ offset, animated });
    else list?.scrollTo?.({ y: offset, animated });
  }, []);

  const glideTo = useCallback((offset: number) => scrollTo(offset, { animated: true }), [scrollTo]);
  const onSnap = ownSnap ?? glideTo;

  const onScroll = useAnimatedScrollHandler<Drag>(
    {
      onBeginDrag: (_, drag) => {
        drag.start = scrollValue.value; // not `contentOffset`: a turn of the wheel has moved the list already
      },
      onScroll: ({ contentOffset }) => {
        if (scrollEnabled.value) scrollValue.value = contentOffset.y;
        else if (contentOffset.y !== headerOffset) scrollTo(headerOffset, { animated: false });
      },
      onMomentumEnd: ({ contentOffset: { y } }, drag) => {
        const { start } = drag;
        drag.start = undefined;
        if (start === undefined || y <= 0) return;
        if (y < start) {
          if (y < largeHeight) onSnap(0);
        } else if (y < headerOffset) onSnap(headerOffset);
      },
    },
    [headerOffset, largeHeight, onSnap, scrollEnabled, scrollTo, scrollValue],
  );

  const headerHeight = useDerivedValue(() => {
    const pulled = -scrollValue.value;
    const height = openHeight + pulled;
    return pulled > insets.top ? Math.min(height, largeHeight + MAX_OVERSCROLL) : Math.max(height, defaultHeight);
  }, [defaultHeight, insets.top, largeHeight, openHeight, scrollValue]);

  /** Scrolls the large title away. With `lock`, the header stays small until `unlock` is called. */
  const hideHeader = useCallback(
    (lock = false) => {
      if (lock) {
        scrollEnabled.value = false;
        setLockValue(defaultHeight);
      }
      if (Math.abs(scrollValue.value) <= insets.top) scrollTo(headerOffset, { animated: true });
    },
    [defaultHeight, headerOffset, insets.top, scrollEnabled, scrollTo, scrollValue],
  );
  const unlock = useCallback(() => {
    scrollEnabled.value = true;
    setLockValue(0);
  }, [scrollEnabled]);

  return {
    defaultHeight,
    largeHeight,
    headerOffset,
    scrollPaddingTop: openHeight,
    scrollRef,
    scrollValue,
    onScroll,
    headerHeight,
    glideTo,
    hideHeader,
    lockValue,
    unlock,
    scrollEnabled,
  };
}
