/** Decides which server the app opens, and which screen comes first. */
import { Notifications } from '@platform/notifications/notifications';
import { DeviceEventEmitter, Linking } from 'react-native';
import { removePost } from '@/actions/local/post';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { getLaunchPropsFromDeepLink } from '@/actions/remote/deep_link';
import { appEntry, upgradeEntry } from '@/actions/remote/entry/app';
import { pushNotificationEntry } from '@/actions/remote/entry/notification';
import { hasSessionEnded } from '@/actions/remote/logout';
import { activateServer } from '@/actions/remote/server';
import { fetchAndSwitchToThread } from '@/actions/remote/thread';
import { refetchCurrentUser } from '@/actions/remote/user';
import { Events, Launch, PushNotification } from '@/constants';
import { BuildConfig } from '@/constants/build_config';
import { PostTypes } from '@/constants/post';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import {
  getLastViewedChannelIdAndServer,
  getLastViewedThreadIdAndServer,
  getOnboardingViewed,
} from '@/database/queries/app/global';
import { getServerDisplayName } from '@/database/queries/app/servers';
import { queryPostsByType } from '@/database/queries/post';
import { getThemeForCurrentTeam } from '@/database/queries/preference';
import { getCurrentUserId } from '@/database/queries/system';
import { queryMyTeams } from '@/database/queries/team';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { PerformanceMetricsManagerSingleton } from '@/managers/performance_metrics';
import { PushNotificationsSingleton } from '@/managers/push_notifications';
import { getServerCredentials, removeServerCredentials } from '@/managers/server_credentials';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import type { LaunchOptions } from '@/navigation/launch_options';
import { resetToHome, resetToOnboarding, resetToSelectServer, resetToTeams } from '@/navigation/roots';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { logError, logInfo } from '@/utils/log';
import { convertToNotificationData, type ReceivedNotification } from '@/utils/notification';
import { setThemeDefaults } from '@/utils/theme';
import { chooseServer, notificationIn } from './choose_server';
import { closedServer, failedUpgrade, obstacle, openOther } from './obstacles';

const { MESSAGE, SESSION } = PushNotification.NOTIFICATION_TYPE;
const COLD_START: LaunchOptions = { launchType: Launch.Normal, coldStart: true };
/** A server that takes longer to tell whether a session goes on doesn't hold the app up. */
const PATIENCE_MS = 5000;

/** For the start of the app: by a link, by a notification that was tapped, or as it is. */
export async function initialLaunch() {
  const link = await Linking.getInitialURL();
  if (link) return launchApp(getLaunchPropsFromDeepLink(link, true));
  const opened = await Notifications.getInitialNotification();
  const { type } = opened?.payload ?? {};
  if (!opened || (type !== MESSAGE && type !== SESSION)) return launchApp(COLD_START);

  const notification = convertToNotificationData(opened);
  EphemeralStoreSingleton.setProcessingNotification(notification.identifier ?? '');
  return launchApp(await getLaunchPropsFromNotification(notification, true));
}

export async function getLaunchPropsFromNotification(
  notification: ReceivedNotification,
  coldStart = false,
): Promise<LaunchOptions> {
  const serverUrl = await PushNotificationsSingleton.getServerUrlFromNotification(notification);
  return {
    launchType: Launch.Notification,
    coldStart,
    extra: notification,
    ...(serverUrl ? { serverUrl } : { launchError: true }),
  };
}

/** Gives the id of the first screen, or "" when none was opened. */
export async function launchApp(options: LaunchOptions): Promise<string> {
  const { chosen, props } = await chooseServer(options);
  if (chosen && notificationIn(props)?.payload?.type === SESSION) {
    if (!(await isTrueInTime(hasSessionEnded(chosen)))) return launchApp(COLD_START);
    DeviceEventEmitter.emit(Events.SESSION_EXPIRED, chosen);
    return '';
  }
  void cleanupEphemeralPosts();
  if (chosen && (await getServerCredentials(chosen))) return openServer(chosen, props);
  const isNew = BuildConfig.ShowOnboarding && !(await getOnboardingViewed());
  return isNew ? resetToOnboarding(props) : resetToSelectServer(props);
}

/** Opens the app on a server with a session, and begins to load what has changed. */
export async function launchToHome(props: LaunchOptions & { serverUrl: string }): Promise<string> {
  const { serverUrl, launchType, coldStart } = props;
  // The home screen shows the active server, and asks for its lock when it opens.
  if (serverUrl !== (await DatabaseManagerSingleton.getActiveServerUrl())) {
    await DatabaseManagerSingleton.setActiveServerDatabase(serverUrl);
  }
  const message = messageToOpen(props);
  if (message) {
    const home = await resetToHome(props);
    await pushNotificationEntry(serverUrl, message, 'Notification');
    return home;
  }
  const reopen = launchType === Launch.Normal && coldStart ? await findLastViewed(serverUrl) : undefined;
  const root = await showFirstScreen(props);
  void reopen?.();
  const loads = launchType === Launch.DeepLink || launchType === Launch.Notification || reopen;
  if (loads) void appEntry(serverUrl);
  return root;
}

/** Where a tapped notification leads. */
function messageToOpen(props: LaunchOptions) {
  const { payload, userInteraction } = notificationIn(props) ?? {};
  const { channel_id } = payload ?? {};
  return channel_id && userInteraction && !props.launchError ? { ...payload, channel_id } : undefined;
}

const isTrueInTime = (answer: Promise<boolean>) =>
  Promise.race([answer, new Promise<boolean>((resolve) => setTimeout(() => resolve(false), PATIENCE_MS))]);

async function openServer(serverUrl: string, props: LaunchOptions): Promise<string> {
  const database = DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;
  if (!database) return showClosedServer(serverUrl);
  const theme = await getThemeForCurrentTeam(database);
  EphemeralStoreSingleton.theme = theme && setThemeDefaults(theme);
  if (await getCurrentUserId(database)) return launchToHome({ ...props, serverUrl });

  const { error } = await upgradeEntry(serverUrl);
  if (error) return showFailedUpgrade(serverUrl, props, error);
  await refetchCurrentUser(serverUrl);
  void WebsocketManagerSingleton.initializeClient(serverUrl, 'Cold Start'); // until now others came first
  const launchType = props.launchType === Launch.Normal ? Launch.Upgrade : props.launchType;
  return launchToHome({ ...props, serverUrl, launchType });
}

async function showClosedServer(serverUrl: string) {
  const others = Object.keys(DatabaseManagerSingleton.serverDatabases).map(async (url) =>
    openOther(await getServerDisplayName(url), async () => {
      if (await activateServer(url, 'Server Switch')) await launchApp(COLD_START);
      else await showClosedServer(serverUrl);
    }),
  );
  const name = await getServerDisplayName(serverUrl);
  obstacle.next(closedServer(name, DatabaseManagerSingleton.getTrouble(serverUrl), await Promise.all(others)));
  return '';
}

function showFailedUpgrade(serverUrl: string, props: LaunchOptions, error: unknown) {
  const forget = async () => {
    await DatabaseManagerSingleton.destroyServerDatabase(serverUrl);
    await removeServerCredentials(serverUrl);
    NetworkManagerSingleton.invalidateClient(serverUrl);
    await launchApp(COLD_START);
  };
  obstacle.next(failedUpgrade(error, () => launchApp(props), forget));
  return '';
}

async function showFirstScreen(props: LaunchOptions & { serverUrl: string }) {
  const database = DatabaseManagerSingleton.serverDatabases[props.serverUrl]?.database;
  if (database && (await queryMyTeams(database).fetchCount())) {
    logInfo('Launch app in Home screen');
    return resetToHome(props);
  }
  logInfo('Launch app in Select Teams screen');
  return resetToTeams();
}

/** Gives what brings the person back to where they were on this server. */
async function findLastViewed(serverUrl: string): Promise<() => unknown> {
  const thread = await getLastViewedThreadIdAndServer();
  const channel = await getLastViewedChannelIdAndServer();
  if (thread?.server_url === serverUrl && thread.thread_id) {
    PerformanceMetricsManagerSingleton.setLoadTarget('THREAD');
    return () => fetchAndSwitchToThread(serverUrl, thread.thread_id);
  }
  if (channel?.server_url === serverUrl && channel.channel_id) {
    PerformanceMetricsManagerSingleton.setLoadTarget('CHANNEL');
    return () => switchToChannelById(serverUrl, channel.channel_id);
  }
  PerformanceMetricsManagerSingleton.setLoadTarget('HOME');
  return () => {};
}

/** Messages that only this person saw last until the app starts anew. */
export async function cleanupEphemeralPosts() {
  try {
    for (const [serverUrl, { database }] of Object.entries(DatabaseManagerSingleton.serverDatabases)) {
      for (const post of await queryPostsByType(database, PostTypes.EPHEMERAL).fetch())
        void removePost(serverUrl, post);
    }
  } catch (error) {
    logError('error on cleanupEphemeralPosts', error);
  }
}
