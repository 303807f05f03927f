/*
 * Joins two reasons for hiding, the gallery's own closing and the state behind
 * `setControlsHidden`, into one flag from which three lists of styles follow. The styles for being
 * away come last in their lists, so they override the resting ones.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { useSafeAreaInsets } from '@/hooks/device';
import { useDefaultHeaderHeight } from '@/hooks/header_height';

/**
 * The styles of header and footer, which slide to their edges when hidden. Closing the gallery hides them. The bars of
 * calls stay, and take the header's place.
 */
export function useGalleryControls(isClosing: boolean) {
  const [controlsHidden, setControlsHidden] = useState(false);
  const headerHeight = useDefaultHeaderHeight();
  const { top } = useSafeAreaInsets();
  // While the gallery closes, `setControlsHidden(false)` can't bring the bars back.
  const isAway = controlsHidden || isClosing;
  return {
    headerStyles: [styles.bar, styles.header, isAway && styles.headerAway],
    footerStyles: [styles.bar, styles.footer, isAway && styles.footerAway],
    callStyles: [styles.calls, { top: isAway ? top : headerHeight }],
    setControlsHidden,
  };
}

/**
 * The transition lists match by position: opacity takes 300 ms, transform and visibility 400 ms.
 * `visibility` turns to hidden only at the end, so a bar is seen sliding out and takes no presses
 * afterwards.
 */
const styles = StyleSheet.create({
  bar: {
    animationDuration: '300ms',
    animationKeyframes: { from: { opacity: 0 } },
    position: 'absolute',
    transitionDuration: '300ms, 400ms, 400ms',
    transitionProperty: 'opacity, transform, visibility',
    transitionTimingFunction: 'ease-in-out, cubic-bezier(0.33, 0.01, 0, 1), linear',
    width: '100%',
    zIndex: 1,
  },
  header: { top: 0 },
  footer: { bottom: 0 },
  calls: { position: 'absolute', transitionDuration: '300ms', transitionProperty: 'top', width: '100%', zIndex: 1 },
  headerAway: { opacity: 0, transform: 'translateY(-100px)', visibility: 'hidden' },
  footerAway: { opacity: 0, transform: 'translateY(100px)', visibility: 'hidden' },
});
