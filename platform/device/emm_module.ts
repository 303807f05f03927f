import { Alert } from '@platform/react_native/alert';
import { BackHandler } from '@platform/react_native/back_handler';
import { platformText } from '@platform/text/texts';
import { enableBlurScreen } from './blur_screen';
import { authenticate, coverWhile, isDeviceSecured, removeBlurEffect } from './device_lock';
import { addManagedConfigListener, getManagedConfig, getStoredConfig } from './managed_config';

/** What a company may ask of the device: its settings for the app, the device's lock and a hidden screen. */
export const EmmModule = {
  getManagedConfig,
  getStoredConfig,
  addListener: addManagedConfigListener,
  isDeviceSecured,
  authenticate,
  coverWhile,
  enableBlurScreen,
  removeBlurEffect,
  exitApp: () => BackHandler.exitApp(),

  /** A page can't open the device's settings, so an alert says what to set there. Resolves when it is answered. */
  openSecuritySettings: () =>
    new Promise<void>((resolve) => {
      const text = platformText('platform.screen_lock');
      Alert.alert('', text, [{ text: platformText('platform.ok'), onPress: () => resolve() }], { overLock: true });
    }),
};
