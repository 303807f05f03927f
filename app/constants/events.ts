/** The events of `DeviceEventEmitter`. A comment describes the payload; an event without comment has none. */
export const Events = {
  /** The screen to show beside the account list; '' for none. */
  ACCOUNT_SELECT_TABLET_VIEW: 'ACCOUNT_SELECT_TABLET_VIEW',
  /** The channel's display name. */
  CHANNEL_ARCHIVED: 'CHANNEL_ARCHIVED',
  /** True when a switch begins, false when it ends. */
  CHANNEL_SWITCH: 'CHANNEL_SWITCH',
  CLOSE_BOTTOM_SHEET: 'CLOSE_BOTTOM_SHEET',
  CONFIG_CHANGED: 'CONFIG_CHANGED',
  /** True when the gallery covers the screens below it, false when it closes. */
  FREEZE_SCREEN: 'FREEZE_SCREEN',
  /** What the gallery is doing with its file: 'none', 'downloading', 'sharing' or 'copying'. */
  GALLERY_ACTIONS: 'GALLERY_ACTIONS',
  /** The channel's display name. */
  LEAVE_CHANNEL: 'LEAVE_CHANNEL',
  /** The team's display name. */
  LEAVE_TEAM: 'LEAVE_TEAM',
  /** `{ serverUrl, channelId, value }`; `value` is true when the loading begins and false when it ends. */
  LOADING_CHANNEL_POSTS: 'LOADING_CHANNEL_POSTS',
  /** What is missing: 'Team', 'Channel', 'Post' or 'Connection'. */
  NOTIFICATION_ERROR: 'NOTIFICATION_ERROR',
  /** The id of the user who was removed. */
  REMOVE_USER_FROM_CHANNEL: 'REMOVE_USER_FROM_CHANNEL',
  /** `{ userId, schemeAdmin }` */
  MANAGE_USER_CHANGE_ROLE: 'MANAGE_USER_CHANGE_ROLE',
  /** `{ serverUrl, removeServer? }` */
  SERVER_LOGOUT: 'SERVER_LOGOUT',
  /** `{ serverUrl, serverVersion }` */
  SERVER_VERSION_CHANGED: 'SERVER_VERSION_CHANGED',
  /** The URL of the server whose session has ended. */
  SESSION_EXPIRED: 'SESSION_EXPIRED',
  /** Whether the tab bar shows. */
  TAB_BAR_VISIBLE: 'TAB_BAR_VISIBLE',
  TEAM_LOAD_ERROR: 'TEAM_LOAD_ERROR',
  /** True when a switch begins, false when it ends. */
  TEAM_SWITCH: 'TEAM_SWITCH',
  /** `{ channelId, rootId, userId, username, now }`; `rootId` is empty outside threads. */
  USER_TYPING: 'USER_TYPING',
  /** As for `USER_TYPING`; `username` may be absent. */
  USER_STOP_TYPING: 'USER_STOP_TYPING',
  /** The screen whose list scrolls: `Screens.CHANNEL` or `Screens.THREAD`. */
  POST_LIST_SCROLL_TO_BOTTOM: 'POST_LIST_SCROLL_TO_BOTTOM',
  /** The URL of the server whose row shows its swipe actions; the other rows close theirs. '' closes all. */
  SWIPEABLE: 'SWIPEABLE',
  /** A record with the key `<location>-<post id>` and the value true for every post in view. */
  ITEM_IN_VIEWPORT: 'ITEM_IN_VIEWPORT',
  /** `{ location, text }`: the text for the composer of the screen `location`. */
  SEND_TO_POST_DRAFT: 'SEND_TO_POST_DRAFT',
  /** True when threads were switched on or off for the active server, false for any other server. */
  CRT_TOGGLED: 'CRT_TOGGLED',
  JOIN_CALL_BAR_VISIBLE: 'JOIN_CALL_BAR_VISIBLE',
  /** The id of the draft whose row shows its swipe actions; the other rows close theirs. */
  DRAFT_SWIPEABLE: 'DRAFT_SWIPEABLE',
  /** What was opened last from the channel list: `Screens.THREAD`, `Screens.CHANNEL` or `DRAFT`. */
  ACTIVE_SCREEN: 'ACTIVE_SCREEN',
} as const;
