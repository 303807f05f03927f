/** Switches between the servers that the app knows. */
import { restartApp } from '@platform/device/window_pause';
import { Navigation } from '@platform/navigation/navigation';
import type { IntlShape } from 'react-intl';
import type { Occasion } from '@/client/rest/metrics';
import { Screens } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getServer, getServerByIdentifier, queryAllActiveServers } from '@/database/queries/app/servers';
import { getSecurityConfig } from '@/database/queries/config';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { dismissAllModalsAndPopToRoot } from '@/navigation/navigation';
import { loginToServer } from '@/navigation/server_modals';
import { isMainActivity } from '@/utils/device';
import { logError } from '@/utils/log';
import { alertServerAlreadyConnected, alertServerError } from '@/utils/server/server';
import { doPing } from './ping';
import { canReceiveNotifications } from './push_proxy';
import { fetchConfig } from './system';

/**
 * Switches to a server, or opens the login if the user is signed out there, unless `isWanted` returns false once the
 * server has answered. Calls `onStop` when nothing opens.
 */
export async function switchToServer(
  serverUrl: string,
  theme: Theme,
  { intl, onStop, isWanted }: { intl: IntlShape; onStop?: () => void; isWanted?: () => boolean },
) {
  const server = await findServer(serverUrl);
  if (!server) return onStop?.();
  if (!server.lastActiveAt) {
    void switchToServerAndLogin(serverUrl, theme, { intl, onStop, isWanted });
    return;
  }
  if (!(await activateServer(serverUrl, 'Server Switch'))) onStop?.();
  else if (!DatabaseManagerSingleton.serverDatabases[serverUrl]) restartApp(); // the start then tells what is wrong
}

/**
 * Makes a signed-in server the active one. Always switch with this function, since it asks for the server's lock.
 * Resolves to false, without changing anything, if the user doesn't unlock it.
 */
export async function activateServer(serverUrl: string, reason: Occasion): Promise<boolean> {
  if (!(await SecurityManagerSingleton.authenticateWithBiometricsIfNeeded(serverUrl))) return false;
  await dismissAllModalsAndPopToRoot(); // the open screens belong to the other server
  Navigation.updateProps(Screens.HOME, { extra: undefined }); // otherwise the last link would open again
  await DatabaseManagerSingleton.setActiveServerDatabase(serverUrl);
  // If the switch couldn't be stored, the other server stays on screen, and its lock in force.
  if ((await DatabaseManagerSingleton.getActiveServerUrl()) !== serverUrl) return false;
  SecurityManagerSingleton.setActiveServer(serverUrl);
  WebsocketManagerSingleton.initializeClient(serverUrl, reason).catch((error) =>
    logError('error on activateServer', error),
  );
  return true;
}

export async function switchToServerAndLogin(
  serverUrl: string,
  theme: Theme,
  { intl, onStop, isWanted = () => true }: { intl: IntlShape; onStop?: () => void; isWanted?: () => boolean },
) {
  const server = await findServer(serverUrl);
  if (!server) return onStop?.();
  const stopWith = (error: unknown) => {
    if (isWanted()) alertServerError(intl, error);
    onStop?.();
  };

  const ping = await doPing(serverUrl, { verifyPushProxy: true });
  if (ping.error) return stopWith(ping.error);
  const { config, error } = await fetchConfig(serverUrl, { fetchOnly: true });
  if (error) return stopWith(error);
  if (!isWanted()) return onStop?.();

  const sameServer = config.DiagnosticId ? await getServerByIdentifier(config.DiagnosticId) : undefined;
  if (sameServer?.lastActiveAt) {
    alertServerAlreadyConnected(intl);
    onStop?.();
    return;
  }
  const isLocked = config.MobileEnableBiometrics === 'true';
  if (isLocked && !(await SecurityManagerSingleton.authenticateWithBiometrics(serverUrl, config.SiteName))) {
    onStop?.();
    return;
  }
  await canReceiveNotifications(serverUrl, ping.canReceiveNotifications, intl);
  await loginToServer(theme, serverUrl, { serverDisplayName: server.displayName, config });
}

/**
 * Passes each signed-in server's security settings to the security manager. In the share extension no server is active,
 * and it asks for the lock of the server that it shows.
 */
export async function initializeSecurityManager() {
  const servers = (await queryAllActiveServers()?.fetch()) ?? [];
  if (!servers.length) return;
  // A user who doesn't unlock a server is led to the first of the others, if none was open since the app started.
  servers.sort((one, other) => other.lastActiveAt - one.lastActiveAt);
  const configs = await Promise.all(servers.map(async ({ url }) => [url, await readSecurityConfig(url)] as const));
  const demanding = configs.filter(([, config]) => Object.keys(config).length);
  SecurityManagerSingleton.init(
    Object.fromEntries(demanding),
    isMainActivity() ? await DatabaseManagerSingleton.getActiveServerUrl() : undefined,
  );
}

async function readSecurityConfig(serverUrl: string) {
  try {
    return await getSecurityConfig(DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl).database);
  } catch (error) {
    logError('initializeSecurityManager', error);
    return {};
  }
}

async function findServer(serverUrl: string) {
  const server = await getServer(serverUrl);
  if (!server) logError(`Switch to Server with url ${serverUrl} not found`);
  return server;
}
