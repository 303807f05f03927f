import { useEffect, useRef, useState } from 'react';
import type { ScrollViewInstance, ScrollViewProps } from 'react-native';

/** Returns props for a list that scrolls to keep a row visible whenever the row or the list's height changes. */
export function useRowInView(index: number, rowHeight: number) {
  const ref = useRef<ScrollViewInstance>(null);
  const offset = useRef(0);
  const [height, setHeight] = useState(0);
  useEffect(() => {
    if (index < 0 || !height) return;
    const top = index * rowHeight;
    const y = Math.min(top, Math.max(offset.current, top + rowHeight - height));
    if (y !== offset.current) ref.current?.scrollTo({ y, animated: false });
  }, [height, index, rowHeight]);

  const listeners: ScrollViewProps = {
    onLayout: ({ nativeEvent }) => setHeight(nativeEvent.layout.height),
    onScroll: ({ nativeEvent }) => {
      offset.current = nativeEvent.contentOffset.y;
    },
    scrollEventThrottle: 16,
  };
  return { ...listeners, ref };
}
