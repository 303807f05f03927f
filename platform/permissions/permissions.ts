/** "denied" may still be asked for; "blocked" only the browser's settings can change. */
export type PermissionStatus = 'granted' | 'denied' | 'blocked' | 'limited' | 'unavailable';
export type Permission = 'notifications' | 'camera';

export async function check(permission: Permission): Promise<PermissionStatus> {
  if (permission === 'camera') return checkCamera();
  return globalThis.Notification ? STATUS[Notification.permission] : 'unavailable';
}

/** Ask from a press: a browser may refuse otherwise. */
export async function request(permission: 'notifications'): Promise<PermissionStatus> {
  if ((await check(permission)) === 'denied') await Notification.requestPermission();
  return check(permission);
}

/** Not every browser lets a page ask. */
async function checkCamera(): Promise<PermissionStatus> {
  try {
    return STATUS[(await navigator.permissions.query({ name: 'camera' })).state];
  } catch {
    return 'unavailable';
  }
}

const STATUS: Record<NotificationPermission | PermissionState, PermissionStatus> = {
  granted: 'granted',
  default: 'denied',
  prompt: 'denied',
  denied: 'blocked',
};
