export const MULTI_SERVER = 'multiServerTutorial';
export const PROFILE_LONG_PRESS = 'profileLongPressTutorial';
export const EMOJI_SKIN_SELECTOR = 'emojiSkinSelectorTutorial';
export const DRAFTS = 'draftsTutorial';

/** Row ids of the app's `Global` table. A row is 'true' once the user has seen that tutorial. */
export const Tutorial = {
  MULTI_SERVER,
  PROFILE_LONG_PRESS,
  EMOJI_SKIN_SELECTOR,
  DRAFTS,
} as const;
