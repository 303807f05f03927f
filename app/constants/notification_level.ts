export const ALL = 'all';
/** The channel follows the user's own level. */
export const DEFAULT = 'default';
export const MENTION = 'mention';
export const NONE = 'none';

export const NotificationLevel = { ALL, DEFAULT, MENTION, NONE } as const;
