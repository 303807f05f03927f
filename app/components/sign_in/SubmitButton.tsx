/*
 * Draws a full-width pressable whose look, test id and response to presses follow from `disabled`,
 * while `isBusy` only adds a spinner before the text. Since a busy button still calls `onPress`,
 * the caller has to cope with repeated presses.
 */
import { Pressable, type StyleProp, StyleSheet, Text, type ViewStyle } from 'react-native';
import { buttonBackgroundStyle, buttonTextStyle } from '@/components/button_styles';
import { Loading } from '@/components/Loading';
import { dimsOnPress } from '@/components/press_feedback';
import { useTheme } from '@/theme/theme_context';

interface Props {
  text: string;
  onPress: () => void;
  disabled?: boolean;
  /** Whether to show a spinner. The button can still be pressed. */
  isBusy?: boolean;
  style?: StyleProp<ViewStyle>;
  testID?: string;
}

/** The button at the end of a form. */
export function SubmitButton({ text, onPress, disabled = false, isBusy = false, style, testID }: Props) {
  const theme = useTheme();
  // Background and text get the same type, so that they change together.
  const type = disabled ? 'disabled' : 'default';
  // The caller's `style` stands last and therefore wins over the others.
  const background = [buttonBackgroundStyle(theme, { size: 'lg', type }), styles.button, style];
  return (
    <Pressable
      accessibilityRole="button"
      disabled={disabled}
      onPress={onPress}
      style={dimsOnPress(background)}
      testID={disabled ? `${testID}.disabled` : testID}
    >
      {isBusy && <Loading color={theme.buttonColor} size="small" />}
      <Text style={buttonTextStyle(theme, { size: 'lg', type })}>{text}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({ button: { flexDirection: 'row', gap: 10, width: '100%' } });
