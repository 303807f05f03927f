import { useIntl } from 'react-intl';
import { Alert, Text } from 'react-native';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { tryOpenURL } from '@/utils/url/url';

/** A link within a text. */
export function AboutLink({ url, text }: { url: string; text: string }) {
  const { formatMessage } = useIntl();
  const { linkColor } = useTheme();
  const alertFailure = () =>
    Alert.alert(
      formatMessage({ id: t('settings.link.error.title'), defaultMessage: 'Error' }),
      formatMessage({ id: t('settings.link.error.text'), defaultMessage: 'Unable to open the link.' }),
    );
  const open = usePreventDoubleTap(() => tryOpenURL(url, { onError: alertFailure }));
  return (
    <Text role="link" onPress={open} style={{ color: linkColor, textDecorationLine: 'underline' }}>
      {text}
    </Text>
  );
}
