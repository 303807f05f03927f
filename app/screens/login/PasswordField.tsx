/*
 * Wraps the shared text input as a password field with an eye button that shows or hides what is
 * typed. The text and the error belong to the parent, while visibility is kept here and starts as
 * hidden.
 */
import { type Ref, useState } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, StyleSheet } from 'react-native';
import { FloatingTextInput, type FloatingTextInputHandle } from '@/components/form/FloatingTextInput';
import { TouchMargin } from '@/components/TouchMargin';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { textSized } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

/**
 * `ref` is an ordinary prop here and reaches the input through the spread, which lets the form
 * move the focus to this field.
 */
interface Props {
  ref?: Ref<FloatingTextInputHandle>;
  value: string;
  error: string;
  onChangeText: (text: string) => void;
  onSubmitEditing: () => void;
}

export function PasswordField(props: Props) {
  const intl = useIntl();
  const theme = useTheme();
  // Local state: it is lost when the field unmounts, so the password is hidden again next time.
  const [isShown, setShown] = useState(false);
  // The label and the icon name what a press will do, not the current state: while the password is
  // visible they offer to hide it.
  const eye = (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={intl.formatMessage(isShown ? HIDE : SHOW)}
      onPress={() => setShown(!isShown)}
      testID="login_form.password.eye.button"
    >
      <TouchMargin size={8} />
      <GlimmarkIcon
        name={isShown ? 'eye-off-outline' : 'eye-outline'}
        size={20}
        color={changeOpacity(theme.centerChannelColor, 0.64)}
      />
    </Pressable>
  );
  // The caller's props are spread first, so the ones set below can't be overridden. Keyboard type
  // and secure entry change together, as both follow `isShown`.
  return (
    <FloatingTextInput
      {...props}
      autoCapitalize="none"
      autoComplete="current-password"
      autoCorrect={false}
      containerStyle={styles.field}
      endAdornment={eye}
      keyboardType={isShown ? 'visible-password' : 'default'}
      label={intl.formatMessage(PASSWORD)}
      returnKeyType="join"
      secureTextEntry={!isShown}
      spellCheck={false}
      testID="login_form.password.input"
      theme={theme}
    />
  );
}

/** With room for one line of error, so that the form doesn't jump. */
const styles = StyleSheet.create({ field: { minHeight: textSized(78) } });

const PASSWORD = { id: t('login.password'), defaultMessage: 'Password' };
const SHOW = { id: t('login.show_password'), defaultMessage: 'Show password' };
const HIDE = { id: t('login.hide_password'), defaultMessage: 'Hide password' };
