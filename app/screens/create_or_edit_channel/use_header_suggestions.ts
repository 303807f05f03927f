import { useRef, useState } from 'react';
import type { LayoutChangeEvent, NativeScrollEvent, NativeSyntheticEvent, ViewInstance } from 'react-native';
import { useKeyboardOverlap } from '@/hooks/keyboard';

/** The distance between the header's field and the suggestions above it. */
const GAP = 5;
/** The distance between the suggestions below the field and the keyboard. */
const MARGIN = 10;

/** Measures the form, and puts the suggestions above or below the header's field, where there is more room. */
export function useHeaderSuggestions() {
  const area = useRef<ViewInstance>(null);
  const [areaHeight, setAreaHeight] = useState(0);
  const [top, setTop] = useState(0);
  const [fieldHeight, setFieldHeight] = useState(0);
  const [scrolled, setScrolled] = useState(0);
  const visible = areaHeight - useKeyboardOverlap(area, areaHeight);

  const upperEdge = top - scrolled;
  const lowerEdge = upperEdge + fieldHeight;
  const above = upperEdge - GAP;
  const below = visible - lowerEdge - MARGIN;
  return {
    /** The position of the field's upper edge in the form. */
    top,
    place:
      below > above
        ? { growDown: true, position: lowerEdge, availableSpace: below }
        : { position: areaHeight - above, availableSpace: above },
    areaProps: {
      ref: area,
      onLayout: ({ nativeEvent }: LayoutChangeEvent) => setAreaHeight(nativeEvent.layout.height),
    },
    onBlockLayout: ({ nativeEvent }: LayoutChangeEvent) => setTop(nativeEvent.layout.y),
    onFieldLayout: ({ nativeEvent }: LayoutChangeEvent) => setFieldHeight(nativeEvent.layout.height),
    onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => setScrolled(nativeEvent.contentOffset.y),
  };
}
