import { useRef } from 'react';
import { useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { t } from '@/i18n/messages';

const TITLE = { id: t('mobile.message_length.title'), defaultMessage: 'Message Length' };
const TOO_LONG = {
  id: t('mobile.message_length.message'),
  defaultMessage: 'Your current message is too long. Current character count: {count}/{max}',
};

/**
 * Returns a function that shows an alert when the text becomes longer than `max`. It alerts again only after the text
 * was short enough in between.
 */
export function useLengthAlert(max: number) {
  const { formatMessage } = useIntl();
  const hasWarned = useRef(false);
  return (text: string) => {
    const count = text.trim().length;
    if (count > max && !hasWarned.current) Alert.alert(formatMessage(TITLE), formatMessage(TOO_LONG, { count, max }));
    hasWarned.current = count > max;
  };
}
