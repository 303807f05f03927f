import { Navigation, Screens } from '@/constants';
import { goToScreen } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { isTablet } from '@/utils/device';
import { DeviceEvents } from '@/utils/device_events';

/** Opens a screen without a bar: beside the channel list on tablets, over it on phones. */
export async function openInMainPane(screen: string): Promise<void> {
  if (isTablet()) DeviceEvents.emit(Navigation.NAVIGATION_HOME, screen);
  else await goToScreen(screen, '', { options: { topBar: { visible: false } } });
}

/**
 * Whether the current channel is open, covered or not. It stays the current one when a phone goes back to the channel
 * list, and when a tablet shows the drafts in its place.
 */
export const isChannelOpen = (): boolean =>
  NavigationStoreSingleton.getScreensInStack().includes(Screens.CHANNEL) ||
  (isTablet() && NavigationStoreSingleton.getTabletPane() === Screens.CHANNEL);
