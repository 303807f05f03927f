import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import Animated, { useAnimatedReaction, useAnimatedStyle } from 'react-native-reanimated';
import type { PageProps } from '@/screens/gallery/pager/Pager';
import { Zoom, type ZoomSetting } from './zoom';

export interface ImagePageProps extends PageProps, Pick<ZoomSetting, 'onTap' | 'onDoubleTap' | 'onInteraction'> {
  /** Whether the gallery is closing. The picture then returns to its normal scale, in which it fits its thumbnail. */
  isClosing: boolean;
}

interface Props extends ImagePageProps, Pick<ZoomSetting, 'fitted'> {
  /** Gestures are ignored until this is true. */
  isLoaded: boolean;
  children: ReactNode;
}

/** Lets the user zoom and move its children by pinching, panning and double taps. */
export function ImageTransformer(props: Props) {
  const { width, height, fitted, gestures, isPageActive, isClosing, onPageStateChange } = props;
  const box = useRef<HTMLDivElement>(null);
  const setting: ZoomSetting = {
    ...props,
    page: { width, height },
    isEnabled: () => props.isLoaded && !isClosing && !props.isPagerInProgress(),
    isOnImage: (target) => target instanceof Node && box.current?.contains(target) === true,
  };
  const [zoom] = useState(() => new Zoom(setting));
  useLayoutEffect(() => {
    zoom.setting = setting;
  });

  useEffect(() => {
    if (!isPageActive) return;
    const ends = [
      gestures.listen('pinch', zoom.onPinch),
      gestures.listen('pan', zoom.onPan),
      gestures.listen('singleTap', zoom.onSingleTap),
      gestures.listen('doubleTap', zoom.onDoubleTap),
    ];
    return () => {
      for (const end of ends) end();
      zoom.reset();
    };
  }, [gestures, zoom, isPageActive]);
  useEffect(() => {
    if (isClosing) zoom.zoomOut();
  }, [zoom, isClosing]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the bounds depend on the page's size.
  useEffect(() => zoom.keepInBounds(), [zoom, width, height]);

  useAnimatedReaction(() => zoom.isAtRest, onPageStateChange, zoom.values);
  const transform = useAnimatedStyle(
    () => ({
      transform: [{ translateX: zoom.shift('x') }, { translateY: zoom.shift('y') }, { scale: zoom.scale.value }],
    }),
    zoom.values,
  );
  return (
    <Animated.View style={transform}>
      <div ref={box} style={{ ...fitted, position: 'relative' }}>
        {props.children}
      </div>
    </Animated.View>
  );
}
