import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { attemptLocally } from '@/actions/attempt';
import { getConfigValue } from '@/database/queries/config';
import { t } from '@/i18n/messages';
import { matchDeepLink } from '@/navigation/deep_link';
import { tryOpenURL } from '@/utils/url';
import { handleDeepLink } from './deep_link';

/** Goes where a command or an app sends the user: in the app for a link into a chat server, else outside. */
export const handleGotoLocation = (serverUrl: string, intl: IntlShape, location: string) =>
  attemptLocally('error on handleGotoLocation', serverUrl, async ({ database }) => {
    const link = matchDeepLink(location, serverUrl, await getConfigValue(database, 'SiteURL'));
    if (link?.url) void handleDeepLink(link.url, intl, location);
    else tryOpenURL(location, () => Alert.alert(intl.formatMessage(LINK_ERROR), intl.formatMessage(NOT_FOUND)));
    return { data: true };
  });

const LINK_ERROR = { id: t('mobile.server_link.error.title'), defaultMessage: 'Link Error' };
const NOT_FOUND = {
  id: t('mobile.server_link.error.text'),
  defaultMessage: 'The link could not be found on this server.',
};
