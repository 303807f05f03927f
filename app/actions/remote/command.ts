import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import type { AppCommandParser } from '@/actions/app_command/app_command_parser';
import { attempt, attemptLocally } from '@/actions/attempt';
import { notePlace } from '@/actions/local/place';
import { AppCallResponseTypes } from '@/constants/apps';
import { getChannelById } from '@/database/queries/channel';
import { getConfigValue } from '@/database/queries/config';
import { getCurrentTeamId } from '@/database/queries/system';
import { t } from '@/i18n/messages';
import { AppsManagerSingleton } from '@/managers/apps_manager';
import { IntegrationsManagerSingleton } from '@/managers/integrations_manager';
import { matchDeepLink } from '@/navigation/deep_link';
import { showAppForm } from '@/navigation/navigation';
import type { AppCallResponse } from '@/types/app';
import type { CommandArgs, CommandResponse } from '@/types/integration';
import { normalizeCommand, readCommands, readSuggestions } from '@/utils/integration/slash_command';
import { tryOpenURL, withServer } from '@/utils/url/url';
import { ensureString } from '@/utils/values';
import { appErrorText, doAppSubmit, postEphemeralCallResponseForCommandArgs } from './apps';
import { handleDeepLink } from './deep_link';

const { FORM, NAVIGATE, OK } = AppCallResponseTypes;

/** Sends a slash command to the app that offers it, or else to the server. */
export const executeCommand = (
  serverUrl: string,
  intl: IntlShape,
  { text, channelId, rootId = '' }: { text: string; channelId: string; rootId?: string },
) =>
  attempt('error on executeCommand', serverUrl, async ({ client, database }) => {
    const teamId = (await getChannelById(database, channelId))?.teamId || (await getCurrentTeamId(database));
    const place = { channel_id: channelId, team_id: teamId, root_id: rootId, parent_id: rootId };
    if (await areAppsThere(serverUrl, channelId)) {
      const { AppCommandParser } = await import('@/actions/app_command/app_command_parser');
      const parser = new AppCommandParser(serverUrl, intl, { channelId, teamId, rootId });
      if (parser.isAppCommand(text))
        return executeAppCommand(parser, text, { place, isStillThere: await notePlace(database) });
    }
    const data = await client.executeCommand(normalizeCommand(text), place);
    const triggerId = ensureString(data?.trigger_id);
    if (triggerId) IntegrationsManagerSingleton.getManager(serverUrl).setTriggerId(triggerId, place);
    return { data };
  });

/**
 * Whether the server has apps. Asks again if it seemed to have none: their plugin may have been missing for an update
 * when the channel opened, and no event tells that it is back.
 */
async function areAppsThere(serverUrl: string, channelId: string) {
  if (await AppsManagerSingleton.isAppsEnabled(serverUrl)) return true;
  await AppsManagerSingleton.fetchBindingsOnVisit(serverUrl, channelId);
  return AppsManagerSingleton.isAppsEnabled(serverUrl);
}

/** Sends a command to its app and handles the answer. Doesn't wait for the screens or links that the answer opens. */
export async function executeAppCommand(
  parser: AppCommandParser,
  text: string,
  { place, isStillThere }: { place: CommandArgs; isStillThere: () => Promise<boolean> },
): Promise<{ data: CommandResponse } | { error: Error }> {
  const { serverUrl, intl } = parser;
  const { creq, errorMessage } = await parser.composeCommandSubmitCall(text);
  if (!creq) return { error: new Error(errorMessage) };
  const { data: answer, error } = await doAppSubmit(serverUrl, creq, intl);
  if (error) return { error: new Error(appErrorText(intl, error)) };
  const { type, text: message, form, navigate_to_url: url } = answer;
  const tell = (response: AppCallResponse, said: string) =>
    postEphemeralCallResponseForCommandArgs(serverUrl, response, { message: said, args: place });
  if (type === OK && message) void tell(answer, message);
  if (type === FORM && form) void showAppForm(serverUrl, form, { context: creq.context, onSuccess: tell });
  if (type === NAVIGATE && url && (await isStillThere())) void handleGotoLocation(serverUrl, intl, url);
  return { data: {} };
}

/**
 * Fetches a team's commands.
 * @public
 */
export const fetchCommands = (serverUrl: string, teamId: string) =>
  attempt('error on fetchCommands', serverUrl, async ({ client }) => ({
    commands: readCommands(await client.getCommandsList(teamId)),
  }));

/** Suggests completions for a command that is being typed. */
export const fetchSuggestions = (
  serverUrl: string,
  text: string,
  { teamId, channelId, rootId }: { teamId: string; channelId: string; rootId?: string },
) =>
  attempt('error on fetchSuggestions', serverUrl, async ({ client }) => ({
    suggestions: readSuggestions(
      await client.getCommandAutocompleteSuggestionsList(text, teamId, { channelId, rootId }),
    ),
  }));

/**
 * Opens the address that a command or an app sends the user to: in this app if it belongs to a chat server, else in the
 * browser.
 */
export const handleGotoLocation = (serverUrl: string, intl: IntlShape, location: string) =>
  attemptLocally('error on handleGotoLocation', serverUrl, async ({ database }) => {
    const link = matchDeepLink(location, serverUrl, await getConfigValue(database, 'SiteURL'));
    if (link?.url) void handleDeepLink(link.url, { intl, location });
    else
      tryOpenURL(withServer(location, serverUrl), {
        onError: () => Alert.alert(intl.formatMessage(LINK_ERROR), intl.formatMessage(NOT_FOUND)),
      });
    return { data: true };
  });

const LINK_ERROR = { id: t('mobile.server_link.error.title'), defaultMessage: 'Link Error' };
const NOT_FOUND = {
  id: t('mobile.server_link.error.text'),
  defaultMessage: 'The link could not be found on this server.',
};
