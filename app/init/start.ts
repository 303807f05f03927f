import { findBrowserLack } from '@platform/device/browser_lack';
import { pauseWindow } from '@platform/device/window_pause';
import { clearAbandonedShare } from '@platform/media/abandoned_share';
import { finishClearing } from '@platform/media/image_cache';
import { navigationView } from '@platform/navigation/navigation';
import { loadScreen } from '@platform/navigation/screen_registry';
import { showWhole, whenSeen } from '@platform/navigation/whole_view';
import { Notifications } from '@platform/notifications/notifications';
import { createStylesAtOnce } from '@platform/react_native/style_sheet';
import { delay, of, switchMap } from 'rxjs';
import { followPushServers } from '@/actions/local/push_servers';
import { sendPerformanceReport } from '@/actions/remote/file';
import { logout } from '@/actions/remote/logout';
import { connectionWork } from '@/actions/websocket/connection_work';
import { CallsManager, leaveAnyCall, registerCalls } from '@/calls/calls';
import { Screens } from '@/constants';
import type { Notice } from '@/database/engine/protocol';
import { readAhead } from '@/database/engine/read_ahead';
import { WorkerEngine } from '@/database/engine/worker_engine';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { DatabaseTrouble } from '@/database/manager/trouble';
import { loadTranslation } from '@/i18n/catalogues';
import { DEFAULT_LOCALE } from '@/i18n/locale';
import { ErrorHandlerSingleton } from '@/managers/error_handler';
import { ManagedAppSingleton } from '@/managers/managed_config';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { PerformanceMetricsManagerSingleton } from '@/managers/performance_metrics';
import { PushNotificationsSingleton } from '@/managers/push_notifications';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { getAllServerCredentials, type ServerCredentials } from '@/managers/server_credentials';
import { SessionManagerSingleton } from '@/managers/session_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { registerNavigationListeners, setScreensOrientation } from '@/navigation/navigation_listeners';
import { isMainActivity, isTablet } from '@/utils/device';
import { logError } from '@/utils/log';
import { GlobalEventHandlerSingleton } from './global_event_handler';
import { initialLaunch, relaunchApp } from './launch';
import { noStart, noStorage, obstacle, unfitBrowser } from './obstacles';
import { registerScreens } from './screens';

/** How long a trouble that may pass by itself is kept from the person, in milliseconds. */
const PATIENCE_MS = 2000;

/** Opens the app, or the page for shared content. If that fails, an obstacle shows why and offers another try. */
export async function start(): Promise<void> {
  ErrorHandlerSingleton.initializeErrorHandling();
  try {
    DatabaseManagerSingleton.setUp(startEngine); // first, since it takes longest
    const databases = openDatabases();
    databases.catch(() => {}); // a browser that can't run the app has an obstacle of its own
    if (isMainActivity()) {
      registerScreens();
      void loadAhead();
    }
    const lack = await findBrowserLack();
    if (lack) return obstacle.next(unfitBrowser(lack));
    await (isMainActivity() ? showWhole(startApp(databases)) : startShare(databases));
  } catch (error) {
    logError('error on start', error);
    if (!obstacle.value) obstacle.next(noStart(error));
  }
}

function startEngine(onNotice: (notice: Notice) => void) {
  const engine = new WorkerEngine(onNotice);
  return isMainActivity() ? readAhead(engine) : engine; // a share reads other things
}

type Databases = ReturnType<typeof openDatabases>;

async function openDatabases() {
  const credentials = await getAllServerCredentials();
  return { credentials, opening: DatabaseManagerSingleton.init(credentials.map(({ serverUrl }) => serverUrl)) };
}

async function startApp(databases: Databases) {
  registerNavigationListeners();
  setScreensOrientation(isTablet());
  const credentials = await bringUpServices(databases);
  PushNotificationsSingleton.init();
  await WebsocketManagerSingleton.init(credentials);
  void whenSeen().then(() => finishStart({ isSignedIn: credentials.length > 0 }));
  await initialLaunch();
}

/** Does what no screen waits for. */
function finishStart({ isSignedIn }: { isSignedIn: boolean }) {
  createStylesAtOnce();
  if (isSignedIn) {
    void PushNotificationsSingleton.registerIfNeeded();
    void SessionManagerSingleton.tellOfEndsAgain();
    void import('./open_server').then(({ followDamage }) => followDamage());
  }
  void DatabaseManagerSingleton.recordVersion();
  clearAbandonedShare().catch((error) => logError('error on clearing a share', error));
  finishClearing().catch((error) => logError('error on clearing pictures', error));
}

/** Opens the page for shared content, without the app's screens, websockets and notifications. */
async function startShare(databases: Databases) {
  const [{ openShareExtension }] = await Promise.all([
    import('@/share_extension/open_share'),
    bringUpServices(databases),
  ]);
  await openShareExtension();
}

/** Starts the services that everything needs. Gives the servers that the person is signed in to. */
async function bringUpServices(databases: Databases): Promise<ServerCredentials[]> {
  followStorage();
  const [{ credentials, opening }] = await Promise.all([databases, loadTranslation(DEFAULT_LOCALE)]);
  await Promise.all([credentials.length && opening, NetworkManagerSingleton.init(credentials)]);
  if (credentials.length) DatabaseManagerSingleton.getAppDatabaseAndOperator(); // throws if the app's own isn't open

  handOverActions();
  void opening.then(whenSeen).then(followPushServers);
  if (isMainActivity()) GlobalEventHandlerSingleton.init(); // it opens links and channels, which a share can't show
  ManagedAppSingleton.init();
  SessionManagerSingleton.init(relaunchApp);
  CallsManager.initialize();
  return credentials;
}

/**
 * Makes the first screen ready while the databases open: a screen whose code has loaded is drawn at once. Whoever has been
 * here before is signed in, as a rule.
 */
const loadAhead = () =>
  navigator.serviceWorker?.controller
    ? Promise.allSettled([
        import('@/database/manager/server_database'),
        import('@/client/rest/client'),
        import('./open_server'),
        loadScreen(Screens.HOME),
      ])
    : loadScreen(Screens.SERVER);

const loadArrival = () => import('@/actions/remote/notification_arrival');

/** Hands actions to managers, which can't import them. Those that only a tap or a notification needs load then. */
function handOverActions() {
  Notifications.setCoverLookup(async (serverUrl) => (await loadArrival()).findCoverTitle(serverUrl));
  PerformanceMetricsManagerSingleton.setUp(sendPerformanceReport);
  SecurityManagerSingleton.setUp({
    logout,
    switchToServer: async (...of) => (await import('@/actions/remote/server')).switchToServer(...of),
  });
  PushNotificationsSingleton.setUp(async (notification) => (await loadArrival()).processNotification(notification));
  WebsocketManagerSingleton.setUp(connectionWork);
  registerCalls(async () => (await import('@/calls/actions/calls_code')).callsCode);
}

/** Shows an obstacle when storage fails. If a newer window has taken over the databases, this one is paused. */
function followStorage() {
  DatabaseManagerSingleton.observeTrouble()
    .pipe(switchMap((trouble) => (mayPass(trouble) ? of(trouble).pipe(delay(PATIENCE_MS)) : of(trouble))))
    .subscribe((trouble) => {
      if (trouble?.reason === 'elsewhere') {
        leaveAnyCall(); // the person chose so in the other window
        pauseWindow();
      } else if (trouble?.reason !== 'delayed' || !navigationView.display().screens.length) {
        // Who isn't signed in has a screen already, and goes on typing there.
        obstacle.next(trouble && noStorage(trouble));
      }
    });
}

/** Whether another window may still release the files, or the databases' code still come. */
const mayPass = (trouble?: DatabaseTrouble) => trouble?.reason === 'waiting' || trouble?.reason === 'delayed';
