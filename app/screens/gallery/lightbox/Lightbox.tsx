import { type CSSProperties, type ReactNode, useEffect, useLayoutEffect } from 'react';
import { StyleSheet } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { timingConfig } from '@/screens/gallery/motion';
import type { Size } from '@/utils/file/images';
import { getBackdropOpacity, getStageStyle } from './lightbox_frame';
import { measureItem } from './thumbnail';

const TIMING = { ...timingConfig, duration: 350 };

interface Props {
  page: Size;
  /** The size of the item on show. */
  target: Size;
  /** The thumbnail of the item on show. If it isn't visible, the pages fade in and out instead. */
  thumbnail?: HTMLElement;
  /** The address of a picture for the animation, if the item's page looks different from its thumbnail. */
  poster?: string;
  translateY: SharedValue<number>;
  isClosing: boolean;
  /** Called when the pages have shrunk back to the thumbnail. */
  onAnimationFinished: () => void;
  children: ReactNode;
}

/** Animates the pages from a thumbnail to the whole screen over a black backdrop, and back. */
export function Lightbox(props: Props) {
  const { page, target, thumbnail, poster, translateY, isClosing, onAnimationFinished, children } = props;
  const progress = useSharedValue(0);
  useEffect(() => {
    progress.value = withTiming(isClosing ? 0 : 1, TIMING, (finished) => {
      if (finished && isClosing) onAnimationFinished();
    });
  }, [progress, isClosing, onAnimationFinished]);

  useLayoutEffect(() => {
    thumbnail?.style.setProperty('opacity', '0');
    return () => void thumbnail?.style.removeProperty('opacity');
  }, [thumbnail]);

  // The thumbnail is measured at each frame, since it moves when new messages arrive below, for example.
  const stage = useAnimatedStyle(() => {
    const moment = { progress: progress.value, translateY: translateY.value, page, target };
    return getStageStyle({ ...moment, thumbnail: measureItem(thumbnail, page) });
  }, [progress, translateY, page, target.width, target.height, thumbnail]);
  const backdrop = useAnimatedStyle(
    () => ({ opacity: getBackdropOpacity(progress.value, translateY.value) }),
    [progress, translateY],
  );
  const pages = useAnimatedStyle(() => ({ opacity: poster ? progress.value : 1 }), [progress, poster]);
  const cover = useAnimatedStyle(() => ({ opacity: 1 - progress.value ** 8 }), [progress]);

  return (
    <>
      <Animated.View style={[styles.backdrop, backdrop]} testID="gallery.backdrop" />
      <Animated.View style={[StyleSheet.absoluteFill, isClosing && styles.untouchable, stage]}>
        {poster && (
          <Animated.View style={[styles.cover, cover]}>
            <img src={poster} alt="" decoding="sync" style={{ ...posterStyle, ...target }} />
          </Animated.View>
        )}
        <Animated.View style={[StyleSheet.absoluteFill, pages]}>{children}</Animated.View>
      </Animated.View>
    </>
  );
}

const posterStyle: CSSProperties = { objectFit: 'cover' };

const styles = StyleSheet.create({
  backdrop: { backgroundColor: '#000', inset: 0, position: 'absolute' },
  cover: { alignItems: 'center', inset: 0, justifyContent: 'center', position: 'absolute' },
  untouchable: { pointerEvents: 'none' },
});
