export const MIN_CHANNEL_NAME_LENGTH = 1;
export const MAX_CHANNEL_NAME_LENGTH = 64;

/** Values of a member's `ignore_channel_mentions`. */
export const IGNORE_CHANNEL_MENTIONS_ON = 'on';
export const IGNORE_CHANNEL_MENTIONS_OFF = 'off';
export const IGNORE_CHANNEL_MENTIONS_DEFAULT = 'default';

/** Values of a member's `channel_auto_follow_threads`. */
export const CHANNEL_AUTO_FOLLOW_THREADS_TRUE = 'on';
export const CHANNEL_AUTO_FOLLOW_THREADS_FALSE = 'off';

export const Channel = {
  MIN_CHANNEL_NAME_LENGTH,
  MAX_CHANNEL_NAME_LENGTH,
  IGNORE_CHANNEL_MENTIONS_ON,
  IGNORE_CHANNEL_MENTIONS_OFF,
  IGNORE_CHANNEL_MENTIONS_DEFAULT,
  CHANNEL_AUTO_FOLLOW_THREADS_TRUE,
  CHANNEL_AUTO_FOLLOW_THREADS_FALSE,
} as const;
