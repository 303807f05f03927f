/*
 * Draws a coloured box in a strip whose height changes gradually between nothing and the height of
 * the bar. The strip stays mounted in both states, so the height has a value to start from and the
 * live region exists before its text arrives. The children are mounted only while the strip is
 * visible, so they vanish at once when it begins to close.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { ANNOUNCEMENT_BAR_HEIGHT } from '@/constants/view';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized } from '@/theme/typography';

interface Props {
  isVisible: boolean;
  color?: string;
  children: ReactNode;
  testID?: string;
}

/** A line at the top of a screen. It takes no room while it isn't visible. */
export function BannerStrip({ isVisible, color, children, testID }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <View aria-live="polite" style={[styles.strip, isVisible && styles.open]} testID={testID}>
      <View style={[styles.box, { backgroundColor: color }]}>{isVisible && children}</View>
    </View>
  );
}

/**
 * `open` must follow `strip` in the style list for its height to win over 0. The box is 4 lower
 * than the open strip, which leaves room for its margins of 2 above and below.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ sidebarBg }) => ({
  strip: {
    backgroundColor: sidebarBg,
    height: 0,
    overflow: 'hidden',
    transitionDuration: '200ms',
    transitionProperty: 'height',
    zIndex: 1,
  },
  open: { height: textSized(ANNOUNCEMENT_BAR_HEIGHT) },
  box: {
    alignItems: 'center',
    borderRadius: 7,
    flexDirection: 'row',
    height: textSized(ANNOUNCEMENT_BAR_HEIGHT - 4),
    marginHorizontal: 8,
    marginVertical: 2,
    overflow: 'hidden',
    paddingHorizontal: 12,
  },
}));
