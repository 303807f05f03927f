import { Navigation, Screens } from '@/constants';
import type { Database } from '@/database/objects/database';
import { getActiveServerUrl } from '@/database/queries/app/servers';
import { getCurrentChannelId } from '@/database/queries/system';
import { goToScreen } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { isTablet } from '@/utils/device';
import { DeviceEvents } from '@/utils/device_events';

/** Opens a screen without a title bar: beside the channel list on tablets, on top of it on phones. */
export async function openInMainPane(screen: string): Promise<void> {
  if (isTablet()) DeviceEvents.emit(Navigation.NAVIGATION_HOME, screen);
  else await goToScreen(screen, '', { options: { topBar: { visible: false } } });
}

/**
 * Whether the current channel's screen is open, even if another one covers it. `getCurrentChannelId` doesn't tell: the
 * channel stays current when a phone returns to the channel list or a tablet shows the drafts instead.
 */
export const isChannelOpen = (): boolean =>
  NavigationStoreSingleton.getScreensInStack().includes(Screens.CHANNEL) ||
  (isTablet() && NavigationStoreSingleton.getTabletPane() === Screens.CHANNEL);

/** Whether this channel is the one whose screen is open. */
export const isChannelShown = async (serverUrl: string, database: Database, channelId: string): Promise<boolean> =>
  isChannelOpen() && (await getCurrentChannelId(database)) === channelId && (await getActiveServerUrl()) === serverUrl;
