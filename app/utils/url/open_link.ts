import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { t } from '@/i18n/messages';
import { tryOpenURL } from './url';

/** Opens an address outside the app, or alerts that it can't be opened. */
export const openLinkOrAlert = (intl: IntlShape, url: string) =>
  tryOpenURL(url, { onError: () => alertLinkFailure(intl) });

function alertLinkFailure(intl: IntlShape) {
  const title = { id: t('mobile.link.error.title'), defaultMessage: 'Error' };
  const text = { id: t('mobile.link.error.text'), defaultMessage: 'Unable to open the link.' };
  Alert.alert(intl.formatMessage(title), intl.formatMessage(text));
}
