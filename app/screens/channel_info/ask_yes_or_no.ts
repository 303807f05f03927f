/*
 * Asks a question in an alert with translated No and Yes buttons; only Yes calls onYes, while No
 * just closes the alert.
 */
import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { t } from '@/i18n/messages';

export function askYesOrNo(
  { formatMessage }: IntlShape,
  title: string,
  { question, onYes }: { question: string; onYes: () => unknown },
) {
  Alert.alert(title, question, [
    { text: formatMessage({ id: t('channel_info.alertNo'), defaultMessage: 'No' }), style: 'cancel' },
    { text: formatMessage({ id: t('channel_info.alertYes'), defaultMessage: 'Yes' }), onPress: onYes },
  ]);
}
