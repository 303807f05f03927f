import { useState } from 'react';
import { StyleSheet } from 'react-native';

/** The styles of header and footer, which slide to their edges when hidden. Closing the gallery hides them. */
export function useGalleryControls(isClosing: boolean) {
  const [controlsHidden, setControlsHidden] = useState(false);
  const isAway = controlsHidden || isClosing;
  return {
    headerStyles: [styles.bar, styles.header, isAway && styles.headerAway],
    footerStyles: [styles.bar, styles.footer, isAway && styles.footerAway],
    setControlsHidden,
  };
}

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
  headerAway: { opacity: 0, transform: 'translateY(-100px)', visibility: 'hidden' },
  footerAway: { opacity: 0, transform: 'translateY(100px)', visibility: 'hidden' },
});
