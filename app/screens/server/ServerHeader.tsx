import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { useIsTablet } from '@/hooks/device';
import { isRightToLeft } from '@/i18n/locale';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { largeTitle, typography } from '@/theme/typography';
import { SESSION_EXPIRED } from '@/utils/alerts';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  /** Whether the user already has another server. */
  isAdditional: boolean;
  /** Whether the server has ended the user's session, so that they have to sign in again. */
  isSessionOver?: boolean;
}

export function ServerHeader({ isAdditional, isSessionOver }: Props) {
  const styles = getStyleSheet(useTheme());
  const { locale } = useIntl();
  const title = [styles.title, !useIsTablet() && styles.narrow, isRightToLeft(locale) && styles.atRight];
  return (
    <View style={styles.header}>
      {isAdditional || isSessionOver ? (
        <FormattedText accessibilityRole="header" {...(isSessionOver ? SESSION_EXPIRED : ADD_SERVER)} style={title} />
      ) : (
        <>
          <FormattedText
            id={t('mobile.components.select_server_view.msg_welcome')}
            defaultMessage="Welcome"
            style={styles.welcome}
          />
          <FormattedText
            accessibilityRole="header"
            id={t('mobile.components.select_server_view.msg_connect')}
            defaultMessage="Let’s Connect to a Server"
            style={title}
          />
        </>
      )}
      <FormattedText
        id={t('mobile.components.select_server_view.msg_description')}
        defaultMessage="A server is your team's communication hub accessed using a unique URL"
        style={styles.description}
      />
    </View>
  );
}

const ADD_SERVER = { id: t('servers.create_button'), defaultMessage: 'Add a server' };

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => {
  const faint = changeOpacity(centerChannelColor, 0.64);
  return {
    header: { marginBottom: 32 },
    welcome: { ...typography('Heading', 400), color: faint },
    title: { ...largeTitle, color: centerChannelColor, letterSpacing: -1, marginVertical: 12 },
    narrow: { maxWidth: 300 },
    atRight: { alignSelf: 'flex-end' },
    description: { ...typography('Body', 200), color: faint },
  };
});
