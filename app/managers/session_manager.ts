import { deleteLogs } from '@platform/files/log_files';
import { clearAbandonedShare } from '@platform/media/abandoned_share';
import { clearImageCache } from '@platform/media/image_cache';
import { showWhole } from '@platform/navigation/whole_view';
import { Notifications } from '@platform/notifications/notifications';
import { Alert } from '@platform/react_native/alert';
import { Platform } from '@platform/react_native/platform';
import { type AlertButton, AppState, type AppStateStatus } from 'react-native';
import { removePushDisabledInServerAcknowledged, storeOnboardingViewedValue } from '@/actions/local/global';
import { isBeingLeft } from '@/actions/remote/logout';
import { cancelSessionNotification, scheduleSessionNotification } from '@/actions/remote/session';
import { Events, Launch, Screens } from '@/constants';
import type { ServerLogout } from '@/constants/events';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getAllServers, getServer, getServerDisplayName } from '@/database/queries/app/servers';
import { getUnsentFiles } from '@/database/queries/draft';
import { interruptSavingForms } from '@/database/unsaved_text';
import { getIntlShape, t } from '@/i18n/messages';
import type { LaunchOptions } from '@/navigation/launch_options';
import { dismissAllModalsAndPopToRoot, dismissModal } from '@/navigation/navigation';
import { getThemeFromState } from '@/navigation/navigation_options';
import { resetToSelectServer } from '@/navigation/roots';
import { addNewServer } from '@/navigation/server_modals';
import {
  forgetEndedSession,
  getEndedSession,
  getUnansweredEnds,
  noteEndedSession,
  noteUnansweredEnd,
} from '@/state/ended_session';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { SESSION_EXPIRED } from '@/utils/alerts';
import { isMainActivity } from '@/utils/device';
import { DeviceEvents } from '@/utils/device_events';
import { deleteFileCache } from '@/utils/file/file_cache';
import { logError } from '@/utils/log';
import { convertToNotificationData } from '@/utils/notification';
import { urlSafeBase64Encode } from '@/utils/server/security';
import { AppsManagerSingleton } from './apps_manager';
import { NetworkManagerSingleton } from './network_manager';
import { PushNotificationsSingleton } from './push_notifications';
import { SecurityManagerSingleton } from './security_manager';
import { getAllServerCredentials, getServerCredentials, removeServerCredentials } from './server_credentials';
import { WebsocketManagerSingleton } from './websocket_manager';

type Relaunch = (options: LaunchOptions) => Promise<unknown>;

/** How long after the app's start or return the reminders of ended sessions are removed, in milliseconds. */
const RETURN_MS = 750;

/** Ends sessions on this device. While the app is away, scheduled notifications remind of their end. */
class SessionManager {
  #relaunch: Relaunch = async () => {};
  #ending = new Map<string, Promise<void>>();
  /**
   * The servers of `#ending` that the person has logged out of. A refused request may have told of the session's end
   * before the logout did.
   */
  #left = new Set<string>();
  #isScheduling = false;
  #returning?: ReturnType<typeof setTimeout>;
  #appState: typeof AppState.currentState = 'active';
  #subscriptions: { remove(): void }[] = [];

  /** `relaunch` opens the app after the end of a session. It isn't called while a share is open. */
  init(relaunch: Relaunch): void {
    this.reset();
    this.#relaunch = relaunch;
    this.#appState = AppState.currentState;
    this.#subscriptions = [
      DeviceEvents.addListener(Events.SERVER_LOGOUT, this.onLogout),
      DeviceEvents.addListener(Events.SESSION_EXPIRED, this.onSessionExpired),
      ...(Platform.OS === 'ios'
        ? [AppState.addEventListener('change', this.onAppStateChange)]
        : [
            AppState.addEventListener('blur', () => this.onAppStateChange('inactive')),
            AppState.addEventListener('focus', () => this.onAppStateChange('active')),
          ]),
    ];
    if (isMainActivity()) this.#cancelSoon();
  }

  /**
   * Logs out once, however often the event comes. A later event with `removeServer` still removes the server. If a
   * refused request came first, unsent messages were kept: the event of the person's own logout then deletes them.
   */
  onLogout = async (event: ServerLogout): Promise<void> => {
    const { serverUrl, removeServer, isRefused } = event;
    if (!isRefused) this.#left.add(serverUrl);
    const ending = this.#ending.get(serverUrl);
    if (!ending) return this.#end(serverUrl, () => this.#logOut(event));
    await ending;
    if (removeServer) await forgetServer(serverUrl);
    else if (!isRefused) await DatabaseManagerSingleton.deleteServerDatabase(serverUrl);
  };

  onSessionExpired = async (serverUrl: string): Promise<void> => {
    if (!this.#ending.has(serverUrl)) await this.#end(serverUrl, () => this.#expire(serverUrl));
  };

  onAppStateChange = (state: AppStateStatus): void => {
    if (state === this.#appState || !isMainActivity()) return;
    const isLeaving = this.#appState === 'active'; // a page may go to the background without being inactive first
    this.#appState = state;
    clearTimeout(this.#returning); // or it would cancel the notifications that are scheduled now
    if (state === 'active') this.#cancelSoon();
    if (isLeaving) void this.scheduleAllSessionNotifications();
  };

  async cancelAllSessionNotifications(): Promise<void> {
    for (const { serverUrl } of await getAllServerCredentials()) void cancelSessionNotification(serverUrl);
  }

  async scheduleAllSessionNotifications(): Promise<void> {
    if (this.#isScheduling) return;
    this.#isScheduling = true;
    try {
      const servers = await getAllServerCredentials();
      await Promise.all(servers.map(({ serverUrl }) => scheduleSessionNotification(serverUrl)));
    } finally {
      this.#isScheduling = false;
    }
  }

  /** Shows the alerts about ended sessions again that the page before has left unanswered. */
  async tellOfEndsAgain(): Promise<void> {
    for (const serverUrl of getUnansweredEnds()) {
      if (!(await getServerCredentials(serverUrl))) await tellOfEnd(serverUrl);
    }
  }

  reset(): void {
    clearTimeout(this.#returning);
    for (const subscription of this.#subscriptions) subscription.remove();
    this.#subscriptions = [];
    this.#ending.clear();
    this.#left.clear();
  }

  #cancelSoon() {
    this.#returning = setTimeout(() => void this.cancelAllSessionNotifications(), RETURN_MS);
  }

  async #end(serverUrl: string, work: () => Promise<void>) {
    const ending = whileUnseen(serverUrl, work).catch((error) =>
      logError('error on ending a session', serverUrl, error),
    );
    this.#ending.set(serverUrl, ending);
    await ending;
    this.#ending.delete(serverUrl);
    this.#left.delete(serverUrl);
  }

  async #logOut({ serverUrl, removeServer = false, isRefused = false }: ServerLogout) {
    const asked = isRefused ? findOpenLogin(serverUrl) : undefined;
    const activeUrl = await DatabaseManagerSingleton.getActiveServerUrl();
    const activeName = await DatabaseManagerSingleton.getActiveServerDisplayName();
    if (serverUrl === activeUrl) {
      if (asked) NetworkManagerSingleton.dropUnusedClient(asked.serverUrl); // it opens anew: a running login must end
      await dismissAllModalsAndPopToRoot(); // another server takes its place there
    }
    // Noted first, since the page may end while the data is deleted. A share has no screen that could tell.
    const isTold = (serverUrl === activeUrl && !asked) || !isMainActivity();
    if (isRefused) await (isTold ? noteEnd(serverUrl) : noteUnansweredEnd(serverUrl));
    await terminateSession(serverUrl, { removeServer, keepUnsent: isRefused });
    const isSessionOver = isRefused && !this.#left.has(serverUrl) && !isBeingLeft(serverUrl);
    if (!isSessionOver) forgetEndedSession(serverUrl);
    if (!isMainActivity()) return;
    if (serverUrl !== activeUrl) {
      if (isSessionOver) await tellOfEnd(serverUrl);
      return;
    }

    const isLast = !Object.keys(DatabaseManagerSingleton.serverDatabases).length;
    if (isLast) EphemeralStoreSingleton.theme = undefined;
    const login = asked ?? { serverUrl, displayName: activeName ?? '' };
    const options: LaunchOptions = isLast
      ? { launchType: Launch.Normal, ...login, isLoggedOut: !isSessionOver, isSessionOver }
      : { launchType: Launch.AddServer, serverUrl, displayName: '' };
    const relaunched = this.#relaunch(options);
    if (!isSessionOver) return;
    if (asked) await tellOfEnd(serverUrl);
    if (isLast) return;
    await relaunched;
    // Otherwise nobody would say why another server is on screen now.
    await addNewServer(getThemeFromState(), { ...login, isSessionOver });
  }

  /** Ends an expired session. The server stays in the list, and the person is asked to log in again. */
  async #expire(serverUrl: string) {
    await noteEnd(serverUrl);
    await terminateSession(serverUrl, { keepUnsent: true });
    if (!isMainActivity()) return;
    const activeUrl = await DatabaseManagerSingleton.getActiveServerUrl();
    const displayName = await getServerDisplayName(serverUrl);
    if (!activeUrl) EphemeralStoreSingleton.theme = undefined;
    const ended = { serverUrl, displayName, isSessionOver: true };
    await this.#relaunch({ launchType: Launch.Normal, ...ended });
    if (activeUrl) await addNewServer(getThemeFromState(), ended);
  }
}

/** If the server is on screen, hides the screens until what comes in its place is complete. */
async function whileUnseen(serverUrl: string, work: () => Promise<void>) {
  const isOnScreen = isMainActivity() && serverUrl === (await DatabaseManagerSingleton.getActiveServerUrl());
  await (isOnScreen ? showWhole(work()) : work());
}

/** The login to another server whose session has ended, if the person is at it. */
function findOpenLogin(serverUrl: string) {
  const ended = getEndedSession();
  const isOpen = ended && ended.serverUrl !== serverUrl && !DatabaseManagerSingleton.serverDatabases[ended.serverUrl];
  return isOpen ? ended : undefined;
}

async function noteEnd(serverUrl: string) {
  const server = await getServer(serverUrl);
  noteEndedSession({ serverUrl, displayName: server?.displayName ?? '' });
}

/** Says that a server which isn't on screen wants a new login. Otherwise one would believe that nobody writes there. */
async function tellOfEnd(serverUrl: string) {
  const { formatMessage } = getIntlShape();
  const displayName = await getServerDisplayName(serverUrl);
  const cancel = () => forgetEndedSession(serverUrl);
  /** The login to another server may be open. It gives way. */
  const logIn = async () => {
    const ended = { serverUrl, displayName, isSessionOver: true };
    const isSignedIn = Boolean(await DatabaseManagerSingleton.getActiveServerUrl());
    if (!isSignedIn) return resetToSelectServer({ launchType: Launch.Normal, ...ended });
    await dismissModal({ componentId: Screens.SERVER });
    await addNewServer(getThemeFromState(), ended);
  };
  const answers: AlertButton[] = [
    {
      text: formatMessage({ id: t('mobile.post.cancel'), defaultMessage: 'Cancel' }),
      style: 'cancel',
      onPress: cancel,
    },
    { text: formatMessage({ id: t('login.signIn'), defaultMessage: 'Log In' }), onPress: logIn },
  ];
  // A server may end the session during the start, which then finds the note about that as well.
  Alert.alert(formatMessage(SESSION_EXPIRED), displayName, answers, { subject: `ended session ${serverUrl}` });
}

interface Ending {
  removeServer?: boolean;
  /** Set when the person didn't log out: what they have written then waits for their next login. */
  keepUnsent: boolean;
}

/** Deletes everything that belongs to the session from this device. If one step fails, the others still run. */
export async function terminateSession(serverUrl: string, { removeServer = false, keepUnsent }: Ending) {
  void cancelSessionNotification(serverUrl);
  await removeServerCredentials(serverUrl).catch((error) => logError('error on removing credentials', error));
  if (keepUnsent) await returnReplies(serverUrl).catch((error) => logError('error on keeping replies', error));
  void PushNotificationsSingleton.removeServerNotifications(serverUrl);
  SecurityManagerSingleton.removeServer(serverUrl);
  AppsManagerSingleton.removeServer(serverUrl);
  NetworkManagerSingleton.invalidateClient(serverUrl);
  WebsocketManagerSingleton.invalidateClient(serverUrl);
  const database = DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;
  const unsentFiles = keepUnsent && database ? await getUnsentFiles(database).catch(() => []) : [];
  try {
    if (removeServer) await forgetServer(serverUrl);
    else await DatabaseManagerSingleton.deleteServerDatabase(serverUrl, { keepUnsent });
  } catch (error) {
    logError('error on deleting the data of', serverUrl, error);
  }
  if (keepUnsent) interruptSavingForms(serverUrl);
  const othersFiles = await DatabaseManagerSingleton.readWaiting(serverUrl, getUnsentFiles).catch(() => []);
  const caches = [
    clearImageCache(),
    clearAbandonedShare(),
    deleteFileCache(serverUrl, [...unsentFiles, ...othersFiles]),
    ...(Object.keys(DatabaseManagerSingleton.serverDatabases).length ? [] : [deleteLogs()]),
  ];
  for (const cleared of caches) cleared.catch((error) => logError('error on clearing a cache', error));
}

/** Puts replies that were typed in notifications and couldn't be sent into their drafts. */
async function returnReplies(serverUrl: string) {
  const delivered = (await Notifications.getDelivered()).map((one) => convertToNotificationData(one));
  const replies = delivered.filter(({ isUnsent, payload }) => isUnsent && payload?.server_url === serverUrl);
  const { returnKeptReplies, returnReply } = await import('@/actions/remote/notification');
  await returnKeptReplies(serverUrl);
  for (const reply of replies) await returnReply(serverUrl, reply);
}

async function forgetServer(serverUrl: string) {
  await removePushDisabledInServerAcknowledged(urlSafeBase64Encode(serverUrl));
  await DatabaseManagerSingleton.destroyServerDatabase(serverUrl);
  if (!(await getAllServers()).length) await storeOnboardingViewedValue(false);
}

export const SessionManagerSingleton = new SessionManager();
