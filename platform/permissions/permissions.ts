/** With "denied" the person can still be asked. "blocked" can only be changed in the browser's settings. */
export type PermissionStatus = 'granted' | 'denied' | 'blocked' | 'unavailable';
type Permission = 'notifications' | 'camera' | 'microphone';

export async function check(permission: Permission): Promise<PermissionStatus> {
  switch (permission) {
    case 'notifications':
      return getNotificationStatus();
    case 'camera':
      return (await query('camera')) ?? 'unavailable';
    case 'microphone':
      // A page that came without HTTPS has no media devices.
      return globalThis.navigator?.mediaDevices ? ((await query('microphone')) ?? 'denied') : 'unavailable';
  }
}

export const getNotificationStatus = (): PermissionStatus =>
  globalThis.Notification ? STATUS[Notification.permission] : 'unavailable';

/** Ask from a press: a browser may refuse otherwise. */
export async function request(permission: Exclude<Permission, 'camera'>): Promise<PermissionStatus> {
  if (permission === 'notifications') {
    await globalThis.Notification?.requestPermission(); // first, since a press may not outlast an "await"
    return getNotificationStatus();
  }
  const status = await check(permission);
  return status === 'denied' ? requestMicrophone() : status;
}

/** A page can only ask by opening the microphone, so it is closed again at once. */
async function requestMicrophone(): Promise<PermissionStatus> {
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    for (const track of stream.getTracks()) track.stop();
    return 'granted';
  } catch (error) {
    const isRefused = error instanceof DOMException && error.name === 'NotAllowedError';
    if (!isRefused) return 'unavailable';
    return (await query('microphone')) === 'blocked' ? 'blocked' : 'denied';
  }
}

/** `listener` hears when the microphone is allowed or refused in the browser's settings, even with the page in front. */
export function addMicrophoneListener(listener: () => void) {
  const removal = new AbortController();
  const listen = async () => {
    const status = await navigator.permissions.query({ name: 'microphone' });
    status.addEventListener('change', listener, { signal: removal.signal });
  };
  listen().catch(() => {}); // The browser doesn't tell.
  return { remove: () => removal.abort() };
}

/** Undefined when the browser doesn't tell. */
async function query(name: 'camera' | 'microphone') {
  try {
    return STATUS[(await navigator.permissions.query({ name })).state];
  } catch {
    return undefined;
  }
}

const STATUS: Record<NotificationPermission | PermissionState, PermissionStatus> = {
  granted: 'granted',
  default: 'denied',
  prompt: 'denied',
  denied: 'blocked',
};
