/** What the app keeps about a server for itself: one row for each key, with a reader, a stream or a writer of its own. */
import { map, type Observable, of, switchMap } from 'rxjs';
import { SYSTEM_IDENTIFIERS as KEYS, VL_TABLES } from '@/constants/database';
import { PushProxy } from '@/constants/push_proxy';
import type { SystemModel } from '@/database/models/system';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import type { ApiChannelRetentionPolicy, ApiDataRetentionPolicy, ApiTeamRetentionPolicy } from '@/types/system';
import type { ApiCustomStatus } from '@/types/user';
import { logError } from '@/utils/log';

export type GlobalThreadsTab = 'all' | 'unreads';

export interface CommonSystemValues {
  lastUnreadChannelId: string;
  currentUserId: string;
  currentTeamId: string;
  currentChannelId: string;
}

/** The notification that is to tell that the session ends. */
interface ExpiredSession {
  id: string;
  notificationId: string;
  expiresAt: number;
}

interface GranularDataRetentionPolicies {
  team: ApiTeamRetentionPolicy[];
  channel: ApiChannelRetentionPolicy[];
}

type Stored = Partial<CommonSystemValues> & { error?: unknown };

const systemRows = (database: Database) => database.get<SystemModel>(VL_TABLES.SERVER.SYSTEM);

export const querySystemValue = (database: Database, key: string) => systemRows(database).query(where('id', key));

export const queryLastUnreadChannelId = (database: Database) => querySystemValue(database, KEYS.LAST_UNREAD_CHANNEL_ID);

/** Nothing for a missing row, and when it can't be read. */
async function findRow(database: Database, key: string): Promise<SystemModel | undefined> {
  try {
    return await systemRows(database).findOptional(key);
  } catch {
    return undefined;
  }
}

const getValue = async (database: Database, key: string): Promise<unknown> => (await findRow(database, key))?.value;

const observeValue = (database: Database, key: string): Observable<unknown> =>
  systemRows(database)
    .observe(key)
    .pipe(map((row) => row?.value));

/** A text that is JSON too, such as digits, comes back parsed. */
const toText = (value: unknown): string => (value ? String(value) : '');
const toInteger = (value: unknown): number => Number.parseInt(String(value), 10) || 0;
const toList = <T>(value: unknown): T[] => (Array.isArray(value) ? value : []);
const isRecord = <T extends object>(value: unknown): value is T => typeof value === 'object' && value !== null;
const toRecord = <T extends object>(value: unknown): Partial<T> => (isRecord<Partial<T>>(value) ? value : {});
const toLinks = (value: unknown): Record<string, string> => (isRecord<Record<string, string>>(value) ? value : {});

// The current user, team and channel.

export const getCurrentUserId = async (database: Database) => toText(await getValue(database, KEYS.CURRENT_USER_ID));
export const getCurrentTeamId = async (database: Database) => toText(await getValue(database, KEYS.CURRENT_TEAM_ID));
export const getCurrentChannelId = async (database: Database) =>
  toText(await getValue(database, KEYS.CURRENT_CHANNEL_ID));
export const getLastUnreadChannelId = async (database: Database) =>
  toText(await getValue(database, KEYS.LAST_UNREAD_CHANNEL_ID));

export const observeCurrentUserId = (database: Database) =>
  observeValue(database, KEYS.CURRENT_USER_ID).pipe(map(toText));
export const observeCurrentTeamId = (database: Database) =>
  observeValue(database, KEYS.CURRENT_TEAM_ID).pipe(map(toText));
export const observeCurrentChannelId = (database: Database) =>
  observeValue(database, KEYS.CURRENT_CHANNEL_ID).pipe(map(toText));

/** The current channel while there is none. */
export const observeLastUnreadChannelId = (database: Database): Observable<string> =>
  observeValue(database, KEYS.LAST_UNREAD_CHANNEL_ID).pipe(
    map(toText),
    switchMap((id) => (id ? of(id) : observeCurrentChannelId(database))),
  );

export async function getCommonSystemValues(database: Database): Promise<CommonSystemValues> {
  const { CURRENT_CHANNEL_ID, CURRENT_TEAM_ID, CURRENT_USER_ID, LAST_UNREAD_CHANNEL_ID } = KEYS;
  const keys = [CURRENT_CHANNEL_ID, CURRENT_TEAM_ID, CURRENT_USER_ID, LAST_UNREAD_CHANNEL_ID];
  const rows = await systemRows(database)
    .query(where('id', oneOf(keys)))
    .fetch();
  const textOf = (key: string) => toText(rows.find(({ id }) => id === key)?.value);
  return {
    currentChannelId: textOf(CURRENT_CHANNEL_ID),
    currentTeamId: textOf(CURRENT_TEAM_ID),
    currentUserId: textOf(CURRENT_USER_ID),
    lastUnreadChannelId: textOf(LAST_UNREAD_CHANNEL_ID),
  };
}

/** An empty text is a value; what is missing stays as it is stored. */
export async function prepareCommonSystemValues(
  operator: ServerDataOperator,
  values?: Partial<CommonSystemValues>,
): Promise<SystemModel[]> {
  if (!values) return [];
  const systems = [
    { id: KEYS.LAST_UNREAD_CHANNEL_ID, value: values.lastUnreadChannelId },
    { id: KEYS.CURRENT_USER_ID, value: values.currentUserId },
    { id: KEYS.CURRENT_TEAM_ID, value: values.currentTeamId },
    { id: KEYS.CURRENT_CHANNEL_ID, value: values.currentChannelId },
  ].filter(({ value }) => value !== undefined && value !== null);
  return operator.handleSystem({ systems, prepareRecordsOnly: true });
}

export const setCurrentUserId = (operator: ServerDataOperator, currentUserId: string) =>
  storeCommonValues(operator, { currentUserId }, 'setCurrentUserId');

export async function setCurrentTeamId(operator: ServerDataOperator, currentTeamId: string) {
  const result = await storeCommonValues(operator, { currentTeamId }, 'setCurrentTeamId');
  if (result.error) logError('error on setCurrentTeamId', result.error);
  return result;
}

export const setCurrentChannelId = (operator: ServerDataOperator, currentChannelId: string) =>
  storeCommonValues(operator, { currentChannelId }, 'setCurrentChannelId');

export const setCurrentTeamAndChannelId = (
  operator: ServerDataOperator,
  currentTeamId: string,
  currentChannelId: string,
) => storeCommonValues(operator, { currentTeamId, currentChannelId }, 'setCurrentTeamAndChannelId');

/** Gives back what it has stored, or the error. */
async function storeCommonValues(
  operator: ServerDataOperator,
  values: Partial<CommonSystemValues>,
  label: string,
): Promise<Stored> {
  try {
    await operator.batchRecords(await prepareCommonSystemValues(operator, values), label);
    return values;
  } catch (error) {
    return { error };
  }
}

// Lists and filters.

export const observeOnlyUnreads = (database: Database) => observeValue(database, KEYS.ONLY_UNREADS).pipe(map(Boolean));

/** The tab of the threads screen when it was last closed. */
export const observeGlobalThreadsTab = (database: Database): Observable<GlobalThreadsTab> =>
  observeValue(database, KEYS.GLOBAL_THREADS_TAB).pipe(map((tab) => (tab === 'unreads' ? tab : 'all')));

export const observeRecentMentions = (database: Database) =>
  observeValue(database, KEYS.RECENT_MENTIONS).pipe(map(toList<string>));

export const getRecentReactions = async (database: Database) =>
  toList<string>(await getValue(database, KEYS.RECENT_REACTIONS));
export const observeRecentReactions = (database: Database) =>
  observeValue(database, KEYS.RECENT_REACTIONS).pipe(map(toList<string>));

export const getRecentCustomStatuses = async (database: Database) =>
  toList<ApiCustomStatus>(await getValue(database, KEYS.RECENT_CUSTOM_STATUS));
export const observeRecentCustomStatus = (database: Database) =>
  observeValue(database, KEYS.RECENT_CUSTOM_STATUS).pipe(map(toList<ApiCustomStatus>));

/** Where links lead to, by link. */
export const getExpandedLinks = async (database: Database) => toLinks(await getValue(database, KEYS.EXPANDED_LINKS));
export const observeExpandedLinks = (database: Database) =>
  observeValue(database, KEYS.EXPANDED_LINKS).pipe(map(toLinks));

/** Team ids, the last used one first. */
export const getTeamHistory = async (database: Database) => toList<string>(await getValue(database, KEYS.TEAM_HISTORY));

export const patchTeamHistory = (
  operator: ServerDataOperator,
  teamIds: string[],
  { prepareRecordsOnly = false }: { prepareRecordsOnly?: boolean } = {},
) =>
  operator.handleSystem({
    systems: [{ id: KEYS.TEAM_HISTORY, value: JSON.stringify(teamIds) }],
    prepareRecordsOnly,
  });

// The state of the connection.

/** When the last complete sync began; 0 when there was none. */
export const getLastFullSync = async (database: Database) => toInteger(await getValue(database, KEYS.WEBSOCKET));

/** Whether everything was loaded at least once. Until then, what isn't stored may still be on the server. */
export const observeIsSynced = (database: Database) =>
  observeValue(database, KEYS.WEBSOCKET).pipe(map((time) => toInteger(time) > 0));

export const setLastFullSync = (operator: ServerDataOperator, time: number) =>
  operator.handleSystem({ systems: [{ id: KEYS.WEBSOCKET, value: time }], prepareRecordsOnly: false });

/** Makes the next sync a complete one. */
export async function resetLastFullSync(operator: ServerDataOperator) {
  return (await getLastFullSync(operator.database)) ? setLastFullSync(operator, 0) : [];
}

export const getPushVerificationStatus = async (database: Database) =>
  toText(await getValue(database, KEYS.PUSH_VERIFICATION_STATUS));
export const observePushVerificationStatus = (database: Database) =>
  observeValue(database, KEYS.PUSH_VERIFICATION_STATUS).pipe(
    map((status) => (status === undefined ? PushProxy.PUSH_PROXY_STATUS_UNKNOWN : toText(status))),
  );

/** When the user was last told that the server is too old. */
export const observeLastServerVersionCheck = (database: Database) =>
  observeValue(database, KEYS.LAST_SERVER_VERSION_CHECK).pipe(map(toInteger));

/** The text of the banner; parsed, where it is JSON too. */
export const observeLastDismissedAnnouncement = (database: Database): Observable<unknown> =>
  observeValue(database, KEYS.LAST_DISMISSED_BANNER);

/** Nothing when no session end was ever announced; an empty record after the notification was cancelled. */
export async function getExpiredSession(database: Database): Promise<Partial<ExpiredSession> | undefined> {
  const row = await findRow(database, KEYS.SESSION_EXPIRATION);
  return row && toRecord<ExpiredSession>(row.value);
}

// Data retention.

export async function getGlobalDataRetentionPolicy(
  database: Database,
): Promise<Partial<ApiDataRetentionPolicy> | undefined> {
  const row = await findRow(database, KEYS.DATA_RETENTION_POLICIES);
  return row && toRecord<ApiDataRetentionPolicy>(row.value);
}

export async function getGranularDataRetentionPolicies(
  database: Database,
): Promise<GranularDataRetentionPolicies | undefined> {
  const row = await findRow(database, KEYS.GRANULAR_DATA_RETENTION_POLICIES);
  return row && { team: [], channel: [], ...toRecord<GranularDataRetentionPolicies>(row.value) };
}

/** When this device last removed old messages. */
export async function getLastGlobalDataRetentionRun(database: Database): Promise<number | undefined> {
  const row = await findRow(database, KEYS.LAST_DATA_RETENTION_RUN);
  return row && toInteger(row.value);
}
