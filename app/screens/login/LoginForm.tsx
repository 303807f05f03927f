/*
 * Collects a login id and a password and signs in with them. The values and the error live here,
 * and the two fields only show them and report edits. Submitting ends in one of three ways: the
 * screen for a further token, an error under the password, or the home screen. A device's managed
 * configuration can fill in the id beforehand.
 */
import { useManagedConfig } from '@platform/device/managed_config';
import { useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet, View } from 'react-native';
import { login } from '@/actions/remote/session';
import { FloatingTextInput, type FloatingTextInputHandle } from '@/components/form/FloatingTextInput';
import { openHome } from '@/components/sign_in/open_home';
import { SubmitButton } from '@/components/sign_in/SubmitButton';
import { Screens } from '@/constants';
import { useSubmit } from '@/hooks/use_submit';
import { t } from '@/i18n/messages';
import type { LaunchOptions } from '@/navigation/launch_options';
import { goToScreen } from '@/navigation/navigation';
import { loginAnimationOptions } from '@/navigation/navigation_options';
import { useTheme } from '@/theme/theme_context';
import type { ApiClientConfig } from '@/types/config';
import { toSmallLetters } from '@/utils/text/latinise';
import { ForgotPasswordLink } from './ForgotPasswordLink';
import { PasswordField } from './PasswordField';
import { asksForToken, getLoginErrorMessage, loginIdLabel } from './sign_in';

interface Props {
  config: ApiClientConfig;
  launch: LaunchOptions;
  serverDisplayName: string;
  serverUrl: string;
}

export function LoginForm({ config, launch, serverDisplayName, serverUrl }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  const managed = useManagedConfig();
  const passwordField = useRef<FloatingTextInputHandle>(null);
  // Undefined means that the user hasn't typed yet, and only then does the managed name show. An
  // emptied field holds `''`, which `??` keeps, so the name doesn't come back while the user is
  // deleting it.
  const [typedId, setTypedId] = useState<string>();
  const loginId = typedId ?? managed.username ?? '';
  const [password, setPassword] = useState('');
  const [error, setError] = useState('');

  // Both the direct sign-in and the token screen finish through this function, so the launch
  // options are handled alike.
  const goToHome = (failure?: unknown) => void openHome(launch, serverUrl, failure);
  const signIn = async () => {
    setError('');
    const server = { config, serverDisplayName };
    // The server gets the id in small letters, while the field and the token screen keep it as
    // typed.
    const result = await login(serverUrl, { ...server, loginId: toSmallLetters(loginId), password });
    // Must come before the check for failure, so that a request for a token isn't shown as an
    // error. The password goes along because the token screen has to sign in again with it.
    if (asksForToken(result)) {
      const props = { ...server, goToHome, loginId, password, serverUrl, theme };
      await goToScreen(Screens.MFA, '', { passProps: props, options: loginAnimationOptions() });
    } else if (result.failed && result.error) setError(getLoginErrorMessage(result.error, intl));
    else goToHome(result.error);
  };
  const { isBusy, submit } = useSubmit(signIn, [loginId, password]);
  // Wraps a setter so that any edit also removes the last error, which no longer fits what is
  // typed.
  const edit = (set: (text: string) => void) => (text: string) => {
    set(text);
    setError('');
  };
  // The id field gets a blank as its error, which marks it without text; the message itself stands
  // once, under the password. The submit behaviour keeps the keyboard up while the focus moves to
  // the password.
  return (
    <View style={styles.form}>
      <FloatingTextInput
        autoCapitalize="none"
        autoComplete="username"
        autoCorrect={false}
        containerStyle={styles.loginId}
        error={error && ' '}
        keyboardType="email-address"
        label={loginIdLabel(config, intl)}
        onChangeText={edit(setTypedId)}
        onSubmitEditing={() => passwordField.current?.focus()}
        returnKeyType="next"
        showErrorIcon={false}
        spellCheck={false}
        submitBehavior="submit"
        testID="login_form.username.input"
        theme={theme}
        value={loginId}
      />
      <PasswordField
        ref={passwordField}
        error={error}
        onChangeText={edit(setPassword)}
        onSubmitEditing={submit}
        value={password}
      />
      <ForgotPasswordLink config={config} serverUrl={serverUrl} />
      <SubmitButton
        disabled={!loginId || !password}
        isBusy={isBusy}
        onPress={submit}
        style={styles.button}
        testID="login_form.signin.button"
        text={intl.formatMessage(isBusy ? SIGNING_IN : SIGN_IN)}
      />
    </View>
  );
}

/**
 * The button's text switches between these two with `isBusy`.
 */
const SIGN_IN = { id: t('login.signIn'), defaultMessage: 'Log In' };
const SIGNING_IN = { id: t('login.signingIn'), defaultMessage: 'Logging In' };

const styles = StyleSheet.create({
  form: { marginBottom: 24 },
  loginId: { marginBottom: 24 },
  button: { marginTop: 16 },
});
