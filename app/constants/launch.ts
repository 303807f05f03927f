/**
 * Names the ways in which the app can come to open.
 */
export const Launch = {
  AddServer: 'add-server',
  AddServerFromDeepLink: 'add-server-deeplink',
  Normal: 'normal',
  DeepLink: 'deeplink',
  Notification: 'notification',
  Upgrade: 'upgrade',
} as const;
