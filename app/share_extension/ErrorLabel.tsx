/*
 * Shows a warning as a glyph beside a text, both in the theme's error color. The role "alert" lets
 * a screen reader announce it when it appears.
 */
import { type StyleProp, Text, View, type ViewStyle } from 'react-native';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { SIDE_MARGIN } from './layout';

/**
 * `style` is applied after the row's own style, so a caller's margins win over the defaults.
 */
export function ErrorLabel({ text, style }: { text: string; style?: StyleProp<ViewStyle> }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View role="alert" style={[styles.row, style]}>
      <GlimmarkIcon name="alert-outline" size={12} style={styles.glyph} />
      <Text style={styles.text}>{text}</Text>
    </View>
  );
}

/**
 * `flex: 1` makes a long text wrap in the width that the glyph leaves.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ errorTextColor }) => ({
  row: { flexDirection: 'row', gap: 6, marginHorizontal: SIDE_MARGIN, marginTop: 8 },
  glyph: { color: errorTextColor, marginTop: 2 },
  text: { ...typography('Body', 75), color: errorTextColor, flex: 1 },
}));
