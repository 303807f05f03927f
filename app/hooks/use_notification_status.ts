import { Notifications } from '@platform/notifications/notifications';
import { getNotificationStatus, type PermissionStatus } from '@platform/permissions/permissions';
import { useSyncExternalStore } from 'react';

/** Whether this device may show notifications, also after a change in the browser's settings. */
export const useNotificationStatus = (): PermissionStatus => useSyncExternalStore(follow, getNotificationStatus);

function follow(redraw: () => void) {
  const subscription = Notifications.addListener('permissionChanged', redraw);
  return () => subscription.remove();
}
