import { useHardwareKeyboardEvents } from '@platform/device/hardware_keys';
import { GestureRecognizer } from '@platform/react_native/gestures';
import { type CSSProperties, type ReactNode, useEffect, useLayoutEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import { getShouldRender } from '@/screens/gallery/motion';
import { getPageTranslate, PagerMotion, type PagerOptions } from './pager_motion';

export interface PageProps extends Pick<PagerMotion, 'isPagerInProgress' | 'onPageStateChange'> {
  item: GalleryItem;
  index: number;
  width: number;
  height: number;
  isPageActive: boolean;
  /**
   * Recognises the gestures on the whole pager. A page adds its own listeners to it. Pager, zoom and the swipe that
   * closes the gallery all hear each pan, and decide at its start whether it is theirs.
   */
  gestures: GestureRecognizer;
}

/** Later changes of `pages` and the callbacks are ignored. */
interface Props extends Omit<PagerOptions, 'totalCount'> {
  pages: readonly GalleryItem[];
  height: number;
  renderPage: (props: PageProps) => ReactNode;
}

/** Shows pages side by side, which the user turns by swiping or by the arrow keys. Only the current page and those beside it are drawn. */
export function Pager({ pages, height, renderPage, ...options }: Props) {
  const { width } = options;
  const [current, setCurrent] = useState(options.initialIndex);
  const [gestures] = useState(() => new GestureRecognizer());
  const [motion] = useState(() => {
    const onIndexChange = (index: number) => {
      setCurrent(index);
      options.onIndexChange(index);
    };
    return new PagerMotion({ ...options, totalCount: pages.length, onIndexChange });
  });
  const { offsetX, pagerX, isPagerInProgress, onPageStateChange } = motion;
  useEffect(() => gestures.listen('pan', motion.onPan), [gestures, motion]);
  useLayoutEffect(() => motion.resize(width), [motion, width]);
  useHardwareKeyboardEvents({ onArrowLeft: () => motion.turnBy(-1), onArrowRight: () => motion.turnBy(1) });
  const shift = useAnimatedStyle(
    () => ({ transform: [{ translateX: offsetX.value + pagerX.value }] }),
    [offsetX, pagerX],
  );

  // Only the current page is drawn in the first frame, so that it appears sooner.
  const [renderDistance, setRenderDistance] = useState(0);
  useEffect(() => setRenderDistance(1), []);

  const shared = { width, height, gestures, isPagerInProgress, onPageStateChange };
  return (
    <div ref={gestures.attach} style={surface} data-testid="gallery.pager">
      <Animated.View style={[StyleSheet.absoluteFill, shift]}>
        {pages.map(
          (item, index) =>
            getShouldRender(index, current, renderDistance) && (
              <div
                key={item.id}
                inert={index !== current}
                style={{ ...page, left: -getPageTranslate(index, width), width }}
              >
                {renderPage({ ...shared, item, index, isPageActive: index === current })}
              </div>
            ),
        )}
      </Animated.View>
    </div>
  );
}

const surface: CSSProperties = {
  inset: 0,
  overflow: 'clip',
  position: 'absolute',
  touchAction: 'none',
  userSelect: 'none',
  WebkitUserSelect: 'none',
};
const page: CSSProperties = {
  alignItems: 'center',
  display: 'flex',
  flexDirection: 'column',
  height: '100%',
  justifyContent: 'center',
  overflow: 'clip',
  position: 'absolute',
};
