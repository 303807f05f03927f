import { Platform } from '@platform/react_native/platform';

export const BOTTOM_TAB_HEIGHT = 52;
export const BOTTOM_TAB_ICON_SIZE = 31.2;
export const BOTTOM_TAB_PROFILE_PHOTO_SIZE = 22;
export const BOTTOM_TAB_STATUS_SIZE = 12;

export const PROFILE_PICTURE_SIZE = 32;
export const PROFILE_PICTURE_EMOJI_SIZE = 28;

export const TEAM_SIDEBAR_WIDTH = 72;
/**
 * The width of the channel list together with the team sidebar. The sizes of pictures in posts and the place of the
 * snack bar follow from it.
 */
export const TABLET_SIDEBAR_WIDTH = 320;

export const TABLET_HEADER_HEIGHT = 44;
export const DEFAULT_HEADER_HEIGHT = Platform.select({ android: 56, default: 44 });
/** How much a large title, and a subtitle below it, add to the height of a header. */
export const LARGE_HEADER_TITLE_HEIGHT = 60;
export const SUBTITLE_HEIGHT = 24;

export const STATUS_BAR_HEIGHT = 20;
export const KEYBOARD_TRACKING_OFFSET = 72;

export const SEARCH_INPUT_HEIGHT = Platform.select({ android: 40, default: 36 });
export const SEARCH_INPUT_MARGIN = 5;

export const JOIN_CALL_BAR_HEIGHT = 40;
export const CURRENT_CALL_BAR_HEIGHT = 60;
export const CALL_ERROR_BAR_HEIGHT = 52;
export const CALL_NOTIFICATION_BAR_HEIGHT = 40;
export const ANNOUNCEMENT_BAR_HEIGHT = 40;
export const BOOKMARKS_BAR_HEIGHT = 48;

/** On a tablet, forms and settings are a column of this width in the middle of their screen. */
export const COLUMN_WIDTH = 640;
export const COLUMN = { alignSelf: 'center', maxWidth: COLUMN_WIDTH, width: '100%' } as const;
/** The margins at the sides of that column, for what fills the whole width. On a phone they are `points` wide. */
export const columnMargin = (points: number) => `max(${points}px, calc(50% - ${COLUMN_WIDTH / 2 - points}px))`;

/** Unseen, but forced colours draw it. They leave out the ground by which a bar differs from what it lies over. */
export const FLOATING_EDGE = { outlineColor: 'transparent', outlineStyle: 'solid', outlineWidth: 1 } as const;

/** Windows lower than this are those of phones in landscape. */
export const LOW_WINDOW = 500;

export const HOME_PADDING = { paddingLeft: 18, paddingRight: 20 } as const;

export const View = {
  BOTTOM_TAB_HEIGHT,
  BOTTOM_TAB_ICON_SIZE,
  PROFILE_PICTURE_SIZE,
  PROFILE_PICTURE_EMOJI_SIZE,
  TEAM_SIDEBAR_WIDTH,
  TABLET_SIDEBAR_WIDTH,
  TABLET_HEADER_HEIGHT,
  DEFAULT_HEADER_HEIGHT,
  LARGE_HEADER_TITLE_HEIGHT,
  SUBTITLE_HEIGHT,
  STATUS_BAR_HEIGHT,
  KEYBOARD_TRACKING_OFFSET,
  SEARCH_INPUT_HEIGHT,

  /** The values of a select field's `data_source`, which say where its options come from. */
  DATA_SOURCE_USERS: 'users',
  DATA_SOURCE_CHANNELS: 'channels',
  DATA_SOURCE_DYNAMIC: 'dynamic',
} as const;
