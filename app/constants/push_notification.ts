/** The category of notifications that offer a field for a reply. */
export const CATEGORY = 'CAN_REPLY';
export const REPLY_ACTION = 'REPLY_ACTION';

export const NOTIFICATION_TYPE = {
  CLEAR: 'clear',
  MESSAGE: 'message',
  SESSION: 'session',
} as const;

export const NOTIFICATION_SUB_TYPE = {
  CALLS: 'calls',
} as const;

export const PushNotification = { CATEGORY, REPLY_ACTION, NOTIFICATION_TYPE } as const;
