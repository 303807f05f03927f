import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { orFoundDone } from '@/actions/lost_answer';
import { Events } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getCurrentUserId } from '@/database/queries/system';
import { t } from '@/i18n/messages';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { getServerCredentials } from '@/managers/server_credentials';
import { DeviceEvents } from '@/utils/device_events';
import { logWarning } from '@/utils/log';
import { getFullErrorMessage, isErrorWithStatusCode, isErrorWithUrl, wasCancelled } from '@/utils/server/client_error';

interface LogoutOptions {
  skipServerLogout?: boolean;
  /** Also remove the server from the app's list. */
  removeServer?: boolean;
  skipEvents?: boolean;
  /** Log out even if the server doesn't answer, and only show a notice. */
  logoutOnAlert?: boolean;
}

/** The servers that the person is logging out of, until that is done or cancelled. */
const beingLeft = new Set<string>();
export const isBeingLeft = (serverUrl: string) => beingLeft.has(serverUrl);

/**
 * Ends the session on the server, then emits `SERVER_LOGOUT`, which deletes the server's data from the device. If the
 * server doesn't confirm, asks the user whether to continue, and `data` is false.
 */
export async function logout(serverUrl: string, { intl, ...options }: { intl?: IntlShape } & LogoutOptions = {}) {
  const { skipServerLogout = false, removeServer = false, skipEvents = false, logoutOnAlert = false } = options;
  beingLeft.add(serverUrl);
  if (!skipServerLogout && !(await endSession(serverUrl))) {
    if (!logoutOnAlert) {
      askToContinue(intl, {
        onCancel: () => beingLeft.delete(serverUrl),
        onContinue: () => logout(serverUrl, { intl, ...options, skipServerLogout: true }),
      });
      return { data: false };
    }
    tellOfOpenSession(intl);
  }
  if (!skipEvents) DeviceEvents.emit(Events.SERVER_LOGOUT, { serverUrl, removeServer });
  beingLeft.delete(serverUrl);
  return { data: true };
}

/** Call it with the error of any request. Logs the user out if the server has refused the session. */
export async function forceLogoutIfNecessary(serverUrl: string, error: unknown) {
  const server = DatabaseManagerSingleton.serverDatabases[serverUrl];
  if (!server) return { error: `${serverUrl} database not found`, logout: false };
  if (!isRefusedSession(error) || !(await getCurrentUserId(server.database))) return { error: null, logout: false };
  DeviceEvents.emit(Events.SERVER_LOGOUT, { serverUrl, isRefused: true });
  return { error: null, logout: true };
}

/**
 * Asks the server whether the session has ended: a notification that says so may be forged or late. Resolves to false
 * when the server doesn't answer.
 */
export async function hasSessionEnded(serverUrl: string): Promise<boolean> {
  if (!Object.hasOwn(DatabaseManagerSingleton.serverDatabases, serverUrl)) return false;
  try {
    await NetworkManagerSingleton.getClient(serverUrl).getMe();
    return false;
  } catch (error) {
    return isRefusedSession(error);
  }
}

/**
 * Whether the error means that the session is no longer valid. At login, a 401 only means that the password is wrong.
 */
export const isRefusedSession = (error: unknown) =>
  isErrorWithStatusCode(error) && error.status_code === 401 && isErrorWithUrl(error) && !error.url.includes('/login');

/** How long a logout waits for the server's answer, in milliseconds, before it asks whether the session has ended. */
const PATIENCE = 1000;

/** Ends the session on the server. Resolves to true if it is over, also if it had ended before. */
async function endSession(serverUrl: string) {
  // If the server answers this question with a 401, the client cancels all its requests, and so the logout.
  const look = setTimeout(() => void hasSessionEnded(serverUrl), PATIENCE);
  try {
    const { status } = await orFoundDone(
      () => NetworkManagerSingleton.getClient(serverUrl).logout(),
      async () => (await hasSessionEnded(serverUrl)) && { status: 'OK' },
    );
    return status === 'OK';
  } catch (error) {
    logWarning('An error occurred logging out from the server', serverUrl, getFullErrorMessage(error));
    return isRefusedSession(error) || wasCancelled(error) || !(await getServerCredentials(serverUrl));
  } finally {
    clearTimeout(look);
  }
}

function askToContinue(intl: IntlShape | undefined, answers: { onCancel: () => void; onContinue: () => void }) {
  const text = textWith(intl);
  Alert.alert(text(messages.title), text(messages.question), [
    { text: text(messages.cancel), style: 'cancel', onPress: answers.onCancel },
    { text: text(messages.continueAnyway), onPress: answers.onContinue },
  ]);
}

function tellOfOpenSession(intl: IntlShape | undefined) {
  const text = textWith(intl);
  Alert.alert(text(messages.title), text(messages.notice), [{ text: text(messages.ok) }]);
}

/** Formats texts, in English if the caller has no `intl`. */
const textWith = (intl: IntlShape | undefined) => (message: { id: string; defaultMessage: string }) =>
  intl?.formatMessage(message) ?? message.defaultMessage;

const messages = {
  title: { id: t('logout.fail.title'), defaultMessage: 'Logout not complete' },
  question: {
    id: t('logout.fail.message'),
    defaultMessage:
      'You’re not fully logged out. Some data may continue to be accessible to this device once the device goes back online. What do you want to do?',
  },
  notice: {
    id: t('logout.fail.message.forced'),
    defaultMessage:
      'We could not log you out of the server. Some data may continue to be accessible to this device once the device goes back online.',
  },
  cancel: { id: t('logout.fail.cancel'), defaultMessage: 'Cancel' },
  continueAnyway: { id: t('logout.fail.continue_anyway'), defaultMessage: 'Continue Anyway' },
  ok: { id: t('logout.fail.ok'), defaultMessage: 'OK' },
};
