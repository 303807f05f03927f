export const ALL = 'all';
/** The channel follows the level that the user has chosen for all channels. */
export const DEFAULT = 'default';
export const MENTION = 'mention';
export const NONE = 'none';

export const NotificationLevel = { ALL, DEFAULT, MENTION, NONE } as const;
