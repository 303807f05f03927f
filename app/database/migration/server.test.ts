import { readFileSync } from 'node:fs';
import type { SqlValue } from '@sqlite.org/sqlite-wasm';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import * as models from '@/database/models';
import type { Database } from '@/database/objects/database';
import { deleteDatabase, openDatabase } from '@/database/objects/open';
import { schema as appSchema } from '@/database/schema/app';
import { serverSchema } from '@/database/schema/server';
import { engine } from '@/database/testing/test_database';
import { appMigrations } from './app';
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

/** Turns the file into one of an earlier version. */
async function takeTo(version: number, statements: string[]) {
  const connection = -1;
  await engine.call('open', connection, file);
  await engine.call('migrate', connection, statements, version);
  await engine.call('close', connection);
}

/** Each line of the file makes a table or an index, as the first version of the app did. */
const readFirst = (name: string) => readFileSync(`app/database/testing/${name}.sql`, 'utf8').trim().split('\n');

test.each([
  ['a server', 'first_server', serverSchema, serverMigrations],
  ['the app', 'first_app', appSchema, appMigrations],
])(
  '%s’s tables of the first version become like new ones: each change has a migration',
  async (_, first, schema, migrations) => {
    await deleteDatabase(engine, file);
    await takeTo(1, readFirst(first));
    const [old, fresh] = [
      await openDatabase({ engine, file, schema, migrations, models: [] }),
      await openDatabase({ engine, file: 'new.db', schema, models: [] }),
    ];
    expect(await shapeOf(old)).toEqual(await shapeOf(fresh));
    await fresh.delete();
  },
);

test('a file of the first version keeps its rows', async () => {
  await deleteDatabase(engine, file);
  await takeTo(1, [...readFirst('first_server'), `insert into "Post" ("id", "message") values ('p1', 'old')`]);
  const database = await open();
  expect(await database.select('select id, message, message_source from Post')).toEqual([
    { id: 'p1', message: 'old', message_source: '' },
  ]);
  expect(migrationEvents.onStart).toHaveBeenCalledTimes(1);
  expect(migrationEvents.onSuccess).toHaveBeenCalledTimes(1);
});

test('the newest migration leads to the version of the schema', () =>
  expect(serverMigrations.at(-1)?.toVersion).toBe(serverSchema.version));

test('an index that is there already is no obstacle', async () => {
  await takeTo(5, []);
  await open(6);
  await open(6);
  expect(migrationEvents.onSuccess).toHaveBeenCalledTimes(1);
  expect(migrationEvents.onError).not.toHaveBeenCalled();
});
