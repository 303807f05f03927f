/** The database engine without the layers above it. The measures compare the app with it. */
import type { SqlValue } from '@sqlite.org/sqlite-wasm';
import type { Engine, Operation } from '@/database/engine/protocol';
import { serverMigrations } from '@/database/migration/server';
import * as models from '@/database/models';
import type { Database } from '@/database/objects/database';
import { openDatabase } from '@/database/objects/open';
import { serverSchema } from '@/database/schema/server';

export const openServerDatabase = (engine: Engine, file: string): Promise<Database> =>
  openDatabase({ engine, file, schema: serverSchema, migrations: serverMigrations, models: Object.values(models) });

/** The operations that store the same rows in another database. */
export async function insertionsOf(database: Database, tables: Iterable<string> = database.tables.keys()) {
  const insertions: Operation[] = [];
  for (const table of tables) {
    // The insertion below names no columns, so the other database needs the same ones in the same
    // order as `select *` gives here.
    const rows: SqlValue[][] = await database.call('select', `select * from "${table}"`, []);
    // One mark for each column of the first row: three columns give `?, ?, ?`. An empty table has
    // no first row and gets no operation.
    const places = rows[0]?.map(() => '?').join(', ');
    if (places) insertions.push({ sql: `insert into "${table}" values (${places})`, args: rows });
  }
  return insertions;
}

/**
 * If `work` fails, the failure goes on to the caller and no time is given.
 */
export async function time(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}
