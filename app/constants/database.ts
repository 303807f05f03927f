export const VL_TABLES = {
  APP: {
    INFO: 'Info',
    GLOBAL: 'Global',
    SERVERS: 'Servers',
  },
  SERVER: {
    CATEGORY: 'Category',
    CATEGORY_CHANNEL: 'CategoryChannel',
    CHANNEL: 'Channel',
    CHANNEL_BOOKMARK: 'ChannelBookmark',
    CHANNEL_INFO: 'ChannelInfo',
    CHANNEL_MEMBERSHIP: 'ChannelMembership',
    CONFIG: 'Config',
    CUSTOM_EMOJI: 'CustomEmoji',
    DRAFT: 'Draft',
    FILE: 'File',
    GROUP: 'Group',
    GROUP_CHANNEL: 'GroupChannel',
    GROUP_MEMBERSHIP: 'GroupMembership',
    GROUP_TEAM: 'GroupTeam',
    MY_CHANNEL: 'MyChannel',
    MY_CHANNEL_SETTINGS: 'MyChannelSettings',
    MY_TEAM: 'MyTeam',
    POST: 'Post',
    POSTS_IN_CHANNEL: 'PostsInChannel',
    POSTS_IN_THREAD: 'PostsInThread',
    PREFERENCE: 'Preference',
    REACTION: 'Reaction',
    ROLE: 'Role',
    SYSTEM: 'System',
    TEAM: 'Team',
    TEAM_CHANNEL_HISTORY: 'TeamChannelHistory',
    TEAM_MEMBERSHIP: 'TeamMembership',
    TEAM_SEARCH_HISTORY: 'TeamSearchHistory',
    THREAD: 'Thread',
    THREADS_IN_TEAM: 'ThreadsInTeam',
    THREAD_PARTICIPANT: 'ThreadParticipant',
    TEAM_THREADS_SYNC: 'TeamThreadsSync',
    USER: 'User',
  },
} as const;

/** Row ids of a server's `System` table. */
export const SYSTEM_IDENTIFIERS = {
  CURRENT_CHANNEL_ID: 'currentChannelId',
  LAST_UNREAD_CHANNEL_ID: 'lastUnreadChannelId',
  CURRENT_TEAM_ID: 'currentTeamId',
  CURRENT_USER_ID: 'currentUserId',
  CUSTOM_THEMES: 'customThemes',
  DATA_RETENTION_POLICIES: 'dataRetentionPolicies',
  EXPANDED_LINKS: 'expandedLinks',
  GRANULAR_DATA_RETENTION_POLICIES: 'granularDataRetentionPolicies',
  LAST_DATA_RETENTION_RUN: 'lastDataRetentionRun',
  GLOBAL_THREADS_TAB: 'globalThreadsTab',
  LEAVING_CHANNEL_ID: 'leavingChannelId',
  LAST_DISMISSED_BANNER: 'lastDismissedBanner',
  LAST_SERVER_VERSION_CHECK: 'LastServerVersionCheck',
  LAST_USER_SYNC: 'lastUserSync',
  ONLY_UNREADS: 'onlyUnreads',
  PUSH_VERIFICATION_STATUS: 'pushVerificationStatus',
  RECENT_CUSTOM_STATUS: 'recentCustomStatus',
  RECENT_MENTIONS: 'recentMentions',
  RECENT_REACTIONS: 'recentReactions',
  SESSION_EXPIRATION: 'sessionExpiration',
  TEAM_HISTORY: 'teamHistory',
  WEBSOCKET: 'WebSocket',
} as const;

/** The ids of the `System` rows that hold wishes begin with this. */
export const WISH_ID_START = 'wish ';

/** The ids of the `System` rows that hold the names of channels which the user has left begin with this. */
export const LEFT_CHANNEL_ID_START = 'left channel ';

/** Row ids of the app's `Global` table, which also holds the rows of `Tutorial`. */
export const GLOBAL_IDENTIFIERS = {
  DEVICE_TOKEN: 'deviceToken',
  DONT_ASK_FOR_REVIEW: 'dontAskForReview',
  FIRST_LAUNCH: 'firstLaunch',
  LAST_ASK_FOR_REVIEW: 'lastAskForReview',
  ONBOARDING: 'onboarding',
  LAST_VIEWED_CHANNEL: 'lastViewedChannel',
  LAST_VIEWED_THREAD: 'lastViewedThread',
  NOTIFICATIONS_OFFERED: 'notificationsOffered',
  PUSH_DISABLED_ACK: 'pushDisabledAck',
} as const;

/** Device events about the migration of a database. */
export const MIGRATION_EVENTS = {
  MIGRATION_ERROR: 'MIGRATION_ERROR',
  MIGRATION_STARTED: 'MIGRATION_STARTED',
  MIGRATION_SUCCESS: 'MIGRATION_SUCCESS',
} as const;

/** What can be done with a record. @public */
export const OperationType = { CREATE: 'CREATE', UPDATE: 'UPDATE', DELETE: 'DELETE' } as const;

/** The kinds of databases by name, and their names by number. @public */
export const DatabaseType = { DEFAULT: 0, SERVER: 1, 0: 'DEFAULT', 1: 'SERVER' } as const;

/** @public */
export const Database = { GLOBAL_IDENTIFIERS, VL_TABLES, MIGRATION_EVENTS, SYSTEM_IDENTIFIERS } as const;
