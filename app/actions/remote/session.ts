import { EmmModule } from '@platform/device/emm_module';
import { getNetworkState } from '@platform/device/network_state';
import { keepStoredData } from '@platform/files/persistence';
import { Notifications } from '@platform/notifications/notifications';
import { Platform } from '@platform/react_native/platform';
import { attempt, attemptLocally } from '@/actions/attempt';
import { scheduleExpiredNotification } from '@/actions/local/notification';
import { loginEntry } from '@/actions/remote/entry/login';
import type { Client } from '@/client/rest/client';
import { BuildConfig } from '@/constants/build_config';
import { SYSTEM_IDENTIFIERS } from '@/constants/database';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { troubleError } from '@/database/manager/trouble_text';
import { getServer, getServerDisplayName } from '@/database/queries/app/servers';
import { getCurrentUserId, getExpiredSession } from '@/database/queries/system';
import { getCurrentUser } from '@/database/queries/user';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { PushNotificationsSingleton } from '@/managers/push_notifications';
import { getServerCredentials, removeServerCredentials } from '@/managers/server_credentials';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiClientConfig } from '@/types/config';
import type { ApiSession } from '@/types/session';
import type { ApiUser } from '@/types/user';
import { logDebug, logError } from '@/utils/log';
import { getFullErrorMessage } from '@/utils/server/client_error';
import { getCSRFFromCookie } from '@/utils/server/security';

interface LoginOptions {
  loginId: string;
  password: string;
  mfaToken?: string;
  ldapOnly?: boolean;
  config: ApiClientConfig;
  serverDisplayName: string;
}

interface LoginResult {
  error?: unknown;
  /** Whether the login failed. If it is false, an `error` only means that the server's data isn't complete yet. */
  failed: boolean;
}

interface NewServer {
  serverUrl: string;
  displayName: string;
  identifier?: string;
}

/** What the app had of a server before a login. `undoLogin` restores it after a failure. */
interface Earlier {
  token?: string;
  name?: string;
  isListed: boolean;
  /** Also true if only the session was lost: the data may still contain drafts. */
  hasData: boolean;
}

export async function login(serverUrl: string, options: LoginOptions): Promise<LoginResult> {
  const { loginId, password, mfaToken, ldapOnly = false, config, serverDisplayName } = options;
  const server = { serverUrl, displayName: serverDisplayName, identifier: config.DiagnosticId };
  return startSession('error on login', server, async (client) => {
    const deviceToken = await PushNotificationsSingleton.getDeviceTokenFor(serverUrl);
    const user = await client.login(loginId, password, { token: mfaToken, deviceId: deviceToken, ldapOnly });
    client.setCSRFToken((await getCSRFFromCookie(serverUrl)) ?? '');
    return user;
  });
}

/** Signs in with the tokens from a single sign-on page. */
export async function ssoLogin(
  serverUrl: string,
  serverDisplayName: string,
  { serverIdentifier, bearerToken, csrfToken }: { serverIdentifier: string; bearerToken: string; csrfToken: string },
): Promise<LoginResult> {
  const server = { serverUrl, displayName: serverDisplayName, identifier: serverIdentifier };
  return startSession('error on ssoLogin', server, (client) => {
    client.setBearerToken(bearerToken);
    client.setCSRFToken(csrfToken);
    return client.getMe();
  });
}

async function startSession(
  message: string,
  server: NewServer,
  signIn: (client: Client) => Promise<ApiUser | undefined>,
): Promise<LoginResult> {
  const { serverUrl } = server;
  const client = NetworkManagerSingleton.clients[serverUrl];
  if (!(await DatabaseManagerSingleton.whenOpen())) return { error: 'App database not found.', failed: true };
  // Opening the database takes seconds on a first visit. If the user went back meanwhile, they may be signing in anew,
  // which has a client of its own.
  if (client !== NetworkManagerSingleton.clients[serverUrl]) return { error: 'The login was left.', failed: true };
  const earlier = await stateOf(serverUrl);
  const restoreMark = await Notifications.beginSignIn(serverUrl);
  try {
    const user = await signIn(NetworkManagerSingleton.getClient(serverUrl));
    const displayName = (isProposed(server.displayName) && earlier.name) || server.displayName;
    await storeServer({ ...server, displayName }, user);
  } catch (error) {
    logDebug(message, getFullErrorMessage(error));
    restoreMark();
    await undoLogin(serverUrl, earlier);
    return { error, failed: true };
  }
  return enterServer(serverUrl);
}

/** Whether the name comes from the host or the app. It then doesn't replace the one that the user gave the server. */
const isProposed = (name: string) =>
  name === EmmModule.getStoredConfig().serverName || name === BuildConfig.DefaultServerName;

async function storeServer({ serverUrl, displayName, identifier }: NewServer, user: ApiUser | undefined) {
  if (!user) throw new Error(`${serverUrl} didn't say who has logged in`);
  const config = { dbName: serverUrl, serverUrl, identifier, displayName };
  let server = await DatabaseManagerSingleton.createServerDatabase({ config });
  const owner = server && (await getCurrentUserId(server.database));
  if (owner !== undefined && owner !== user.id) {
    if (owner) await recoverTexts(serverUrl); // the other user typed these texts, so they go into that user's drafts
    server = await DatabaseManagerSingleton.changeUser(config, { from: owner, to: user.id });
  }
  if (!server) {
    const trouble = DatabaseManagerSingleton.getTrouble(serverUrl);
    throw trouble ? troubleError(trouble) : new Error(`${serverUrl} database not found`);
  }
  await server.operator.handleUsers({ users: [user], prepareRecordsOnly: false });
  const systems = [{ id: SYSTEM_IDENTIFIERS.CURRENT_USER_ID, value: user.id }];
  await server.operator.handleSystem({ systems, prepareRecordsOnly: false });
  void recoverTexts(serverUrl);
}

/** Loads its code only now, since the first screen does without it. */
const recoverTexts = (serverUrl: string) =>
  import('@/actions/local/draft').then((draft) => draft.recoverUnsavedTexts(serverUrl));

async function enterServer(serverUrl: string): Promise<LoginResult> {
  keepStoredData().catch((error) => logDebug('error on keepStoredData', error));
  try {
    await addPushProxyVerificationStateFromLogin(serverUrl);
    const { error } = await loginEntry({ serverUrl });
    await DatabaseManagerSingleton.setActiveServerDatabase(serverUrl);
    return { error, failed: false };
  } catch (error) {
    return { error, failed: false };
  }
}

async function stateOf(serverUrl: string): Promise<Earlier> {
  const credentials = await getServerCredentials(serverUrl);
  const server = await getServer(serverUrl);
  return {
    token: credentials?.token,
    name: server?.displayName,
    isListed: Boolean(server),
    hasData: Boolean(server?.identifier),
  };
}

/** Restores the state from before a failed login. Does nothing if the server hadn't given a session yet. */
async function undoLogin(serverUrl: string, { token, isListed, hasData }: Earlier) {
  const credentials = await getServerCredentials(serverUrl);
  if (!credentials || credentials.token === token) return;
  try {
    endSession(NetworkManagerSingleton.getClient(serverUrl));
    if (!token) await removeServerCredentials(serverUrl);
    await NetworkManagerSingleton.createClient(serverUrl, token);
    if (hasData) return;
    if (isListed) await DatabaseManagerSingleton.deleteServerDatabase(serverUrl, { keepUnsent: true });
    else await DatabaseManagerSingleton.destroyServerDatabase(serverUrl);
  } catch (error) {
    logError('error on undoLogin', error);
  }
}

/** Doesn't wait for the answer, since the server may be out of reach. */
function endSession(client: Client) {
  client.logout().catch((error) => logDebug('error on undoLogin', getFullErrorMessage(error)));
}

/** Stores the ping's answer about notifications. It arrived before the server had a database. */
export const addPushProxyVerificationStateFromLogin = (serverUrl: string) =>
  attemptLocally('error setting the push proxy verification state on login', serverUrl, async ({ operator }) => {
    const value = EphemeralStoreSingleton.getPushProxyVerificationState(serverUrl);
    const systems = [{ id: SYSTEM_IDENTIFIERS.PUSH_VERIFICATION_STATUS, value }];
    if (value) await operator.handleSystem({ systems, prepareRecordsOnly: false });
    return {};
  });

export const sendPasswordResetEmail = (serverUrl: string, email: string) =>
  attempt('error on sendPasswordResetEmail', serverUrl, async ({ client }) => {
    const { status } = await client.sendPasswordResetEmail(email);
    return { status };
  });

export async function fetchSessions(serverUrl: string, userId: string): Promise<ApiSession[] | undefined> {
  if (!NetworkManagerSingleton.clients[serverUrl]) return undefined;
  const { sessions } = await attempt('error on fetchSessions', serverUrl, async ({ client }) => ({
    sessions: await client.getSessions(userId),
  }));
  return sessions;
}

/** Finds this device's session in the list, by its stored id, device id, CSRF token or platform. */
export async function findSession(serverUrl: string, sessions: ApiSession[]): Promise<ApiSession | undefined> {
  const { session } = await attemptLocally('findSession', serverUrl, async ({ database }) => {
    const expired = await getExpiredSession(database);
    const deviceToken = await PushNotificationsSingleton.getDeviceTokenFor(serverUrl);
    const csrf = await getCSRFFromCookie(serverUrl);
    const session =
      sessions.find(({ id }) => id === expired?.id) ??
      sessions.find(({ device_id }) => deviceToken && device_id === deviceToken) ??
      sessions.find(({ props }) => csrf && props?.csrf === csrf) ??
      sessions.find(({ props }) => props?.os?.toLowerCase() === Platform.OS);
    return { session };
  });
  return session;
}

/**
 * Schedules a notification for the end of this device's session, and cancels an earlier one. If the sessions can't be
 * fetched, the earlier one stays.
 */
export const scheduleSessionNotification = (serverUrl: string) =>
  attemptLocally('scheduleExpiredNotification', serverUrl, async ({ database, operator }) => {
    const sessions = await fetchSessions(serverUrl, 'me');
    if (!sessions) return {};
    const user = await getCurrentUser(database);
    const serverName = await getServerDisplayName(serverUrl);
    await cancelSessionNotification(serverUrl);
    const session = await findSession(serverUrl, sessions);
    if (!session) return {};
    const notificationId = scheduleExpiredNotification(serverUrl, session, {
      siteName: serverName,
      locale: user?.locale,
    });
    const value = { id: session.id, notificationId, expiresAt: session.expires_at };
    const systems = [{ id: SYSTEM_IDENTIFIERS.SESSION_EXPIRATION, value: JSON.stringify(value) }];
    await operator.handleSystem({ systems, prepareRecordsOnly: false });
    return {};
  });

/**
 * Cancels the notification for the end of the session. Keeps it while offline, since the session may end before the
 * device is back online.
 */
export const cancelSessionNotification = (serverUrl: string) =>
  attemptLocally('cancelSessionNotification', serverUrl, async ({ database, operator }) => {
    const notificationId = Number((await getExpiredSession(database))?.notificationId);
    if (!notificationId || !getNetworkState().reachable) return {};
    PushNotificationsSingleton.cancelScheduleNotification(notificationId);
    const systems = [{ id: SYSTEM_IDENTIFIERS.SESSION_EXPIRATION, value: '' }];
    await operator.handleSystem({ systems, prepareRecordsOnly: false });
    return {};
  });
