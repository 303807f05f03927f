import { toMilliseconds } from './duration';

/** The `type` of a post. One that begins with SYSTEM_MESSAGE_PREFIX is a system message. */
export const PostTypes = {
  CHANNEL_DELETED: 'system_channel_deleted',
  CHANNEL_UNARCHIVED: 'system_channel_restored',
  DISPLAYNAME_CHANGE: 'system_displayname_change',
  CONVERT_CHANNEL: 'system_convert_channel',
  EPHEMERAL: 'system_ephemeral',
  EPHEMERAL_ADD_TO_CHANNEL: 'system_ephemeral_add_to_channel',
  HEADER_CHANGE: 'system_header_change',
  PURPOSE_CHANGE: 'system_purpose_change',
  SYSTEM_MESSAGE_PREFIX: 'system_',
  JOIN_LEAVE: 'system_join_leave',
  JOIN_CHANNEL: 'system_join_channel',
  GUEST_JOIN_CHANNEL: 'system_guest_join_channel',
  LEAVE_CHANNEL: 'system_leave_channel',
  ADD_REMOVE: 'system_add_remove',
  ADD_TO_CHANNEL: 'system_add_to_channel',
  ADD_GUEST_TO_CHANNEL: 'system_add_guest_to_chan',
  REMOVE_FROM_CHANNEL: 'system_remove_from_channel',
  JOIN_TEAM: 'system_join_team',
  LEAVE_TEAM: 'system_leave_team',
  ADD_TO_TEAM: 'system_add_to_team',
  REMOVE_FROM_TEAM: 'system_remove_from_team',
  COMBINED_USER_ACTIVITY: 'system_combined_user_activity',
  ME: 'me',
  ADD_BOT_TEAMS_CHANNELS: 'add_bot_teams_channels',
  SYSTEM_AUTO_RESPONDER: 'system_auto_responder',
  CUSTOM_CALLS: 'custom_calls',
  CUSTOM_CALLS_RECORDING: 'custom_calls_recording',
} as const;

/** Types that the post list folds into one line of user activity. */
const USER_ACTIVITY_POST_TYPES: readonly string[] = [
  PostTypes.ADD_TO_CHANNEL,
  PostTypes.JOIN_CHANNEL,
  PostTypes.LEAVE_CHANNEL,
  PostTypes.REMOVE_FROM_CHANNEL,
  PostTypes.ADD_TO_TEAM,
  PostTypes.JOIN_TEAM,
  PostTypes.LEAVE_TEAM,
  PostTypes.REMOVE_FROM_TEAM,
];

/** Posts of these types don't make a channel unread. */
const IGNORE_POST_TYPES: readonly string[] = [
  PostTypes.ADD_REMOVE,
  PostTypes.ADD_TO_CHANNEL,
  PostTypes.CHANNEL_DELETED,
  PostTypes.CHANNEL_UNARCHIVED,
  PostTypes.JOIN_LEAVE,
  PostTypes.JOIN_CHANNEL,
  PostTypes.LEAVE_CHANNEL,
  PostTypes.REMOVE_FROM_CHANNEL,
  PostTypes.JOIN_TEAM,
  PostTypes.LEAVE_TEAM,
  PostTypes.ADD_TO_TEAM,
  PostTypes.REMOVE_FROM_TEAM,
];

export const PostPriorityType = {
  STANDARD: '',
  URGENT: 'urgent',
  IMPORTANT: 'important',
} as const;

export const PostPriorityColors = {
  URGENT: '#D24B4E',
  IMPORTANT: '#5D89EA',
} as const;

/** Milliseconds after which a post that is still being sent counts as failed. */
export const POST_TIME_TO_FAIL = toMilliseconds({ seconds: 10 });

export const Post = {
  /** Milliseconds between two posts of one user up to which the second post shows no header. */
  POST_COLLAPSE_TIMEOUT: toMilliseconds({ minutes: 5 }),
  POST_TYPES: PostTypes,
  USER_ACTIVITY_POST_TYPES,
  IGNORE_POST_TYPES,
  POST_TIME_TO_FAIL,
} as const;
