import { useRef } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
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
  const intl = useIntl();
  const hasWarned = useRef(false);
  return (text: string) => {
    const count = text.trim().length;
    if (count > max && !hasWarned.current) alertTooLong(intl, { count, max });
    hasWarned.current = count > max;
  };
}

export const alertTooLong = ({ formatMessage }: IntlShape, lengths: { count: number; max: number }) =>
  Alert.alert(formatMessage(TITLE), formatMessage(TOO_LONG, lengths));
