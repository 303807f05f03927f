import type { PushKind } from '@platform/notifications/notification';

export { isShown } from '@platform/notifications/notification';

/** The category of notifications that offer a field for a reply. */
export const CATEGORY = 'CAN_REPLY';
export const REPLY_ACTION = 'REPLY_ACTION';

export const NOTIFICATION_TYPE: { readonly [Kind in PushKind as Uppercase<Kind>]: Kind } = {
  CLEAR: 'clear',
  MESSAGE: 'message',
  SESSION: 'session',
};

export const NOTIFICATION_SUB_TYPE = {
  CALLS: 'calls',
} as const;

export const PushNotification = { CATEGORY, REPLY_ACTION, NOTIFICATION_TYPE } as const;
