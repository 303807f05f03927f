import 'virtual:fonts.css';
import type { StyleProp, TextStyle } from 'react-native';
import { Pressable, StyleSheet, Text } from 'react-native';
import type { GlyphName } from '@/constants/glyphs';
import { glyphCharacter, ICON_FONT } from '@/utils/theme/icon_font';
import { makeStyleSheetFromSize } from './style_sheet';

interface Props {
  name: GlyphName;
  size?: number;
  color?: string;
  style?: StyleProp<TextStyle>;
  testID?: string;
  /** Makes a button of it, which needs a label. */
  onPress?: () => void;
  accessibilityLabel?: string;
}

/**
 * A glyph of the icon font. It keeps its size where texts are larger. Screen readers skip it, unless it has a label.
 */
export function GlimmarkIcon({ name, size = 12, color, style, testID, onPress, accessibilityLabel }: Props) {
  const look = [getSizes(size).glyph, color ? { color } : null, style, styles.font];
  if (onPress) {
    return (
      <Pressable accessibilityRole="button" accessibilityLabel={accessibilityLabel} onPress={onPress} testID={testID}>
        <Text aria-hidden selectable={false} style={look}>
          {glyphCharacter(name)}
        </Text>
      </Pressable>
    );
  }
  const reading = accessibilityLabel ? ({ role: 'img', accessibilityLabel } as const) : { 'aria-hidden': true };
  return (
    <Text {...reading} selectable={false} style={look} testID={testID}>
      {glyphCharacter(name)}
    </Text>
  );
}

const getSizes = makeStyleSheetFromSize((size) => ({ glyph: { fontSize: `${size}px` } }));

/** Over the given style, which may be a text's. */
const styles = StyleSheet.create({
  font: { fontFamily: ICON_FONT, fontStyle: 'normal', fontWeight: 'normal' },
});
