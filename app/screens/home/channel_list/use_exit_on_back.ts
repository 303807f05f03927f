import { Navigation as Navigator } from '@platform/navigation/navigation';
import { useEffect } from 'react';
import { useIntl } from 'react-intl';
import { BackHandler, ToastAndroid } from 'react-native';
import { Navigation, Screens } from '@/constants';
import { t } from '@/i18n/messages';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { isMainActivity } from '@/utils/device';
import { DeviceEvents } from '@/utils/device_events';

const PATIENCE_MS = 2000;

/** Outside the hook, since the channel list is mounted again for another server. */
let warnedAt = Number.NEGATIVE_INFINITY;

/** The back button leads from the other tabs to the channel list. Pressed twice there, it leaves the app. */
export function useExitOnBack() {
  const { formatMessage } = useIntl();
  useEffect(() => {
    const goBack = () => {
      if (!isMainActivity() || NavigationStoreSingleton.getVisibleScreen() !== Screens.HOME) return false;
      if (NavigationStoreSingleton.getVisibleTab() !== Screens.HOME) {
        DeviceEvents.emit(Navigation.NAVIGATION_HOME);
        return true;
      }
      if (performance.now() - warnedAt < PATIENCE_MS) return false;
      warnedAt = performance.now();
      const text = { id: t('mobile.android.back_handler_exit'), defaultMessage: 'Press back again to exit' };
      ToastAndroid.show(formatMessage(text), ToastAndroid.SHORT);
      Navigator.allowLeaving(PATIENCE_MS);
      return true;
    };
    const subscription = BackHandler.addEventListener('hardwareBackPress', goBack);
    return () => subscription.remove();
  }, [formatMessage]);
}
