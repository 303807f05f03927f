/**
 * What `DatabaseManager` needs to open a server's database. It imports this file on first use, to keep it out of the
 * download before a login.
 */
import { LEFT_CHANNEL_ID_START, SYSTEM_IDENTIFIERS, VL_TABLES, WISH_ID_START } from '@/constants/database';
import { serverMigrations } from '@/database/migration/server';
import * as models from '@/database/models';
import type { Database } from '@/database/objects/database';
import { ServerDataOperator } from '@/database/operator/server_operator';
import { getCurrentUserId } from '@/database/queries/system';
import { serverSchema } from '@/database/schema/server';
import { type Rescued, rescueRows } from './rescue';

export const serverOptions = { schema: serverSchema, migrations: serverMigrations, models: Object.values(models) };

export const createOperator = (database: Database) => new ServerDataOperator(database);

const { CONFIG, DRAFT, FILE, POST, PREFERENCE, SYSTEM } = VL_TABLES.SERVER;
const { CURRENT_USER_ID, CUSTOM_THEMES } = SYSTEM_IDENTIFIERS;

/**
 * SQL conditions for the rows that `keepUnsent` leaves, by table. Of tables that aren't named here it leaves nothing.
 */
const UNSENT: Partial<Record<string, string>> = {
  [DRAFT]: 'true',
  [POST]: 'id = pending_post_id',
  [FILE]: `post_id in (select id from ${POST} where id = pending_post_id)`,
  [SYSTEM]: `id in ('${CURRENT_USER_ID}', '${CUSTOM_THEMES}')
    or id like '${WISH_ID_START}%' or id like '${LEFT_CHANNEL_ID_START}%'`,
};

/**
 * Reads from a damaged database what `keepUnsent` would leave, and the server's configuration, which may demand a lock.
 * Gives nothing when the id of the user to whom all this belongs can't be read. It stands in the `System` table and in
 * each of the user's preferences.
 */
export async function rescueUnsent(damaged: Database): Promise<Rescued> {
  const rescued: Rescued = new Map();
  for (const table of [SYSTEM, DRAFT, POST])
    rescued.set(table, await rescueRows(damaged, table, { condition: UNSENT[table] }));
  if (!rescued.get(SYSTEM)?.some(({ id }) => id === CURRENT_USER_ID)) {
    const [preference] = await rescueRows(damaged, PREFERENCE);
    if (!preference?.user_id) return new Map();
    rescued.get(SYSTEM)?.push({ id: CURRENT_USER_ID, value: JSON.stringify(preference.user_id) });
  }
  const value = JSON.stringify(rescued.get(POST)?.map(({ id }) => id));
  const condition = 'post_id in (select value from json_each(?2))';
  rescued.set(FILE, await rescueRows(damaged, FILE, { condition, value }));
  return rescued.set(CONFIG, await rescueRows(damaged, CONFIG));
}

/**
 * Deletes all but the drafts, messages and choices that the server hasn't taken, the names of left channels, the custom
 * themes, and the id of the user to whom they belong. Gives false when that id is missing.
 */
export async function keepUnsent(database: Database): Promise<boolean> {
  const tables = [...database.tables.keys()];
  const statements = tables.map((table) => ({ sql: `delete from "${table}" where not (${UNSENT[table] ?? 'false'})` }));
  await database.write(() => database.execute(statements, tables), 'keepUnsent');
  await database.vacuum();
  return (await getCurrentUserId(database)) !== '';
}
