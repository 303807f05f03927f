import { readNotificationPermission } from './notification_permission';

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
      return checkMicrophone();
  }
}

async function checkMicrophone() {
  if (!globalThis.navigator?.mediaDevices) return 'unavailable'; // as on a page that came without HTTPS
  const status = (await query('microphone')) ?? 'denied';
  // Until people have allowed the microphone, browsers needn't list one that is there.
  return (status === 'granted' || wasMissing) && !(await isMicrophoneListed()) ? 'unavailable' : status;
}

/** Whether there was no microphone when the page last asked for it. */
let wasMissing = false;

async function isMicrophoneListed() {
  try {
    return (await navigator.mediaDevices.enumerateDevices()).some(({ kind }) => kind === 'audioinput');
  } catch {
    return true; // unless opening it shows otherwise
  }
}

export function getNotificationStatus(): PermissionStatus {
  const permission = readNotificationPermission();
  return permission ? STATUS[permission] : 'unavailable';
}

/** Ask from a press: a browser may refuse otherwise. */
export async function request(permission: Exclude<Permission, 'camera'>): Promise<PermissionStatus> {
  if (permission === 'notifications') {
    await globalThis.Notification?.requestPermission(); // first, since a press may not outlast an "await"
    return getNotificationStatus();
  }
  const status = await check(permission);
  return status === 'granted' || status === 'blocked' ? status : requestMicrophone();
}

/** A page can only ask by opening the microphone, so it is closed again at once. */
async function requestMicrophone(): Promise<PermissionStatus> {
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    for (const track of stream.getTracks()) track.stop();
    wasMissing = false;
    return 'granted';
  } catch (error) {
    const name = error instanceof DOMException ? error.name : '';
    wasMissing = name === 'NotFoundError';
    if (name !== 'NotAllowedError') return 'unavailable';
    return (await query('microphone')) === 'blocked' ? 'blocked' : 'denied';
  }
}

/**
 * `listener` hears when the microphone is allowed or refused in the browser's settings, even with the page in front, and
 * when one is plugged in.
 */
export function addMicrophoneListener(listener: () => void) {
  const removal = new AbortController();
  globalThis.navigator?.mediaDevices?.addEventListener('devicechange', listener, { signal: removal.signal });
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
