/*
 * Draws a box with an optional glyph, a message and further children, centred in a layer as wide
 * as its parent. It neither times nor animates itself: the parent shows and hides it through
 * `animatedStyle`. The layer lets touches pass beside the box.
 */
import type { ReactNode } from 'react';
import { type StyleProp, Text, type TextStyle, View, type ViewStyle } from 'react-native';
import type { GlyphName } from '@/constants/glyphs';
import { FLOATING_EDGE } from '@/constants/view';
import { useIsTablet, useWindowDimensions } from '@/hooks/device';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { colouredText, isDark } from '@/utils/theme/color';

interface Props {
  message?: string;
  iconName?: GlyphName;
  /** Drawn after the message. */
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
  /**
   * Applies to the glyph as well as the message, so one colour changes both.
   */
  textStyle?: StyleProp<TextStyle>;
  /** The style of the layer that centres the toast. It must set `opacity`, since the toast is invisible by default. */
  animatedStyle?: StyleProp<ViewStyle>;
}

/**
 * A minimum: a message of several lines makes the toast taller.
 */
export const TOAST_HEIGHT = 56;
/** The space that stays free beside the toast, left and right together. */
const MARGIN = 40;

export function Toast({ message, iconName, children, style, textStyle, animatedStyle }: Props) {
  const styles = getStyleSheet(useTheme());
  const { height, width } = useWindowDimensions();
  // The smallest of height, width and this limit counts, so turning a phone keeps the width: 390
  // by 844 gives 390 - 40 = 350 either way. A tablet of 768 by 1024 gives 484 - 40 = 444.
  const widest = useIsTablet() ? 484 : 400;
  return (
    <View pointerEvents="box-none" role="alert" style={[styles.layer, animatedStyle]}>
      <View style={[styles.toast, { width: Math.min(height, width, widest) - MARGIN }, style]}>
        {iconName && <GlimmarkIcon name={iconName} size={18} style={[styles.glyph, textStyle]} />}
        {Boolean(message) && (
          <Text style={[styles.message, textStyle]} testID="toast.message">
            {message}
          </Text>
        )}
        {children}
      </View>
    </View>
  );
}

/**
 * The message's `flex: 1` takes the free width, which moves the children to the far end.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonColor, onlineIndicator }) => ({
  layer: { alignItems: 'center', opacity: 0, width: '100%' },
  toast: {
    ...FLOATING_EDGE,
    alignItems: 'center',
    backgroundColor: colouredText(onlineIndicator, isDark(buttonColor) ? '#fff' : '#000'),
    borderRadius: 8,
    boxShadow: '0 4px 6px rgba(0, 0, 0, 0.12)',
    flexDirection: 'row',
    gap: 10,
    minHeight: TOAST_HEIGHT,
    paddingHorizontal: 16,
    paddingVertical: 8,
  },
  glyph: { color: buttonColor },
  message: { ...typography('Body', 100, 'SemiBold'), color: buttonColor, flex: 1 },
}));
