import { Notifications } from '@platform/notifications/notifications';
import { Platform } from '@platform/react_native/platform';
import { logDebug, logWarning } from '@/utils/log';

/** Sets the number on the app's icon. Android counts the notifications itself. */
export async function updateBadge(mentions: number): Promise<void> {
  if (Platform.OS !== 'ios') return;
  try {
    const { length } = await Notifications.getDelivered();
    // These notifications may be about messages that the app hasn't received yet.
    if (!mentions && length) logDebug('The number on the app icon stays: notifications still show', length);
    else await Notifications.setBadge(mentions);
  } catch (error) {
    logWarning('The number on the app icon can’t be changed', error);
  }
}
