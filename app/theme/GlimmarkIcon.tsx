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
  /** Turns the icon into a button, which needs an `accessibilityLabel`. */
  onPress?: () => void;
  accessibilityLabel?: string;
}

/**
 * Draws a glyph of the icon font. It doesn't grow with the text size. Screen readers skip it unless it has an
 * `accessibilityLabel`. It has a direction of its own because a glyph counts as a left-to-right letter: the first letter
 * of a text decides how that runs.
 */
export function GlimmarkIcon({ name, size = 12, color, style, testID, onPress, accessibilityLabel }: Props) {
  const look = [getSizes(size).glyph, color ? { color } : null, style, styles.font];
  if (onPress) {
    return (
      <Pressable accessibilityRole="button" accessibilityLabel={accessibilityLabel} onPress={onPress} testID={testID}>
        <Text aria-hidden dir="ltr" selectable={false} style={look}>
          {glyphCharacter(name)}
        </Text>
      </Pressable>
    );
  }
  const reading = accessibilityLabel ? ({ role: 'img', accessibilityLabel } as const) : { 'aria-hidden': true };
  return (
    <Text {...reading} dir="ltr" selectable={false} style={look} testID={testID}>
      {glyphCharacter(name)}
    </Text>
  );
}

const getSizes = makeStyleSheetFromSize((size) => ({ glyph: { fontSize: `${size}px` } }));

/** Comes last in `look`, since `style` may be a text's style with a font of its own. */
const styles = StyleSheet.create({
  font: { fontFamily: ICON_FONT, fontStyle: 'normal', fontWeight: 'normal' },
});
