import type { SqlValue } from '@sqlite.org/sqlite-wasm';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import * as models from '@/database/models';
import type { Database } from '@/database/objects/database';
import { deleteDatabase, openDatabase } from '@/database/objects/open';
import { serverSchema } from '@/database/schema/server';
import { engine, openTestDatabase } from '@/database/testing/test_database';
import { serverMigrations } from './server';

const file = 'old.db';
const migrationEvents = { onStart: vi.fn(), onSuccess: vi.fn(), onError: vi.fn() };
const open = (version = serverSchema.version) =>
  openDatabase({
    engine,
    file,
    schema: { ...serverSchema, version },
    migrations: serverMigrations,
    models: Object.values(models),
    migrationEvents,
  });

/** The tables with their columns, and the indexes, sorted so that two databases can be compared. */
const shapeOf = async (database: Database) => {
  const columns = await database.select(
    `select t.name as "table", c.name, c.type, c."notnull", c.dflt_value
     from sqlite_master t join pragma_table_info(t.name) c where t.type = 'table' order by 1, 2`,
  );
  const indexes = await database.select("select name, sql from sqlite_master where type = 'index' order by name");
  return { columns, indexes: indexes.map(({ name, sql }) => [name, plain(sql)]) };
};

const plain = (sql: SqlValue | undefined) => String(sql).replace('if not exists ', '').toLowerCase();

beforeEach(async () => {
  vi.clearAllMocks();
  const newest = await openDatabase({ engine, file, schema: serverSchema, models: [] });
  await newest.close();
});
afterEach(() => deleteDatabase(engine, file));

/** Turns the newest file into one of an earlier version. */
async function takeBackTo(version: number, statements: string[]) {
  const connection = -1;
  await engine.call('open', connection, file);
  await engine.call('migrate', connection, statements, version);
  await engine.call('close', connection);
}

test('a file of the first version becomes like a new one and keeps its rows', async () => {
  await takeBackTo(1, [
    'drop index "Post_type"',
    'drop index "Post_newest"',
    'drop index "Post_thread"',
    'drop table "ChannelBookmark"',
    'alter table "ChannelInfo" drop column "files_count"',
    'alter table "Draft" drop column "metadata"',
    'alter table "Draft" drop column "update_at"',
    'alter table "Post" drop column "message_source"',
    `insert into "Post" ("id", "message") values ('p1', 'old')`,
  ]);
  const database = await open();
  const fresh = await openTestDatabase();
  expect(await shapeOf(database)).toEqual(await shapeOf(fresh));
  expect(await database.select('select id, message, message_source from Post')).toEqual([
    { id: 'p1', message: 'old', message_source: '' },
  ]);
  expect(migrationEvents.onStart).toHaveBeenCalledTimes(1);
  expect(migrationEvents.onSuccess).toHaveBeenCalledTimes(1);
  await fresh.delete();
});

test('the newest migration leads to the version of the schema', () =>
  expect(serverMigrations.at(-1)?.toVersion).toBe(serverSchema.version));

test('an index that is there already is no obstacle', async () => {
  await takeBackTo(5, []);
  await open(6);
  await open(6);
  expect(migrationEvents.onSuccess).toHaveBeenCalledTimes(1);
  expect(migrationEvents.onError).not.toHaveBeenCalled();
});
