/*
 * Draws the states of a sign-in through another service: waiting for its page, signed in, and
 * failed. The views keep no state; `SSO` chooses one and passes the error text and the function
 * that starts a new attempt. They share one style sheet, made from the theme.
 */
import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { Loading } from '@/components/Loading';
import { SubmitButton } from '@/components/sign_in/SubmitButton';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

/**
 * `SSO` passes `retry` only once the user has come back without a session. While the page is still
 * open there is no button, so no second attempt can be started from here.
 */
export function AuthRedirect({ retry }: { retry?: () => void }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.status} testID="mobile.oauth.switch_to_browser">
      <FormattedText
        accessibilityRole="header"
        id={t('mobile.oauth.switch_to_browser.title')}
        defaultMessage="Redirecting..."
        style={styles.title}
      />
      <FormattedText
        id={t('mobile.oauth.switch_to_browser')}
        defaultMessage="You are being redirected to your login provider"
        style={styles.text}
      />
      {retry && <RetryButton onPress={retry} />}
    </View>
  );
}

/**
 * Appears as soon as a link with a session has arrived, before the server has accepted it. If the
 * sign-in then fails, `AuthError` takes its place.
 */
export function AuthSuccess() {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.status}>
      <Loading />
      <FormattedText
        accessibilityRole="header"
        id={t('mobile.oauth.success.title')}
        defaultMessage="Authentication successful"
        style={styles.title}
      />
      <FormattedText
        id={t('mobile.oauth.success.description')}
        defaultMessage="Signing in now, just a moment..."
        style={styles.text}
      />
    </View>
  );
}

/**
 * `error` is already translated and may have a second line with an address, so it goes into a
 * plain `Text`. Here `retry` is required, as the attempt is over.
 */
export function AuthError({ error, retry }: { error: string; retry: () => void }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View role="alert" style={styles.status}>
      <FormattedText
        accessibilityRole="header"
        id={t('mobile.oauth.switch_to_browser.error_title')}
        defaultMessage="Sign in error"
        style={styles.title}
      />
      <Text style={[styles.text, styles.error]}>{error}</Text>
      <RetryButton onPress={retry} />
    </View>
  );
}

/**
 * Must be rendered as an element and not called as a function: it uses hooks, and `AuthRedirect`
 * shows it only at times, which would change the number of hooks there.
 */
const RetryButton = ({ onPress }: { onPress: () => void }) => (
  <SubmitButton
    onPress={onPress}
    style={getStyleSheet(useTheme()).button}
    testID="mobile.oauth.try_again"
    text={useIntl().formatMessage({ id: t('mobile.oauth.try_again'), defaultMessage: 'Try again' })}
  />
);

/**
 * `error` comes after `text` in the style array, so its typography wins while the alignment of
 * `text` stays.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  status: { alignItems: 'center' },
  title: { ...typography('Heading', 700), color: centerChannelColor, marginBottom: 4, textAlign: 'center' },
  text: { ...typography('Body', 100), color: changeOpacity(centerChannelColor, 0.72), textAlign: 'center' },
  error: typography('Body', 200),
  button: { marginTop: 25, width: 'auto' },
}));
