/** Whether a server can send push notifications, as stored. */
export const PUSH_PROXY_STATUS_VERIFIED = 'verified';
export const PUSH_PROXY_STATUS_UNKNOWN = 'unknown';
export const PUSH_PROXY_STATUS_NOT_AVAILABLE = 'not_available';

/** The same, as a server's ping answers it. */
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
