import { toMilliseconds } from './duration';

/** How many entries one request asks for, or names at most. */
const RequestSizes = {
  PAGE_SIZE_DEFAULT: 60,
  POST_CHUNK_SIZE: 60,
  POST_AROUND_CHUNK_SIZE: 10,
  CRT_CHUNK_SIZE: 60,
  CHANNELS_CHUNK_SIZE: 50,
  CHANNEL_MEMBERS_CHUNK_SIZE: 200,
  PROFILE_CHUNK_SIZE: 100,
  AUTOCOMPLETE_LIMIT_DEFAULT: 25,
  MAX_GET_ROLES_BY_NAMES: 100,
  MAX_GROUP_CHANNELS_FOR_PROFILES: 50,
} as const;

const STATUS_COMMANDS: readonly string[] = ['offline', 'away', 'online', 'dnd'];

const Users = {
  ONLINE: 'online',
  AWAY: 'away',
  DND: 'dnd',
  OFFLINE: 'offline',
  OUT_OF_OFFICE: 'ooo',
  /** Slash commands that set the status they are named after. */
  STATUS_COMMANDS,
  /** Milliseconds between two requests for the statuses of the known users. */
  STATUS_INTERVAL: 60_000,
  TEAMMATE_NAME_DISPLAY: {
    SHOW_USERNAME: 'username',
    SHOW_NICKNAME_FULLNAME: 'nickname_full_name',
    SHOW_FULLNAME: 'full_name',
  },
} as const;

const Channels = {
  OPEN_CHANNEL: 'O',
  PRIVATE_CHANNEL: 'P',
  DM_CHANNEL: 'D',
  GM_CHANNEL: 'G',
  /** The name of every team's default channel. */
  DEFAULT_CHANNEL: 'town-square',
  CHANNEL_USER_ROLE: 'channel_user',
  /** The `mark_unread` of a muted channel, which only mentions make unread. */
  MENTION: 'mention',
  MIN_USERS_IN_GM: 3,
  /** Without oneself. `MIN_USERS_IN_GM` counts oneself. */
  MAX_USERS_IN_GM: 7,
  /** The server's `RestrictDirectMessage` when users may write to anybody, not only to members of their team. */
  RESTRICT_DIRECT_MESSAGE_ANY: 'any',
} as const;

const SPECIAL_MENTIONS: ReadonlySet<string> = new Set(['all', 'channel', 'here']);
const DEFAULT_AUTOLINKED_URL_SCHEMES: readonly string[] = ['http', 'https', 'ftp', 'mailto', 'tel', 'vorlinde'];
const AUTOCOMPLETE_SPLIT_CHARACTERS: readonly string[] = ['.', '-', '_'];

const Texts = {
  /** Names after an "@" that aren't usernames. */
  SPECIAL_MENTIONS,
  DEFAULT_AUTOLINKED_URL_SCHEMES,
  /** The pause after the last keystroke before a search runs. */
  SEARCH_TIMEOUT_MILLISECONDS: 500,
  /** A search also finds a username by each part that follows one of these. */
  AUTOCOMPLETE_SPLIT_CHARACTERS,
} as const;

const Feedback = {
  /** How long after the first launch the app first asks for a review. */
  TIME_TO_FIRST_REVIEW: toMilliseconds({ days: 14 }),
  /** How long the app then waits before it asks again. */
  TIME_TO_NEXT_REVIEW: toMilliseconds({ days: 90 }),
  /** The plug-in that takes the feedback of users. */
  NPS_PLUGIN_ID: 'com.vorlinde.nps',
  NPS_PLUGIN_BOT_USERNAME: 'feedbackbot',
} as const;

export const General = { ...RequestSizes, ...Users, ...Channels, ...Texts, ...Feedback } as const;
