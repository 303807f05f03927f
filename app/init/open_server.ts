/** Opens the app on a server with a session, at the channel or thread where the person was. */

import { whenVisible } from '@platform/device/after_paint';
import { loadScreen } from '@platform/navigation/screen_registry';
import { showWhole, whenSeen } from '@platform/navigation/whole_view';
import { filter, take } from 'rxjs';
import { recoverUnsavedTexts } from '@/actions/local/draft';
import { removeLastViewedChannelIdAndServer, removeLastViewedThreadIdAndServer } from '@/actions/local/global';
import { removePost } from '@/actions/local/post';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { appEntry, upgradeEntry } from '@/actions/remote/entry/app';
import { pushNotificationEntry } from '@/actions/remote/entry/notification';
import { staysOn } from '@/actions/remote/gate';
import { returnKeptReplies, returnReply } from '@/actions/remote/notification';
import { settleUnsent } from '@/actions/remote/send_post';
import { activateServer, initializeSecurityManager } from '@/actions/remote/server';
import { fetchAndSwitchToThread } from '@/actions/remote/thread_switch';
import { refetchCurrentUser } from '@/actions/remote/user';
import { Launch, Screens } from '@/constants';
import { PostTypes } from '@/constants/post';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { DatabaseTrouble } from '@/database/manager/trouble';
import { getLastViewedChannelIdAndServer, getLastViewedThreadIdAndServer } from '@/database/queries/app/global';
import { getActiveServer, getServer, getServerDisplayName } from '@/database/queries/app/servers';
import { queryPostsByType } from '@/database/queries/post';
import { getThemeForCurrentTeam } from '@/database/queries/preference';
import { getCurrentUserId, getLastFullSync } from '@/database/queries/system';
import { queryMyTeams } from '@/database/queries/team';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { PerformanceMetricsManagerSingleton } from '@/managers/performance_metrics';
import { getServerCredentials, removeServerCredentials } from '@/managers/server_credentials';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import type { LaunchOptions } from '@/navigation/launch_options';
import { getThemeFromState } from '@/navigation/navigation_options';
import { resetToHome, resetToTeams } from '@/navigation/roots';
import { addNewServer } from '@/navigation/server_modals';
import { getEndedSession } from '@/state/ended_session';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { logError, logInfo } from '@/utils/log';
import { COLD_START, notificationIn } from './choose_server';
import { alertDamage, closedServer, failedUpgrade, obstacle, openOther } from './obstacles';

type Relaunch = (options: LaunchOptions) => Promise<string>;

/** Opens a server with a session. Gives the id of the first screen, or "" if an obstacle shows instead. */
export async function openServer(serverUrl: string, props: LaunchOptions, relaunch: Relaunch): Promise<string> {
  void cleanupEphemeralPosts();
  for (const url of Object.keys(DatabaseManagerSingleton.serverDatabases)) {
    void recoverUnsavedTexts(url);
    void whenSeen().then(() => Promise.all([settleUnsent(url), returnKeptReplies(url)]));
  }
  const database = DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;
  if (!database) return showClosedServer(serverUrl, relaunch);
  const [theme, userId, server] = await Promise.all([
    getThemeForCurrentTeam(database),
    getCurrentUserId(database),
    getServer(serverUrl),
  ]);
  EphemeralStoreSingleton.theme = theme;
  if (userId && server?.identifier) return launchToHome({ ...props, serverUrl });

  const { error } = await upgradeEntry(serverUrl);
  const isDamaged = DatabaseManagerSingleton.getTrouble(serverUrl)?.reason === 'damaged';
  if (error && isDamaged) return showClosedServer(serverUrl, relaunch);
  if (error) return showFailedUpgrade(serverUrl, props, { error, relaunch });
  await refetchCurrentUser(serverUrl);
  // `upgradeEntry` has connected the server that was active until now first.
  void WebsocketManagerSingleton.initializeClient(serverUrl, 'Cold Start');
  const launchType = props.launchType === Launch.Normal ? Launch.Upgrade : props.launchType;
  return launchToHome({ ...props, serverUrl, launchType });
}

/** Opens the app on a server with a session, and begins to load what has changed. */
export async function launchToHome(props: LaunchOptions & { serverUrl: string }): Promise<string> {
  const { serverUrl, launchType, coldStart } = props;
  const active = await getActiveServer();
  // If the app ended while the person was signing in, the server still counts as signed out.
  if (active?.url !== serverUrl || !active.lastActiveAt) {
    await DatabaseManagerSingleton.setActiveServerDatabase(serverUrl);
  }
  const message = messageToOpen(props);
  const isReopened = !message && launchType === Launch.Normal && coldStart;
  if (coldStart && !isReopened) forgetLastViewed();
  const [hasTeam, reopen] = await Promise.all([
    message || mayHaveTeam(serverUrl),
    isReopened ? findLastViewed(serverUrl) : undefined,
    initializeSecurityManager(), // covers a locked server before its first screen shows
  ]);
  logInfo('Launch app in', hasTeam ? Screens.HOME : Screens.SELECT_TEAM);
  if (message) await returnReply(serverUrl, notificationIn(props) ?? {}); // before a tablet's composer reads the draft
  const root = await (hasTeam ? resetToHome(props) : resetToTeams());
  if (message) {
    if (await staysOn(serverUrl)) await showWhole(pushNotificationEntry(serverUrl, message, 'Notification'));
    else void WebsocketManagerSingleton.openAll('Cold Start');
    return root;
  }
  if (reopen) void showWhole(reopenBehindGate(serverUrl, reopen));
  const loads = launchType === Launch.DeepLink || launchType === Launch.Notification || reopen;
  if (loads) void appEntry(serverUrl);
  return root;
}

async function reopenBehindGate(serverUrl: string, reopen: () => Promise<unknown>) {
  await whenVisible(); // an open channel counts as read
  if (await staysOn(serverUrl)) await showWhole(reopen()); // anew, since unlocking the app may have taken long
}

/** The message that the app is to open because its notification was tapped. */
function messageToOpen(props: LaunchOptions) {
  const { payload, userInteraction, isUnsent } = notificationIn(props) ?? {};
  const { channel_id } = payload ?? {};
  return channel_id && userInteraction && !props.launchError ? { ...payload, channel_id, isUnsent } : undefined;
}

async function showClosedServer(serverUrl: string, relaunch: Relaunch) {
  const open = Object.keys(DatabaseManagerSingleton.serverDatabases).filter((url) => url !== serverUrl);
  const others = open.map(async (url) =>
    openOther(await getServerDisplayName(url), async () => {
      if (await activateServer(url, 'Server Switch')) await relaunch(COLD_START);
      else await showClosedServer(serverUrl, relaunch);
    }),
  );
  const name = await getServerDisplayName(serverUrl);
  const renewData = () => DatabaseManagerSingleton.renewServerDatabase(serverUrl);
  const trouble = DatabaseManagerSingleton.getTrouble(serverUrl);
  obstacle.next(closedServer(name, trouble, { others: await Promise.all(others), renewData }));
  return '';
}

/** Tells once of each open server whose data turns out to be damaged, and offers to load that again. */
export function followDamage() {
  for (const serverUrl of Object.keys(DatabaseManagerSingleton.serverDatabases)) {
    DatabaseManagerSingleton.observeTrouble(serverUrl)
      .pipe(
        filter((trouble): trouble is DatabaseTrouble => trouble?.reason === 'damaged'),
        take(1),
      )
      .subscribe(async (trouble) => {
        if (obstacle.value) return; // it says so already
        const renewData = () => DatabaseManagerSingleton.renewServerDatabase(serverUrl);
        alertDamage(await getServerDisplayName(serverUrl), trouble, renewData);
      });
  }
}

async function showFailedUpgrade(
  serverUrl: string,
  props: LaunchOptions,
  { error, relaunch }: { error: unknown; relaunch: Relaunch },
) {
  const forget = async () => {
    await DatabaseManagerSingleton.destroyServerDatabase(serverUrl);
    await removeServerCredentials(serverUrl);
    NetworkManagerSingleton.invalidateClient(serverUrl);
    await relaunch(COLD_START);
  };
  const name = await getServerDisplayName(serverUrl);
  obstacle.next(failedUpgrade(name, error, { tryAgain: () => relaunch(props), forget }));
  return '';
}

/** Before the first full sync the teams aren't known, and the home screen says that loading has failed. */
async function mayHaveTeam(serverUrl: string) {
  const database = DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;
  return database && ((await queryMyTeams(database).fetchCount()) || !(await getLastFullSync(database)));
}

/**
 * Finds the channel and the thread that were open last on this server, and the login to another one that has ended the
 * session. Gives a function that opens them again.
 */
async function findLastViewed(serverUrl: string): Promise<() => Promise<unknown>> {
  const [channel, thread] = await Promise.all([getLastViewedChannelIdAndServer(), getLastViewedThreadIdAndServer()]);
  const channelId = channel?.server_url === serverUrl && channel.channel_id;
  const threadId = thread?.server_url === serverUrl && thread.thread_id;
  if (channelId) void loadScreen(Screens.CHANNEL);
  if (threadId) void loadScreen(Screens.THREAD);
  PerformanceMetricsManagerSingleton.setLoadTarget(threadId ? 'THREAD' : channelId ? 'CHANNEL' : 'HOME');
  return async () => {
    if (channelId) await switchToChannelById(serverUrl, channelId, { isReturn: true });
    if (threadId) await fetchAndSwitchToThread(serverUrl, threadId, { isQuiet: true });
    const ended = getEndedSession();
    if (!ended || (await getServerCredentials(ended.serverUrl))) return; // the person has signed in there since
    await addNewServer(getThemeFromState(), { ...ended, isSessionOver: true });
  };
}

/** What was open last stays closed when a link or a message opens the app, and mustn't come back at the start after. */
function forgetLastViewed() {
  void removeLastViewedChannelIdAndServer();
  void removeLastViewedThreadIdAndServer();
}

/** Removes ephemeral posts, which only this person has seen: they don't outlive a restart of the app. */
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
