/*
 * Draws a button of the call's controls as a circle with a glyph and a label below it. Whether
 * `isOn` is given decides if it acts as a plain button or as a switch with a pressed state and a
 * double tap guard. The circle's background is layered: the default, then `fill`, then the style
 * for a switch that is on, where the later one wins. Orientation changes sizes and widths only.
 */
import type { ReactElement } from 'react';
import { Pressable, View } from 'react-native';
import { makeCallsTheme } from '@/calls/utils/theme';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { Preferences } from '@/constants';
import type { GlyphName } from '@/constants/glyphs';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  /**
   * A name is drawn here in the size and colour that suit the state. An element is shown as it is,
   * so its caller has to choose both, as `MuteButton` does.
   */
  glyph: GlyphName | ReactElement;
  label: { id: string; defaultMessage: string };
  onPress: () => void;
  isLandscape: boolean;
  /** If it is given, the button is a switch. */
  isOn?: boolean;
  /**
   * Each value is also the name of a style, looked up by `styles[fill]`, so a new colour needs a
   * style of the same name.
   */
  fill?: 'red' | 'green' | 'grey';
  disabled?: boolean;
}

export function RoundButton({ glyph, label, onPress, isLandscape, isOn, fill, disabled }: Props) {
  const styles = getStyleSheet(useTheme());
  // Called for plain buttons too, because hooks must run in the same order in every render; the
  // choice is made at the `Pressable`. The arrow function keeps the press event from reaching
  // `onPress`.
  const toggle = usePreventDoubleTap(() => onPress());
  return (
    <Pressable
      role="button"
      aria-pressed={isOn}
      disabled={disabled}
      onPress={isOn === undefined ? () => onPress() : toggle}
      style={dimsOnPress([styles.button, isLandscape ? styles.gathered : styles.spread])}
    >
      <View style={[styles.circle, isLandscape && styles.smallCircle, fill && styles[fill], isOn && styles.on]}>
        {typeof glyph === 'string' ? (
          <GlimmarkIcon name={glyph} size={isLandscape ? 28 : 32} style={isOn ? styles.glyphOn : styles.glyph} />
        ) : (
          glyph
        )}
      </View>
      <FormattedText {...label} numberOfLines={2} style={styles.label} />
    </Pressable>
  );
}

/**
 * In a row 400px wide, `spread` gives 20%, which is 80px, until `textSized(55)` is more than that.
 */
const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  button: { alignItems: 'center', gap: 6 },
  spread: { width: `max(20%, ${textSized(55)})` },
  gathered: { flexBasis: `max(92px, ${textSized(55)})`, flexShrink: 1 },
  circle: {
    alignItems: 'center',
    backgroundColor: changeOpacity(theme.buttonColor, 0.08),
    borderRadius: 30,
    height: 60,
    justifyContent: 'center',
    width: 60,
  },
  smallCircle: { height: 52, width: 52 },
  red: { backgroundColor: Preferences.THEMES.denim.dndIndicator },
  green: { backgroundColor: theme.onlineIndicator },
  grey: { backgroundColor: changeOpacity(theme.buttonColor, 0.12) },
  on: { backgroundColor: 'white' },
  glyph: { color: theme.buttonColor },
  glyphOn: { color: makeCallsTheme(theme).callsBg },
  label: {
    ...typography('Body', 75, 'SemiBold'),
    color: theme.buttonColor,
    hyphens: 'auto',
    maxWidth: '100%',
    textAlign: 'center',
  },
}));
