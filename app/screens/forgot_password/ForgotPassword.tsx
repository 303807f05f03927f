import { useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet } from 'react-native';
import { sendPasswordResetEmail } from '@/actions/remote/session';
import { FloatingTextInput } from '@/components/form/FloatingTextInput';
import { SignInFrame } from '@/components/sign_in/SignInFrame';
import { SignInHeading } from '@/components/sign_in/SignInHeading';
import { SubmitButton } from '@/components/sign_in/SubmitButton';
import { useSubmit } from '@/hooks/use_submit';
import { t } from '@/i18n/messages';
import { popTopScreen } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { isEmail } from '@/utils/text/text';
import { ResetLinkSent } from './ResetLinkSent';

interface Props {
  componentId: string;
  serverUrl: string;
}

/** Asks the server to mail a link for setting a new password. */
export function ForgotPassword({ componentId, serverUrl }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  const [email, setEmail] = useState('');
  const [error, setError] = useState('');
  const [isSent, setSent] = useState(false);
  const send = async () => {
    if (!isEmail(email)) {
      setError(intl.formatMessage(NO_EMAIL));
      return;
    }
    setError('');
    const { status } = await sendPasswordResetEmail(serverUrl, email);
    if (status === 'OK') setSent(true);
    else setError(intl.formatMessage(NOT_SENT));
  };
  const { isBusy, submit } = useSubmit(send, [email]);
  if (isSent) {
    return (
      <SignInFrame componentId={componentId}>
        <ResetLinkSent email={email} onReturn={() => void popTopScreen(componentId)} />
      </SignInFrame>
    );
  }
  return (
    <SignInFrame componentId={componentId}>
      <SignInHeading title={RESET} text={EXPLANATION} />
      <FloatingTextInput
        autoCapitalize="none"
        autoComplete="email"
        autoCorrect={false}
        error={error}
        keyboardType="email-address"
        label={intl.formatMessage({ id: t('login.email'), defaultMessage: 'Email' })}
        onChangeText={(text) => {
          setEmail(text);
          setError('');
        }}
        onSubmitEditing={submit}
        returnKeyType="next"
        spellCheck={false}
        testID="forgot.password.email"
        theme={theme}
        value={email}
      />
      <SubmitButton
        disabled={!email}
        isBusy={isBusy}
        onPress={submit}
        style={styles.button}
        testID="forgot.password.button"
        text={intl.formatMessage(RESET)}
      />
    </SignInFrame>
  );
}

const RESET = { id: t('password_send.reset'), defaultMessage: 'Reset Your Password' };
const EXPLANATION = {
  id: t('password_send.description'),
  defaultMessage: 'To reset your password, enter the email address you used to sign up',
};
const NO_EMAIL = { id: t('password_send.error'), defaultMessage: 'Please enter a valid email address.' };
const NOT_SENT = {
  id: t('password_send.generic_error'),
  defaultMessage: 'We were unable to send you a reset password link. Please contact your System Admin for assistance.',
};

const styles = StyleSheet.create({ button: { marginTop: 32 } });
