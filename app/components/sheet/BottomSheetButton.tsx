/*
 * Renders the footer of a bottom sheet: a dividing line, a button with an icon, a text or both,
 * and some space below. `disabled` blocks presses and also changes the look of button, text and
 * icon.
 */
import { Platform } from '@platform/react_native/platform';
import { Pressable, Text, View } from 'react-native';
import { buttonBackgroundStyle, buttonTextStyle } from '@/components/button_styles';
import { dimsOnPress } from '@/components/press_feedback';
import type { GlyphName } from '@/constants/glyphs';
import { useIsTablet, useSafeAreaInsets } from '@/hooks/device';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  text?: string;
  icon?: GlyphName;
  onPress?: () => void;
  disabled?: boolean;
  testID?: string;
}

export function BottomSheetButton({ text, icon, onPress, disabled = false, testID }: Props) {
  const theme = useTheme();
  const isTablet = useIsTablet();
  const { bottom } = useSafeAreaInsets();
  // On an iPhone with a bottom inset, that inset counts as space enough and nothing is added.
  // Everything else gets 20 below the button: Android, tablets even with an inset, and iPhones
  // whose inset is 0.
  const hasRoomBelow = Platform.OS === 'ios' && !isTablet && bottom > 0;
  const styles = getStyleSheet(theme);
  // The background and the text take their look from this one value, so they can't disagree.
  const type = disabled ? 'disabled' : 'default';
  return (
    <View style={styles.footer}>
      <View style={styles.line} />
      <View style={styles.sides}>
        <Pressable
          role="button"
          disabled={disabled}
          onPress={onPress}
          style={dimsOnPress([buttonBackgroundStyle(theme, { size: 'lg', type }), styles.button])}
          testID={testID}
        >
          {icon && <GlimmarkIcon name={icon} size={24} style={[styles.icon, disabled && styles.disabledIcon]} />}
          {Boolean(text) && <Text style={buttonTextStyle(theme, { size: 'lg', type })}>{text}</Text>}
        </Pressable>
      </View>
      <View style={{ height: hasRoomBelow ? 0 : 20 }} />
    </View>
  );
}

/**
 * The icon isn't covered by the button's text style, so it has its own colours here.
 * `disabledIcon` follows `icon` in the style list and replaces just the colour; the margins stay.
 */
const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  footer: { backgroundColor: theme.centerChannelBg },
  line: {
    backgroundColor: changeOpacity(theme.centerChannelColor, 0.08),
    height: 1,
    marginBottom: 20,
    marginHorizontal: -20, // reaches over the sheet's side padding
  },
  sides: { paddingHorizontal: 20 },
  button: { flexDirection: 'row' },
  icon: { color: theme.buttonColor, marginRight: 4, marginTop: -1 },
  disabledIcon: { color: changeOpacity(theme.centerChannelColor, 0.32) },
}));
