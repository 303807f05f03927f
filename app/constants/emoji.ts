/** How many different emoji the reactions to one post may have. */
export const MAX_ALLOWED_REACTIONS = 40;
/** How many recently used emoji are kept. */
export const MAX_RECENT_EMOJIS = 27;
export const SORT_BY_NAME = 'name';
export const EMOJIS_PER_PAGE = 90;
export const EMOJI_SIZE = 34;
export const EMOJI_ROW_MARGIN = 12;
export const EMOJIS_PER_ROW = 7;
export const EMOJIS_PER_ROW_TABLET = 9;

export const EMOJI_CATEGORY_ICONS = {
  recent: 'clock-outline',
  'smileys-emotion': 'emoticon-happy-outline',
  'people-body': 'account-outline',
  'animals-nature': 'leaf-outline',
  'food-drink': 'food-apple',
  'travel-places': 'airplane-variant',
  activities: 'basketball',
  objects: 'lightbulb-outline',
  symbols: 'heart-outline',
  flags: 'flag-outline',
  custom: 'emoticon-custom-outline',
} as const;

/** The skin tones by code point. The alias of an emoji in a skin tone ends with the name of that tone. */
export const skinCodes = {
  '1F3FF': 'dark_skin_tone',
  '1F3FE': 'medium_dark_skin_tone',
  '1F3FD': 'medium_skin_tone',
  '1F3FC': 'medium_light_skin_tone',
  '1F3FB': 'light_skin_tone',
  default: 'default',
} as const;

export type SkinCode = keyof typeof skinCodes;

export const EMOJI_DEFAULT_SKIN: SkinCode = 'default';

/** `:smile:` at the start of a text. The first group is the emoji's name. */
export const reEmoji = /^:([a-z0-9_+-]+):(?!\w)/i;

/** An emoticon at the start of a text, perhaps escaped for HTML. */
export const reEmoticon =
  /^(?::-?[)\]dp[@(/s|$o]|;-?\)|x-d|:-x|:['’`]-?\(|:&#(?:x27|39);\(|(?:<|&lt;)\/?3)(?=$|[\s*_~?])/i;

/** The text up to where the next emoji or emoticon may begin: always one character or more. */
export const reMain = /^[\s\S]+?(?=[:;x<]|$)/i;

export const Emoji = {
  MAX_ALLOWED_REACTIONS,
  SORT_BY_NAME,
  EMOJI_SIZE,
  EMOJI_ROW_MARGIN,
  EMOJIS_PER_ROW,
  EMOJIS_PER_ROW_TABLET,
  EMOJI_CATEGORY_ICONS,
} as const;
