/** The consequences of switching collapsed threads (CRT) on or off. */
import { VL_TABLES } from '@/constants/database';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { resetLastFullSync } from '@/database/operator/system_values';
import { getConfig } from '@/database/queries/config';
import { getHasCRTChanged, getIsCRTEnabled } from '@/database/queries/crt';
import { queryDisplayNamePreferences } from '@/database/queries/preference';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiClientConfig } from '@/types/config';
import type { ApiPreference } from '@/types/preference';
import { processIsCRTEnabled } from '@/utils/post/crt';

const {
  CHANNEL_BOOKMARK,
  MY_CHANNEL,
  POST,
  POSTS_IN_CHANNEL,
  POSTS_IN_THREAD,
  TEAM_THREADS_SYNC,
  THREAD,
  THREADS_IN_TEAM,
  THREAD_PARTICIPANT,
} = VL_TABLES.SERVER;

const DEPENDENT = [THREAD, THREADS_IN_TEAM, THREAD_PARTICIPANT, TEAM_THREADS_SYNC, CHANNEL_BOOKMARK];

/**
 * Tables of stretches (spans of time from which all posts are stored), with the column by which posts belong to them.
 */
const STRETCHES = [
  [POSTS_IN_CHANNEL, 'channel_id'],
  [POSTS_IN_THREAD, 'root_id'],
] as const;

/** What decides whether threads are collapsed. */
export interface Settings {
  preferences?: ApiPreference[];
  /** Whether the user has no other preferences than these. */
  hasAllPreferences?: boolean;
  config?: ApiClientConfig;
}

/**
 * Whether storing these settings would switch collapsed threads on or off. The server may overrule the user's choice.
 */
export async function switchesCRT(
  database: Database,
  { preferences = [], hasAllPreferences = false, config }: Settings,
): Promise<boolean> {
  if (!hasAllPreferences && !config && !(await getHasCRTChanged(database, preferences))) return false;
  const others = hasAllPreferences ? [] : await queryDisplayNamePreferences(database).fetch();
  const willBe = processIsCRTEnabled([...preferences, ...others], config ?? (await getConfig(database)));
  return willBe !== (await getIsCRTEnabled(database));
}

/**
 * Writes the settings that switch collapsed threads on or off, and in the same write deletes all data that depends on
 * the switch, so that it is loaded again. Unsent messages stay, together with a stretch by which their list finds them.
 * The user's channels stay too, so that people can see and write something until the load is done, but each counts as
 * never fetched. Call it within `inPostTurn`: answers to requests that began earlier no longer count.
 */
export async function truncateCrtRelatedTables(serverUrl: string, operator: ServerDataOperator, settings: Model[]) {
  const statements = [
    { sql: `delete from ${POST} where id <> pending_post_id` },
    { sql: `update ${MY_CHANNEL} set last_fetched_at = 0` },
    ...DEPENDENT.map((table) => ({ sql: `delete from ${table}` })),
    ...STRETCHES.flatMap(([table, column]) => shrinkToPosts(table, column)),
  ];
  const tables = [POST, MY_CHANNEL, ...DEPENDENT, ...STRETCHES.map(([table]) => table)];
  const models = [...settings, ...(await resetLastFullSync(operator))];
  await operator.batchRecords(models, 'truncateCrtRelatedTables', { statements, tables });
  EphemeralStoreSingleton.notePostsEmptied(serverUrl);
}

function shrinkToPosts(table: string, column: string) {
  const time = (edge: string) =>
    `(select ${edge}(create_at) from ${POST} where ${POST}.${column} = ${table}.${column})`;
  return [
    { sql: `delete from ${table} where ${column} not in (select ${column} from ${POST})` },
    { sql: `update ${table} set earliest = ${time('min')}, latest = ${time('max')}` },
  ];
}
