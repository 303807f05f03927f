/*
 * Draws the link for a forgotten password, or nothing if the server's configuration rules it out.
 * A press opens the server's own page if one is configured, and otherwise the app's screen for
 * resetting.
 */
import { Pressable, StyleSheet } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { Screens } from '@/constants';
import { t } from '@/i18n/messages';
import { goToScreen } from '@/navigation/navigation';
import { loginAnimationOptions } from '@/navigation/navigation_options';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiClientConfig } from '@/types/config';
import { tryOpenURL } from '@/utils/url/url';

/** Shown only if the server stores the passwords itself and lets users reset them. */
export function ForgotPasswordLink({ config, serverUrl }: { config: ApiClientConfig; serverUrl: string }) {
  const theme = useTheme();
  const { EnableSignInWithEmail, EnableSignInWithUsername, ForgotPasswordLink: link } = config;
  // The configuration holds strings, so `'false'` would count as true without the comparison. A
  // missing value counts as off.
  const hasPasswords = EnableSignInWithEmail === 'true' || EnableSignInWithUsername === 'true';
  // Here the default is the reverse: only an explicit `'false'` hides the link, and a missing
  // value leaves it visible.
  if (!hasPasswords || config.PasswordEnableForgotLink === 'false') return null;

  const open = () => {
    // An empty address counts as none and leads to the app's own screen.
    if (link) tryOpenURL(link);
    else
      void goToScreen(Screens.FORGOT_PASSWORD, '', {
        passProps: { serverUrl, theme },
        options: loginAnimationOptions(),
      });
  };
  return (
    <Pressable
      accessibilityRole="link"
      onPress={open}
      style={dimsOnPress(styles.link)}
      testID="login_form.forgot_password.button"
    >
      <FormattedText
        id={t('login.forgot')}
        defaultMessage="Forgot your password?"
        style={[styles.text, { color: theme.buttonBg }]}
      />
    </Pressable>
  );
}

/**
 * `alignSelf` limits the pressable area to the width of the text, and the minimum height keeps it
 * easy to hit.
 */
const styles = StyleSheet.create({
  link: { alignSelf: 'flex-start', justifyContent: 'center', minHeight: 40 },
  text: typography('Body', 100, 'SemiBold'),
});
