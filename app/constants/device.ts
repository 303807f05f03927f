import { getDeviceForm } from '@platform/device/split_view';

/** @public */
export const Device = {
  /** False in a narrow window, also that of a tablet which shares its screen with another app. */
  get IS_TABLET(): boolean {
    return getDeviceForm().isTablet;
  },
  /** How the token begins by which servers send to a device. */
  PUSH_NOTIFY_ANDROID: 'android_rn',
  PUSH_NOTIFY_APPLE: 'apple_rn',
} as const;
