import { Navigation as Navigator } from '@platform/navigation/navigation';
import { AppState } from 'react-native';
import { Navigation, Screens } from '@/constants';
import { MAIN_PANES, type MainPane } from '@/constants/screens';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { Database } from '@/database/objects/database';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getPostById } from '@/database/queries/post';
import { getCurrentChannelId } from '@/database/queries/system';
import { goToScreen, popToRoot } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { isTablet } from '@/utils/device';
import { DeviceEvents } from '@/utils/device_events';

/** Opens a screen without a title bar: beside the channel list on tablets, on top of it on phones. */
export async function openInMainPane(screen: MainPane): Promise<void> {
  if (isTablet()) DeviceEvents.emit(Navigation.NAVIGATION_HOME, screen);
  else await goToScreen(screen, '', { options: { topBar: { visible: false } } });
}

/** Keeps in view what was open in the main pane after the window has become a tablet's or a phone's. */
export async function moveMainPane(): Promise<void> {
  const visible = NavigationStoreSingleton.getVisibleScreen();
  const shown = MAIN_PANES.find((pane) => pane === visible);
  if (isTablet() && shown) {
    await popToRoot();
    await openInMainPane(shown);
  } else if (!isTablet() && visible === Screens.HOME && NavigationStoreSingleton.getVisibleTab() === Screens.HOME) {
    const pane = NavigationStoreSingleton.getTabletPane();
    if (pane !== Screens.CHANNEL || (await hasCurrentChannel())) await openInMainPane(pane);
  }
}

async function hasCurrentChannel() {
  const database = await DatabaseManagerSingleton.getActiveServerDatabase();
  return Boolean(database && (await getCurrentChannelId(database)));
}

/**
 * Whether the current channel's screen is open, even if another one covers it. `getCurrentChannelId` doesn't tell: the
 * channel stays current when a phone returns to the channel list or a tablet shows the drafts instead.
 */
export const isChannelOpen = (): boolean =>
  NavigationStoreSingleton.getScreensInStack().includes(Screens.CHANNEL) ||
  (isTablet() && NavigationStoreSingleton.getTabletPane() === Screens.CHANNEL);

/** Whether another tab covers the channel. On a phone, a channel covers all tabs. */
export const isBehindTab = (): boolean => isTablet() && NavigationStoreSingleton.getVisibleTab() !== Screens.HOME;

/**
 * Whether the user can see the open channel: they are in the app, and no tab, screen or lock hides the channel. On a
 * tablet, there is no channel before there is a home screen, for instance during a login.
 */
export function isChannelWatched(): boolean {
  const screen = isTablet() ? Screens.HOME : Screens.CHANNEL;
  const isThere = isChannelOpen() && NavigationStoreSingleton.getScreensInStack().includes(screen);
  return AppState.currentState === 'active' && isThere && !isBehindTab() && !Navigator.isHidden(screen);
}

/** Whether a thread of this channel is open, over whatever screen. */
export async function isThreadOpen(serverUrl: string, database: Database, channelId: string): Promise<boolean> {
  if (!NavigationStoreSingleton.getScreensInStack().includes(Screens.THREAD)) return false;
  const root = await getPostById(database, EphemeralStoreSingleton.getCurrentThreadId());
  return root?.channelId === channelId && (await DatabaseManagerSingleton.getActiveServerUrl()) === serverUrl;
}

/** Whether this channel is the one whose screen is open. */
export const isChannelShown = async (serverUrl: string, database: Database, channelId: string): Promise<boolean> =>
  isChannelOpen() &&
  (await getCurrentChannelId(database)) === channelId &&
  (await DatabaseManagerSingleton.getActiveServerUrl()) === serverUrl;

/** Whether this channel or thread is in front. While threads are collapsed, a reply only shows in its thread. */
export async function isInSight(
  serverUrl: string,
  { channelId, rootId = '' }: { channelId: string; rootId?: string },
): Promise<boolean> {
  if (serverUrl !== (await DatabaseManagerSingleton.getActiveServerUrl())) return false;
  const visible = NavigationStoreSingleton.getVisibleScreen() ?? '';
  if (Navigator.isHidden(visible)) return false; // as by the gallery
  if (visible === Screens.THREAD) return rootId !== '' && rootId === EphemeralStoreSingleton.getCurrentThreadId();
  const isChannelVisible =
    visible === Screens.CHANNEL || (visible === Screens.HOME && isTablet() && isChannelOpen() && !isBehindTab());
  const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
  const isHidden = rootId !== '' && (await getIsCRTEnabled(database));
  return isChannelVisible && !isHidden && channelId === (await getCurrentChannelId(database));
}
