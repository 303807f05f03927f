/** The consequences of switching collapsed threads (CRT) on or off. */
import { attemptLocally } from '@/actions/attempt';
import { VL_TABLES } from '@/constants/database';
import type { Database } from '@/database/objects/database';
import { resetLastFullSync } from '@/database/operator/system_values';
import { getConfig } from '@/database/queries/config';
import { getHasCRTChanged, getIsCRTEnabled } from '@/database/queries/crt';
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

const DEPENDENT = [THREAD, THREADS_IN_TEAM, THREAD_PARTICIPANT, TEAM_THREADS_SYNC, MY_CHANNEL, CHANNEL_BOOKMARK];

/**
 * Tables of stretches (spans of time from which all posts are stored), with the column by which posts belong to them.
 */
const STRETCHES = [
  [POSTS_IN_CHANNEL, 'channel_id'],
  [POSTS_IN_THREAD, 'root_id'],
] as const;

/**
 * Whether storing these preferences would switch collapsed threads on or off. The server may overrule the user's
 * choice.
 */
export async function switchesCRT(database: Database, preferences: ApiPreference[]): Promise<boolean> {
  if (!(await getHasCRTChanged(database, preferences))) return false;
  const willBe = processIsCRTEnabled(preferences, await getConfig(database));
  return willBe !== (await getIsCRTEnabled(database));
}

/**
 * Deletes all data that depends on collapsed threads, so that it is loaded again. Unsent messages stay, together with a
 * stretch that lets their list find them.
 */
export const truncateCrtRelatedTables = (serverUrl: string) =>
  attemptLocally('error on truncateCrtRelatedTables', serverUrl, async ({ database, operator }) => {
    const statements = [
      { sql: `delete from ${POST} where id <> pending_post_id` },
      ...DEPENDENT.map((table) => ({ sql: `delete from ${table}` })),
      ...STRETCHES.flatMap(([table, column]) => shrinkToPosts(table, column)),
    ];
    const tables = [POST, ...DEPENDENT, ...STRETCHES.map(([table]) => table)];
    await database.write(() => database.execute(statements, tables), 'truncateCrtRelatedTables');
    await resetLastFullSync(operator);
    return {};
  });

function shrinkToPosts(table: string, column: string) {
  const time = (edge: string) =>
    `(select ${edge}(create_at) from ${POST} where ${POST}.${column} = ${table}.${column})`;
  return [
    { sql: `delete from ${table} where ${column} not in (select ${column} from ${POST})` },
    { sql: `update ${table} set earliest = ${time('min')}, latest = ${time('max')}` },
  ];
}
