import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { SubmitButton } from '@/components/sign_in/SubmitButton';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { largeTitle, typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { Inbox } from './Inbox';

/** The text doesn't tell whether there is an account with this address. */
export function ResetLinkSent({ email, onReturn }: { email: string; onReturn: () => void }) {
  const intl = useIntl();
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.column} testID="password_send.link.sent">
      <Inbox />
      <FormattedText
        accessibilityRole="header"
        id={t('password_send.link.title')}
        defaultMessage="Reset Link Sent"
        style={styles.title}
      />
      <FormattedText
        id={t('password_send.link')}
        defaultMessage="If the account exists, a password reset email will be sent to:"
        style={styles.text}
      />
      <Text style={styles.text}>{email}</Text>
      <SubmitButton
        onPress={onReturn}
        style={styles.button}
        testID="password_send.return"
        text={intl.formatMessage({ id: t('password_send.return'), defaultMessage: 'Return to Log In' })}
      />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  column: { alignItems: 'center' },
  title: {
    ...largeTitle,
    color: centerChannelColor,
    marginBottom: 12,
    marginTop: 12,
    textAlign: 'center',
  },
  text: {
    ...typography('Body', 200, 'SemiBold'),
    color: changeOpacity(centerChannelColor, 0.64),
    overflowWrap: 'anywhere',
    textAlign: 'center',
  },
  button: { marginTop: 32 },
}));
