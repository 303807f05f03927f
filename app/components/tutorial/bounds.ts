import type { RefObject } from 'react';
import type { ViewInstance } from 'react-native';
import type { Bounds } from '@/utils/theme/svg_path';

export const UNMEASURED: Bounds = { startX: 0, startY: 0, endX: 0, endY: 0 };

/** Where a view stands in the window. */
export function measureBounds(view: RefObject<ViewInstance | null>, onMeasure: (bounds: Bounds) => void) {
  // biome-ignore lint/complexity/useMaxParams: React Native tells four numbers.
  view.current?.measureInWindow((startX, startY, width, height) =>
    onMeasure({ startX, startY, endX: startX + width, endY: startY + height }),
  );
}
