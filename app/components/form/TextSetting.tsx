/*
 * Draws a text field with an optional label above and its notes below. The text belongs to the
 * parent: `onChange` reports each edit, and `value` brings the result back. An error shows in
 * three places, as the border's colour, as `aria-invalid` and as a note in `Footer`, to which the
 * input refers by id. Capitals and corrections are turned off, so that the text stays as typed.
 */
import { Platform } from '@platform/react_native/platform';
import { useId } from 'react';
import { TextInput, type TextInputProps, View } from 'react-native';
import { partId } from '@/components/part_id';
import { getKeyboardAppearanceFromTheme, makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity, fieldFrame } from '@/utils/theme/color';
import { Footer, type FooterProps } from './Footer';
import { Label } from './Label';

interface Props extends FooterProps {
  label?: string;
  value: string;
  onChange: (value: string) => void;
  placeholder?: string;
  /**
   * If it isn't set, the label gets an asterisk and screen readers hear that the field is
   * required.
   */
  optional?: boolean;
  maxLength?: number;
  multiline?: boolean;
  keyboardType?: TextInputProps['keyboardType'];
  secureTextEntry?: boolean;
  testID?: string;
}

/** A text field in a form. */
export function TextSetting({ label, value, onChange, optional, keyboardType, testID, ...props }: Props) {
  // These are read but stay in `props`, because `Footer` needs `disabled` and `errorText` too.
  const { disabled = false, multiline = false, placeholder, errorText } = props;
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const footerId = useId();
  return (
    <View>
      {Boolean(label) && <Label label={label ?? ''} optional={optional} testID={testID} />}
      <TextInput
        aria-describedby={footerId}
        aria-invalid={Boolean(errorText)}
        aria-label={label || placeholder}
        aria-required={!optional}
        autoCapitalize="none"
        autoCorrect={false}
        editable={!disabled}
        keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
        keyboardType={keyboardFor(keyboardType)}
        maxLength={props.maxLength}
        multiline={multiline}
        onChangeText={onChange}
        placeholder={placeholder}
        placeholderTextColor={changeOpacity(theme.centerChannelColor, 0.5)}
        secureTextEntry={props.secureTextEntry}
        style={[
          styles.input,
          multiline && styles.multiline,
          Boolean(errorText) && styles.faulty,
          disabled && styles.disabled,
        ]}
        testID={partId(testID, 'input')}
        value={value}
      />
      <Footer {...props} id={footerId} />
    </View>
  );
}

/** The "numeric" keyboard has only digits. Android's "decimal-pad" has a minus sign, but that of iOS hasn't. */
function keyboardFor(type: Props['keyboardType']) {
  // The platforms differ for two types only. 'numeric' becomes 'decimal-pad' on Android and
  // 'default' elsewhere, so that a minus sign can be typed; 'url' becomes 'default' on Android.
  // Other types, and undefined, pass through unchanged.
  const isAndroid = Platform.OS === 'android';
  if (type === 'numeric') return isAndroid ? 'decimal-pad' : 'default';
  return type === 'url' && isAndroid ? 'default' : type;
}

/**
 * The last three entries are laid over `input` and replace single values of it: a minimum height
 * of 125 instead of 40, the border's colour, and the background. A field can be faulty and
 * disabled at once, as these two don't touch the same value.
 */
const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  input: {
    ...typography('Body', 100),
    backgroundColor: theme.centerChannelBg,
    borderColor: fieldFrame(theme.centerChannelColor),
    borderRadius: 4,
    borderWidth: 1,
    color: theme.centerChannelColor,
    minHeight: 40,
    outlineColor: theme.buttonBg,
    paddingHorizontal: 12,
    paddingVertical: 8,
  },
  multiline: { minHeight: 125 },
  faulty: { borderColor: theme.errorTextColor },
  disabled: { backgroundColor: changeOpacity(theme.centerChannelColor, 0.08) },
}));
