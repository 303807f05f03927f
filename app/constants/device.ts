import { getDeviceForm } from '@platform/device/split_view';

interface DeviceFacts {
  /** Updated whenever the window changes between the size of a phone and that of a tablet. */
  IS_TABLET: boolean;
  readonly PUSH_NOTIFY_ANDROID: 'android_rn';
  readonly PUSH_NOTIFY_APPLE: 'apple_rn';
}

export const Device: DeviceFacts = {
  IS_TABLET: getDeviceForm().isTablet,
  PUSH_NOTIFY_ANDROID: 'android_rn',
  PUSH_NOTIFY_APPLE: 'apple_rn',
};
