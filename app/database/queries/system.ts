/** Values that the app stores about a server for itself: one row for each key. */
import { map, type Observable, of, switchMap } from 'rxjs';
import { SYSTEM_IDENTIFIERS as KEYS, VL_TABLES } from '@/constants/database';
import { PushProxy } from '@/constants/push_proxy';
import type { SystemModel } from '@/database/models/system';
import { take, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { ApiChannelRetentionPolicy, ApiDataRetentionPolicy, ApiTeamRetentionPolicy } from '@/types/system';
import type { UserCustomStatus } from '@/types/user';
import { isStoredObject } from '@/utils/values';
import { findRow } from './shared';

export type GlobalThreadsTab = 'all' | 'unreads';

export interface CommonSystemValues {
  lastUnreadChannelId: string;
  currentUserId: string;
  currentTeamId: string;
  currentChannelId: string;
}

/** The notification that tells the user that the session is about to expire. */
interface ExpiredSession {
  id: string;
  notificationId: string;
  expiresAt: number;
}

interface GranularDataRetentionPolicies {
  team: ApiTeamRetentionPolicy[];
  channel: ApiChannelRetentionPolicy[];
}

const systemRows = (database: Database) => database.get<SystemModel>(VL_TABLES.SERVER.SYSTEM);

/** @public */
export const querySystemValue = (database: Database, key: string) =>
  systemRows(database).query(where('id', key), take(1));

const getValue = async (database: Database, key: string): Promise<unknown> =>
  (await findRow(systemRows(database), key))?.value;

const observeValue = (database: Database, key: string): Observable<unknown> =>
  systemRows(database)
    .observe(key)
    .pipe(map((row) => row?.value));

/** Values are stored as JSON, so a text such as "123" is read as a number. This turns it back. */
const toText = (value: unknown): string => (value ? String(value) : '');
const toInteger = (value: unknown): number => Number.parseInt(String(value), 10) || 0;
const toList = <T>(value: unknown): T[] => (Array.isArray(value) ? value : []);
const toRecord = <T extends object>(value: unknown): Partial<T> => (isStoredObject<Partial<T>>(value) ? value : {});
const toTexts = (value: unknown): Record<string, string> =>
  isStoredObject<Record<string, string>>(value) ? value : {};

// The current user, team and channel.

export const getCurrentUserId = async (database: Database) => toText(await getValue(database, KEYS.CURRENT_USER_ID));
export const getCurrentTeamId = async (database: Database) => toText(await getValue(database, KEYS.CURRENT_TEAM_ID));
export const getCurrentChannelId = async (database: Database) =>
  toText(await getValue(database, KEYS.CURRENT_CHANNEL_ID));

/** The channel that the user was leaving when the app was last closed, or is leaving now. */
export const getLeavingChannelId = async (database: Database) =>
  toText(await getValue(database, KEYS.LEAVING_CHANNEL_ID));

export const observeCurrentUserId = (database: Database) =>
  observeValue(database, KEYS.CURRENT_USER_ID).pipe(map(toText));
export const observeCurrentTeamId = (database: Database) =>
  observeValue(database, KEYS.CURRENT_TEAM_ID).pipe(map(toText));
export const observeCurrentChannelId = (database: Database) =>
  observeValue(database, KEYS.CURRENT_CHANNEL_ID).pipe(map(toText));

/** @public */
export const queryLastUnreadChannelId = (database: Database) => querySystemValue(database, KEYS.LAST_UNREAD_CHANNEL_ID);

/**
 * The channel that was unread when the user opened it, or "".
 * @public
 */
export const getLastUnreadChannelId = async (database: Database) =>
  toText(await getValue(database, KEYS.LAST_UNREAD_CHANNEL_ID));

/** Emits the id of the channel that was unread when the user opened it, or else of the current channel. */
export const observeLastUnreadChannelId = (database: Database): Observable<string> =>
  observeValue(database, KEYS.LAST_UNREAD_CHANNEL_ID).pipe(
    map(toText),
    switchMap((id) => (id ? of(id) : observeCurrentChannelId(database))),
  );

/** Rarely waits for the database: what is on screen observes the same rows, which keeps them in memory. */
export async function getCommonSystemValues(database: Database): Promise<CommonSystemValues> {
  const textOf = async (key: string) => toText((await systemRows(database).findOptional(key))?.value);
  const [currentChannelId, currentTeamId, currentUserId, lastUnreadChannelId] = await Promise.all([
    textOf(KEYS.CURRENT_CHANNEL_ID),
    textOf(KEYS.CURRENT_TEAM_ID),
    textOf(KEYS.CURRENT_USER_ID),
    textOf(KEYS.LAST_UNREAD_CHANNEL_ID),
  ]);
  return { currentChannelId, currentTeamId, currentUserId, lastUnreadChannelId };
}

// Lists and filters.

export const observeOnlyUnreads = (database: Database) => observeValue(database, KEYS.ONLY_UNREADS).pipe(map(Boolean));

/** The tab of the threads screen that was open last. */
export const observeGlobalThreadsTab = (database: Database): Observable<GlobalThreadsTab> =>
  observeValue(database, KEYS.GLOBAL_THREADS_TAB).pipe(map((tab) => (tab === 'unreads' ? tab : 'all')));

export const getRecentMentions = async (database: Database) =>
  toList<string>(await getValue(database, KEYS.RECENT_MENTIONS));
export const observeRecentMentions = (database: Database) =>
  observeValue(database, KEYS.RECENT_MENTIONS).pipe(map(toList<string>));

export const getRecentReactions = async (database: Database) =>
  toList<string>(await getValue(database, KEYS.RECENT_REACTIONS));
export const observeRecentReactions = (database: Database) =>
  observeValue(database, KEYS.RECENT_REACTIONS).pipe(map(toList<string>));

export const getRecentCustomStatuses = async (database: Database) =>
  toList<UserCustomStatus>(await getValue(database, KEYS.RECENT_CUSTOM_STATUS));
export const observeRecentCustomStatus = (database: Database) =>
  observeValue(database, KEYS.RECENT_CUSTOM_STATUS).pipe(map(toList<UserCustomStatus>));

/** The last custom theme of each team, by team id. Each is the value that its preference had. */
export const getCustomThemes = async (database: Database) => toTexts(await getValue(database, KEYS.CUSTOM_THEMES));
export const observeCustomThemes = (database: Database) =>
  observeValue(database, KEYS.CUSTOM_THEMES).pipe(map(toTexts));

/** The targets of shortened links, by link. */
export const getExpandedLinks = async (database: Database) => toTexts(await getValue(database, KEYS.EXPANDED_LINKS));
/** @public */
export const observeExpandedLinks = (database: Database) =>
  observeValue(database, KEYS.EXPANDED_LINKS).pipe(map(toTexts));

/** Team ids, the last used one first. */
export const getTeamHistory = async (database: Database) => toList<string>(await getValue(database, KEYS.TEAM_HISTORY));

// The state of the connection.

/** When the last complete sync began; 0 when there was none. */
export const getLastFullSync = async (database: Database) => toInteger(await getValue(database, KEYS.WEBSOCKET));

/**
 * When the last load began that has also brought all changes to stored users; 0 when that isn't known. Other loads may
 * have ended since then.
 */
export const getLastUserSync = async (database: Database) => toInteger(await getValue(database, KEYS.LAST_USER_SYNC));

/** Whether everything was loaded at least once. Until then, what isn't stored may still be on the server. */
export const observeIsSynced = (database: Database) =>
  observeValue(database, KEYS.WEBSOCKET).pipe(map((time) => toInteger(time) > 0));

export const getPushVerificationStatus = async (database: Database) =>
  toText(await getValue(database, KEYS.PUSH_VERIFICATION_STATUS));
export const observePushVerificationStatus = (database: Database) =>
  observeValue(database, KEYS.PUSH_VERIFICATION_STATUS).pipe(
    map((status) => (status === undefined ? PushProxy.PUSH_PROXY_STATUS_UNKNOWN : toText(status))),
  );

/** When the user was last warned that the server's version is too old. */
export const observeLastServerVersionCheck = (database: Database) =>
  observeValue(database, KEYS.LAST_SERVER_VERSION_CHECK).pipe(map(toInteger));

/**
 * The text of the last banner that the user dismissed. If the text is valid JSON, such as a number, it comes parsed.
 */
export const observeLastDismissedAnnouncement = (database: Database): Observable<unknown> =>
  observeValue(database, KEYS.LAST_DISMISSED_BANNER);

/**
 * Resolves to undefined when no notification about the session's end was ever scheduled, and to an empty object after
 * it was cancelled.
 */
export async function getExpiredSession(database: Database): Promise<Partial<ExpiredSession> | undefined> {
  const row = await findRow(systemRows(database), KEYS.SESSION_EXPIRATION);
  return row && toRecord<ExpiredSession>(row.value);
}

// Data retention.

export async function getGlobalDataRetentionPolicy(
  database: Database,
): Promise<Partial<ApiDataRetentionPolicy> | undefined> {
  const row = await findRow(systemRows(database), KEYS.DATA_RETENTION_POLICIES);
  return row && toRecord<ApiDataRetentionPolicy>(row.value);
}

export async function getGranularDataRetentionPolicies(
  database: Database,
): Promise<GranularDataRetentionPolicies | undefined> {
  const row = await findRow(systemRows(database), KEYS.GRANULAR_DATA_RETENTION_POLICIES);
  return row && { team: [], channel: [], ...toRecord<GranularDataRetentionPolicies>(row.value) };
}

/** When this device last deleted messages under the data retention policy. */
export async function getLastGlobalDataRetentionRun(database: Database): Promise<number | undefined> {
  const row = await findRow(systemRows(database), KEYS.LAST_DATA_RETENTION_RUN);
  return row && toInteger(row.value);
}
