/*
 * Repeats a login with the credentials from the previous screen plus the code typed here. The
 * button and the keyboard's "go" key share one `submit`, which runs `signIn`. That either puts a
 * message under the field and stays, or hands over to `goToHome`. The password is kept in the
 * props alone, and the code in this component's state.
 */
import { useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet, View } from 'react-native';
import { login } from '@/actions/remote/session';
import { FloatingTextInput, type FloatingTextInputHandle } from '@/components/form/FloatingTextInput';
import { SignInFrame } from '@/components/sign_in/SignInFrame';
import { SignInHeading } from '@/components/sign_in/SignInHeading';
import { SubmitButton } from '@/components/sign_in/SubmitButton';
import { useFocusAfterEnter } from '@/hooks/use_focus_after_enter';
import { useSubmit } from '@/hooks/use_submit';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import type { ApiClientConfig } from '@/types/config';
import { getErrorMessage } from '@/utils/server/client_error';
import { toPlainDigits } from '@/utils/text/digits';
import { Shield } from './Shield';

interface Props {
  componentId: string;
  config: ApiClientConfig;
  /** The login and password from the previous screen. */
  loginId: string;
  password: string;
  serverDisplayName: string;
  serverUrl: string;
  /** Finishes signing in. `error` means that the server's data is still incomplete. */
  goToHome: (error?: unknown) => void;
}

/** Asks for the code from an authenticator app, and repeats the login with it. */
export function MFA({ componentId, serverUrl, goToHome, ...credentials }: Props) {
  // `credentials` holds all props that aren't named above, and goes to `login` as a whole.
  const intl = useIntl();
  const [token, setToken] = useState('');
  const [error, setError] = useState('');
  const signIn = async () => {
    // Digits are converted before spaces are removed, so "246 810" is sent as "246810".
    const mfaToken = toPlainDigits(token).replace(/\s/g, ''); // authenticator apps show "246 810"
    // The button is enabled by any text, even a single space, and the keyboard can submit an empty
    // field. Both end here without a request.
    if (!mfaToken) {
      setError(intl.formatMessage(TOKEN_MISSING));
      return;
    }
    // Removes the message of the previous attempt while the new one is running.
    setError('');
    const result = await login(serverUrl, { ...credentials, mfaToken });
    // An error alone doesn't keep the user here. If the login itself hasn't failed, the error is
    // passed on to `goToHome`.
    if (result.failed && result.error) setError(getErrorMessage(result.error, intl));
    else goToHome(result.error);
  };
  const { isBusy, submit } = useSubmit(signIn, [token]);
  const field = useRef<FloatingTextInputHandle>(null);
  useFocusAfterEnter(field);
  return (
    <SignInFrame componentId={componentId} keyboardRatio={2}>
      <View style={styles.picture}>
        <Shield />
      </View>
      <SignInHeading title={TITLE} text={EXPLANATION} />
      <FloatingTextInput
        ref={field}
        autoCapitalize="none"
        autoComplete="one-time-code"
        autoCorrect={false}
        error={error}
        keyboardType="numeric"
        label={intl.formatMessage(TITLE)}
        onChangeText={(text) => {
          // Keeps the text as typed, spaces included, since cleaning happens on submit. The old
          // message goes at the first change, as it was about another code.
          setToken(text);
          setError('');
        }}
        onSubmitEditing={submit}
        returnKeyType="go"
        spellCheck={false}
        testID="login_mfa.input"
        theme={useTheme()}
        value={token}
      />
      <SubmitButton
        disabled={!token}
        isBusy={isBusy}
        onPress={submit}
        style={styles.button}
        testID="login_mfa.submit"
        text={intl.formatMessage(PROCEED)}
      />
    </SignInFrame>
  );
}

/**
 * Serves as both the screen's heading and the label of the field.
 */
const TITLE = { id: t('login_mfa.token'), defaultMessage: 'Enter MFA Token' };
const EXPLANATION = {
  id: t('login_mfa.enterToken'),
  defaultMessage: "To complete the sign in process, please enter the code from your mobile device's authenticator app.",
};
const TOKEN_MISSING = { id: t('login_mfa.tokenReq'), defaultMessage: 'Please enter an MFA token' };
const PROCEED = { id: t('mobile.components.select_server_view.proceed'), defaultMessage: 'Proceed' };

const styles = StyleSheet.create({
  picture: { alignItems: 'center', marginBottom: 56 },
  button: { marginTop: 32 },
});
