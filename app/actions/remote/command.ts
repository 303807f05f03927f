import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { attempt, attemptLocally } from '@/actions/attempt';
import { getChannelById } from '@/database/queries/channel';
import { getConfigValue } from '@/database/queries/config';
import { getCurrentTeamId } from '@/database/queries/system';
import { t } from '@/i18n/messages';
import { IntegrationsManagerSingleton } from '@/managers/integrations_manager';
import { matchDeepLink } from '@/navigation/deep_link';
import { normalizeCommand, readSuggestions } from '@/utils/slash_command';
import { tryOpenURL } from '@/utils/url';
import { ensureString } from '@/utils/values';
import { handleDeepLink } from './deep_link';

/** Has the server run a text that begins with a slash. */
export const executeCommand = (serverUrl: string, text: string, channelId: string, rootId = '') =>
  attempt('error on executeCommand', serverUrl, async ({ client, database }) => {
    const teamId = (await getChannelById(database, channelId))?.teamId || (await getCurrentTeamId(database));
    const place = { channel_id: channelId, team_id: teamId, root_id: rootId, parent_id: rootId };
    const data = await client.executeCommand(normalizeCommand(text), place);
    const triggerId = ensureString(data?.trigger_id);
    if (triggerId) IntegrationsManagerSingleton.getManager(serverUrl).setTriggerId(triggerId);
    return { data };
  });

/** What may come next in a command that is being typed. */
export const fetchSuggestions = (serverUrl: string, text: string, teamId: string, channelId: string, rootId?: string) =>
  attempt('error on fetchSuggestions', serverUrl, async ({ client }) => ({
    suggestions: readSuggestions(await client.getCommandAutocompleteSuggestionsList(text, teamId, channelId, rootId)),
  }));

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
