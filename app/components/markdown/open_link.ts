import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { handleDeepLink } from '@/actions/remote/deep_link';
import { t } from '@/i18n/messages';
import { matchDeepLink } from '@/navigation/deep_link';
import { normalizeProtocol, tryOpenURL } from '@/utils/url';

/** Opens a link of a message: inside the app where it names a place on a chat server, else outside. */
export async function openLink(href: string, serverUrl: string, siteUrl: string | undefined, intl: IntlShape) {
  const url = normalizeProtocol(href);
  if (!url) return;
  const inApp = matchDeepLink(url, serverUrl, siteUrl);
  if (inApp?.url && !(await handleDeepLink(inApp.url, intl)).error) return;
  tryOpenURL(inApp?.url ?? url, () => alertLinkError(intl));
}

export const alertLinkError = ({ formatMessage }: IntlShape) =>
  Alert.alert(
    formatMessage({ id: t('mobile.link.error.title'), defaultMessage: 'Error' }),
    formatMessage({ id: t('mobile.link.error.text'), defaultMessage: 'Unable to open the link.' }),
  );
