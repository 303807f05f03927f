export const CHANNELS_CATEGORY = 'channels';
export const DMS_CATEGORY = 'direct_messages';
export const FAVORITES_CATEGORY = 'favorites';

/** Types of the built-in sidebar categories. */
export const Categories = {
  CHANNELS_CATEGORY,
  DMS_CATEGORY,
  FAVORITES_CATEGORY,
} as const;
