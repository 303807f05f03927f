import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { showUnreadChannelsOnly } from '@/actions/local/channel';
import { Button } from '@/components/Button';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { ReadMessages } from './ReadMessages';

/** Shown when the unread filter is on and nothing is unread. */
export function EmptyUnreads() {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const serverUrl = useServerUrl();
  const text = {
    id: t('unreads.empty.paragraph'),
    defaultMessage: 'Turn off the unread filter to show all your channels.',
  };
  return (
    <View style={styles.container} testID="unreads.empty">
      <ReadMessages />
      <Text role="heading" aria-level={2} style={styles.title}>
        {formatMessage({ id: t('unreads.empty.title'), defaultMessage: 'No more unreads' })}
      </Text>
      <Text style={styles.text}>{formatMessage(text)}</Text>
      <Button
        theme={theme}
        size="lg"
        emphasis="tertiary"
        buttonType="inverted"
        text={formatMessage({ id: t('unreads.empty.show_all'), defaultMessage: 'Show all' })}
        onPress={() => showUnreadChannelsOnly(serverUrl, { onlyUnreads: false })}
        buttonContainerStyle={styles.button}
      />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ sidebarText }) => ({
  container: {
    alignItems: 'center',
    alignSelf: 'center',
    flexGrow: 1,
    justifyContent: 'center',
    maxWidth: 480,
    padding: 20,
  },
  title: { ...typography('Heading', 400, 'SemiBold'), color: sidebarText, marginTop: 24, textAlign: 'center' },
  text: { ...typography('Body', 200), color: sidebarText, marginTop: 4, textAlign: 'center' },
  button: { marginTop: 24 },
}));
