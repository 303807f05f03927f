import { DeviceEventEmitter } from 'react-native';
import { Navigation } from '@/constants';
import { goToScreen } from '@/navigation/navigation';
import { isTablet } from '@/utils/device';

/** Opens a screen without a bar: beside the channel list on tablets, over it on phones. */
export async function openInMainPane(screen: string): Promise<void> {
  if (isTablet()) DeviceEventEmitter.emit(Navigation.NAVIGATION_HOME, screen);
  else await goToScreen(screen, '', {}, { topBar: { visible: false } });
}
