/** Opens links to chat servers, from inside and outside the app. */
import { Navigation } from '@platform/navigation/navigation';
import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { notePlace } from '@/actions/local/place';
import { DeepLink, Launch, Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { Database } from '@/database/objects/database';
import { getServer } from '@/database/queries/app/servers';
import { getCurrentUser, queryUsersByUsername } from '@/database/queries/user';
import { getIntlShape, t } from '@/i18n/messages';
import { parseDeepLink, serverAddressOf } from '@/navigation/deep_link';
import type { LaunchOptions, ParsedDeepLink } from '@/navigation/launch_options';
import { dismissAllModalsAndPopToRoot } from '@/navigation/navigation';
import { getThemeFromState } from '@/navigation/navigation_options';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { showPermalink } from '@/navigation/permalink';
import { addNewServer } from '@/navigation/server_modals';
import { getEndedSession } from '@/state/ended_session';
import { errorBadChannel, errorUnkownUser } from '@/utils/alerts';
import { logError } from '@/utils/log';
import { switchToChannelByName } from './channel_link';
import { switchToChannelById } from './channel_switch';
import { makeDirectChannel } from './direct_channel';
import { passGate, reachServer } from './gate';
import { fetchUsersByUsernames } from './user';

/** A permalink opens on top of these screens, without closing them first. */
const MAIN_SCREENS: readonly (string | undefined)[] = [
  Screens.HOME,
  Screens.CHANNEL,
  Screens.GLOBAL_THREADS,
  Screens.THREAD,
];

/**
 * Opens the channel or post that a link leads to, on any signed-in server. For an unknown server, offers to add it.
 * `asServer` accepts a plain server address as a link. `location` is only logged.
 */
export async function handleDeepLink(
  url: string,
  { intl, location, asServer = false }: { intl?: IntlShape; location?: string; asServer?: boolean } = {},
): Promise<{ error: boolean }> {
  const link = parseDeepLink(url, { asServer });
  if (!link.data) return { error: true };
  // What looks like a new server's address may be a page of a known server, or a mistyped link into it.
  if (link.type === DeepLink.Server && DatabaseManagerSingleton.isWithinServer(link.data.serverUrl))
    return { error: true };
  try {
    const serverUrl = DatabaseManagerSingleton.searchUrl(link.data.serverUrl);
    if (!serverUrl) {
      await passGate();
      await offerServer(link);
    } else if (await isOpen(serverUrl)) await follow(serverUrl, link, intl);
    return { error: false };
  } catch (error) {
    logError('Failed to open channel from deeplink', error, location);
    return { error: true };
  }
}

export function getLaunchPropsFromDeepLink(
  url: string,
  { coldStart = false }: { coldStart?: boolean } = {},
): LaunchOptions {
  const extra = parseDeepLink(url, { asServer: coldStart });
  const isInvalid = extra.type === DeepLink.Invalid;
  return { launchType: Launch.DeepLink, coldStart, extra, ...(isInvalid && { launchError: true }) };
}

export const alertInvalidDeepLink = (intl: IntlShape) =>
  Alert.alert(
    '',
    intl.formatMessage({
      id: t('mobile.deep_link.invalid'),
      defaultMessage: 'This link you are trying to open is invalid.',
    }),
  );

async function offerServer(link: ParsedDeepLink) {
  const serverUrl = serverAddressOf(link) ?? '';
  const ended = getEndedSession(serverUrl);
  const displayName = (await getServer(serverUrl))?.displayName;
  const server = { serverUrl, displayName, ...ended, isSessionOver: Boolean(ended) };
  if (NavigationStoreSingleton.getVisibleScreen() === Screens.SERVER) {
    Navigation.updateProps(Screens.SERVER, server);
  } else if (!NavigationStoreSingleton.getScreensInStack().includes(Screens.SERVER)) {
    await addNewServer(getThemeFromState(), { ...server, extra: link });
  }
}

/**
 * Switches to the server if needed. If the user doesn't unlock it, stays on the current server and resolves to false.
 */
async function isOpen(serverUrl: string): Promise<boolean> {
  const wasActive = serverUrl === (await DatabaseManagerSingleton.getActiveServerUrl());
  if (!(await reachServer(serverUrl, 'DeepLink'))) return false;
  return wasActive || NavigationStoreSingleton.waitUntilScreenHasLoaded(Screens.HOME);
}

async function follow(serverUrl: string, { type, data }: ParsedDeepLink, intl?: IntlShape) {
  const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
  const { channelName = '', postId = '', teamName = '', userName = '' } = data ?? {};
  const texts = intl ?? getIntlShape((await getCurrentUser(database))?.locale);
  if (type === DeepLink.Channel || type === DeepLink.GroupMessage) {
    await switchToChannelByName(serverUrl, channelName, { teamName, errorHandler: errorBadChannel, intl: texts });
  } else if (type === DeepLink.DirectMessage) {
    await openDirectMessage(serverUrl, database, { username: userName, intl: texts });
  } else if (type === DeepLink.Permalink) {
    const isFree = !NavigationStoreSingleton.hasModalsOpened();
    const isInMain = MAIN_SCREENS.includes(NavigationStoreSingleton.getVisibleScreen());
    if (!isFree || !isInMain) await dismissAllModalsAndPopToRoot();
    await showPermalink(serverUrl, teamName, postId);
  }
}

async function openDirectMessage(
  serverUrl: string,
  database: Database,
  { username, intl }: { username: string; intl: IntlShape },
) {
  const isStillThere = await notePlace(database);
  const { data, error } = await findDirectChannel(serverUrl, database, username);
  if (!data) errorUnkownUser(intl, error);
  else if (await isStillThere()) await switchToChannelById(serverUrl, data.id);
}

/** `data` and `error` are both undefined when there is no such user. */
async function findDirectChannel(serverUrl: string, database: Database, username: string) {
  const [stored] = await queryUsersByUsername(database, [username]).fetch();
  const { error, users = [] } = stored ? { users: [stored] } : await fetchUsersByUsernames(serverUrl, [username]);
  return users[0]
    ? makeDirectChannel(serverUrl, users[0].id, { shouldSwitchToChannel: false })
    : { data: undefined, error };
}
