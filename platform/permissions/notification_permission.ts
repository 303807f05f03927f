let believed = globalThis.Notification?.permission;

/**
 * Undefined where there are no notifications. A page that Chromium takes down reads "denied", whatever the person has
 * chosen. So a hidden page doesn't believe that until it is seen again.
 */
export function readNotificationPermission(): NotificationPermission | undefined {
  const permission = globalThis.Notification?.permission;
  const isHidden = Reflect.get(globalThis, 'document')?.visibilityState === 'hidden'; // a service worker has none
  if (permission !== 'denied' || !isHidden) believed = permission;
  return believed;
}
