import { toMilliseconds } from './duration';

const STATUS_COMMANDS: readonly string[] = ['offline', 'away', 'online', 'dnd'];
const SPECIAL_MENTIONS: ReadonlySet<string> = new Set(['all', 'channel', 'here']);
const DEFAULT_AUTOLINKED_URL_SCHEMES: readonly string[] = ['http', 'https', 'ftp', 'mailto', 'tel', 'vorlinde'];
const AUTOCOMPLETE_SPLIT_CHARACTERS: readonly string[] = ['.', '-', '_'];

export const General = {
  PAGE_SIZE_DEFAULT: 60,
  POST_CHUNK_SIZE: 60,
  POST_AROUND_CHUNK_SIZE: 10,
  CHANNELS_CHUNK_SIZE: 50,
  CHANNEL_MEMBERS_CHUNK_SIZE: 200,
  CRT_CHUNK_SIZE: 60,
  PROFILE_CHUNK_SIZE: 100,
  AUTOCOMPLETE_LIMIT_DEFAULT: 25,
  /** Roles asked for in one request. */
  MAX_GET_ROLES_BY_NAMES: 100,
  MAX_GROUP_CHANNELS_FOR_PROFILES: 50,
  MAX_USERS_IN_GM: 7,
  MIN_USERS_IN_GM: 3,

  /** Milliseconds between two looks at who is online. */
  STATUS_INTERVAL: 60_000,
  /** The pause after the last keystroke before a search runs. */
  SEARCH_TIMEOUT_MILLISECONDS: 500,
  /** From the first launch until the app asks for a review, and from then on between two such questions. */
  TIME_TO_FIRST_REVIEW: toMilliseconds({ days: 14 }),
  TIME_TO_NEXT_REVIEW: toMilliseconds({ days: 90 }),

  OUT_OF_OFFICE: 'ooo',
  OFFLINE: 'offline',
  AWAY: 'away',
  ONLINE: 'online',
  DND: 'dnd',
  /** Slash commands that set the status they are named after. */
  STATUS_COMMANDS,

  /** The name of every team's default channel. */
  DEFAULT_CHANNEL: 'town-square',
  DM_CHANNEL: 'D',
  OPEN_CHANNEL: 'O',
  PRIVATE_CHANNEL: 'P',
  GM_CHANNEL: 'G',
  CHANNEL_USER_ROLE: 'channel_user',
  /** A muted channel's `mark_unread`: only mentions make it unread. */
  MENTION: 'mention',

  TEAMMATE_NAME_DISPLAY: {
    SHOW_USERNAME: 'username',
    SHOW_NICKNAME_FULLNAME: 'nickname_full_name',
    SHOW_FULLNAME: 'full_name',
  },
  RESTRICT_DIRECT_MESSAGE_ANY: 'any',

  /** Names after an at sign that aren't usernames. */
  SPECIAL_MENTIONS,
  /** A username is also found by what follows one of these. */
  AUTOCOMPLETE_SPLIT_CHARACTERS,
  DEFAULT_AUTOLINKED_URL_SCHEMES,

  NPS_PLUGIN_ID: 'com.vorlinde.nps',
  NPS_PLUGIN_BOT_USERNAME: 'feedbackbot',
} as const;
