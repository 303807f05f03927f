/** Whether a server can send push notifications, as the app stores it. */
export const PUSH_PROXY_STATUS_VERIFIED = 'verified';
export const PUSH_PROXY_STATUS_UNKNOWN = 'unknown';
export const PUSH_PROXY_STATUS_NOT_AVAILABLE = 'not_available';

/** The values of `CanReceiveNotifications` in a server's answer to a ping. */
export const PUSH_PROXY_RESPONSE_VERIFIED = 'true';
export const PUSH_PROXY_RESPONSE_UNKNOWN = 'unknown';
export const PUSH_PROXY_RESPONSE_NOT_AVAILABLE = 'false';

export const PushProxy = {
  PUSH_PROXY_STATUS_VERIFIED,
  PUSH_PROXY_STATUS_UNKNOWN,
  PUSH_PROXY_STATUS_NOT_AVAILABLE,
  PUSH_PROXY_RESPONSE_VERIFIED,
  PUSH_PROXY_RESPONSE_UNKNOWN,
  PUSH_PROXY_RESPONSE_NOT_AVAILABLE,
} as const;
