import { Notifications } from '@platform/notifications/notifications';
import { Platform } from '@platform/react_native/platform';
import { logDebug, logWarning } from '@/utils/log';

/** Android counts by itself. */
export async function updateAppIcon(mentions: number): Promise<void> {
  if (Platform.OS !== 'ios') return;
  try {
    const { length } = await Notifications.getDelivered();
    // They may tell of messages that the app hasn't heard of yet.
    if (!mentions && length) logDebug('The number on the app icon stays: notifications still show', length);
    else await Notifications.setBadge(mentions);
  } catch (error) {
    logWarning('The number on the app icon can’t be changed', error);
  }
}
