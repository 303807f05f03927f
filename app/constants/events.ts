import type { DraftPlace } from '@/types/draft';
import { SET_CUSTOM_STATUS_FAILURE } from './custom_status';
import { MIGRATION_EVENTS } from './database';
import { Navigation } from './navigation';
import type { ActiveScreen, MainPane } from './screens';
import { WebsocketEvents } from './websocket_events';

/** The events of `DeviceEvents`. `DeviceEventPayloads` has the payload of each. */
export const Events = {
  ACCOUNT_SELECT_TABLET_VIEW: 'ACCOUNT_SELECT_TABLET_VIEW',
  CHANNEL_ARCHIVED: 'CHANNEL_ARCHIVED',
  CHANNEL_MEMBER_CHANGED: 'CHANNEL_MEMBER_CHANGED',
  CHANNEL_SWITCH: 'CHANNEL_SWITCH',
  CLOSE_BOTTOM_SHEET: 'CLOSE_BOTTOM_SHEET',
  CONFIG_CHANGED: 'CONFIG_CHANGED',
  FREEZE_SCREEN: 'FREEZE_SCREEN',
  GALLERY_ACTIONS: 'GALLERY_ACTIONS',
  LEAVE_CHANNEL: 'LEAVE_CHANNEL',
  LEAVE_TEAM: 'LEAVE_TEAM',
  LOADING_CHANNEL_POSTS: 'LOADING_CHANNEL_POSTS',
  NOTIFICATION_ERROR: 'NOTIFICATION_ERROR',
  REMOVE_USER_FROM_CHANNEL: 'REMOVE_USER_FROM_CHANNEL',
  REPLY_RETURNED: 'REPLY_RETURNED',
  MANAGE_USER_CHANGE_ROLE: 'MANAGE_USER_CHANGE_ROLE',
  MESSAGE_FAILED: 'MESSAGE_FAILED',
  SERVER_LOGOUT: 'SERVER_LOGOUT',
  SERVER_VERSION_CHANGED: 'SERVER_VERSION_CHANGED',
  SESSION_EXPIRED: 'SESSION_EXPIRED',
  TAB_BAR_VISIBLE: 'TAB_BAR_VISIBLE',
  TEAM_LOAD_ERROR: 'TEAM_LOAD_ERROR',
  TEAM_SWITCH: 'TEAM_SWITCH',
  USER_TYPING: 'USER_TYPING',
  USER_STOP_TYPING: 'USER_STOP_TYPING',
  POST_LIST_SCROLL_TO_BOTTOM: 'POST_LIST_SCROLL_TO_BOTTOM',
  SWIPEABLE: 'SWIPEABLE',
  ITEM_IN_VIEWPORT: 'ITEM_IN_VIEWPORT',
  SEND_TO_POST_DRAFT: 'SEND_TO_POST_DRAFT',
  CRT_TOGGLED: 'CRT_TOGGLED',
  JOIN_CALL_BAR_VISIBLE: 'JOIN_CALL_BAR_VISIBLE',
  DRAFT_SWIPEABLE: 'DRAFT_SWIPEABLE',
  ACTIVE_SCREEN: 'ACTIVE_SCREEN',
} as const;

export interface DeviceEventPayloads {
  /** The screen to show beside the account list, with its title; '' for none. */
  [Events.ACCOUNT_SELECT_TABLET_VIEW]: [screen: string, title?: string];
  [Events.CHANNEL_ARCHIVED]: [displayName: string];
  /** The server tells that somebody else has come into a channel or left it. */
  [Events.CHANNEL_MEMBER_CHANGED]: [{ serverUrl: string; channelId: string; userId: string; isMember: boolean }];
  /** True when a switch begins, false when it ends. */
  [Events.CHANNEL_SWITCH]: [isSwitching: boolean];
  [Events.CLOSE_BOTTOM_SHEET]: [];
  /** True when the gallery covers the screens below it, false when it closes. */
  [Events.FREEZE_SCREEN]: [isCovered: boolean];
  [Events.GALLERY_ACTIONS]: [action: GalleryAction];
  [Events.LEAVE_CHANNEL]: [displayName: string];
  [Events.LEAVE_TEAM]: [displayName: string];
  /** `value` is true while the channel's posts are loading. */
  [Events.LOADING_CHANNEL_POSTS]: [{ serverUrl: string; channelId: string; value: boolean }];
  [Events.NOTIFICATION_ERROR]: [missing: NotificationErrorKind];
  [Events.REMOVE_USER_FROM_CHANNEL]: [userId: string];
  /** A message that couldn't be sent is in its draft again. A composer that is open lacks it. */
  [Events.REPLY_RETURNED]: [place: DraftPlace, message: string];
  [Events.MANAGE_USER_CHANGE_ROLE]: [RoleChange];
  /** A message couldn't be sent, and its conversation is in front. */
  [Events.MESSAGE_FAILED]: [];
  [Events.SERVER_LOGOUT]: [ServerLogout];
  [Events.SERVER_VERSION_CHANGED]: [{ serverUrl: string; serverVersion: string }];
  [Events.SESSION_EXPIRED]: [serverUrl: string];
  [Events.TAB_BAR_VISIBLE]: [isVisible: boolean];
  /** True when a switch begins, false when it ends. */
  [Events.TEAM_SWITCH]: [isSwitching: boolean];
  [Events.USER_TYPING]: [UserTyping];
  [Events.USER_STOP_TYPING]: [UserTyping];
  /** The screen whose list scrolls: `Screens.CHANNEL` or `Screens.THREAD`. */
  [Events.POST_LIST_SCROLL_TO_BOTTOM]: [screen: string];
  /** The server whose row shows its swipe actions; the other rows close theirs. '' closes all. */
  [Events.SWIPEABLE]: [serverUrl: string];
  /** Has the key `<location>-<post id>` for every post in view. */
  [Events.ITEM_IN_VIEWPORT]: [inView: Record<string, boolean>];
  /** `location` is the screen whose composer takes the text. */
  [Events.SEND_TO_POST_DRAFT]: [{ location: string; text: string }];
  [Events.CRT_TOGGLED]: [isActiveServer: boolean];
  /** The draft whose row shows its swipe actions; the other rows close theirs. */
  [Events.DRAFT_SWIPEABLE]: [draftId: string];
  /** What was opened last from the channel list, or by the pane beside it. */
  [Events.ACTIVE_SCREEN]: [opened: ActiveScreen];

  [Navigation.NAVIGATE_TO_TAB]: [TabRequest];
  /** The pane to show beside the channel list on tablets, or nothing. */
  [Navigation.NAVIGATION_HOME]: [pane?: MainPane];
  [MIGRATION_EVENTS.MIGRATION_STARTED]: [{ dbName: string }];
  [MIGRATION_EVENTS.MIGRATION_SUCCESS]: [{ dbName: string }];
  [MIGRATION_EVENTS.MIGRATION_ERROR]: [{ dbName: string; error: unknown }];
  tabPress: [];
  [SET_CUSTOM_STATUS_FAILURE]: [];
  [WebsocketEvents.CALLS_CALL_END]: [{ serverUrl: string; channelId: string }];
}

/**
 * What is being done with an item of the gallery. Each action except "none" and "copying" downloads the file first.
 * "external" passes its path to `onDownloadSuccess`.
 */
export type GalleryAction = 'none' | 'downloading' | 'copying' | 'sharing' | 'opening' | 'external';

/** What couldn't be found or reached when a notification was opened. */
export type NotificationErrorKind = 'Channel' | 'Connection' | 'Post' | 'Team';

export interface RoleChange {
  userId: string;
  schemeAdmin: boolean;
}

export interface TabRequest {
  screen: string;
  params?: Record<string, unknown>;
}

export interface ServerLogout {
  serverUrl: string;
  /** Whether the server is also removed from the list of servers. */
  removeServer?: boolean;
  /** Whether the user is logged out because the server no longer accepts the session. */
  isRefused?: boolean;
}

export interface UserTyping {
  channelId: string;
  /** Empty or absent outside threads. */
  rootId?: string;
  userId: string;
  /** Absent when somebody stops. */
  username?: string;
  now: number;
}
