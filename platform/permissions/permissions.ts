/** "denied" may still be asked for; "blocked" only the browser's settings can change. */
export type PermissionStatus = 'granted' | 'denied' | 'blocked' | 'limited' | 'unavailable';
export type Permission = 'notifications';

export async function check(_permission: Permission): Promise<PermissionStatus> {
  return globalThis.Notification ? STATUS[Notification.permission] : 'unavailable';
}

/** Ask from a press: a browser may refuse otherwise. */
export async function request(permission: Permission): Promise<PermissionStatus> {
  if ((await check(permission)) === 'denied') await Notification.requestPermission();
  return check(permission);
}

const STATUS: Record<NotificationPermission, PermissionStatus> = {
  granted: 'granted',
  default: 'denied',
  denied: 'blocked',
};
