/*
 * Tests how the manager opens, renames, renews and deletes databases, and which trouble it
 * reports. The manager is one object that the tests share, so each test begins with a new engine
 * through `setUp` and ends with a reset. Some tests write a file through the engine before `init`,
 * others damage an open one or let a single call of the engine fail. The outcome is read back
 * through the manager or straight from the engine.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Engine, Notice } from '@/database/engine/protocol';
import { serverMigrations } from '@/database/migration/server';
import type { SystemModel } from '@/database/models/system';
import type { Database } from '@/database/objects/database';
import { createTable } from '@/database/objects/schema';
import { getCurrentUserId } from '@/database/queries/system';
import { serverSchema } from '@/database/schema/server';
import { damage } from '@/database/testing/damage';
import { MemoryEngine } from '@/database/testing/memory_engine';
import { openTestStorage } from '@/database/testing/test_storage';
import { keepUnsavedForm, keepUnsavedText } from '@/database/unsaved_text';
import { logDebug } from '@/utils/log';
import { DatabaseManagerSingleton as manager } from './database_manager';
import './server_database'; // load it now, or the first test's time includes it
import { serverRows } from './server_rows';

vi.mock('@/utils/log');

const url = 'https://a.example';
/**
 * The file in which the manager keeps the database of `url`. The name of the database is the same
 * without `.db`.
 */
const file = 'aHR0cHM6Ly9hLmV4YW1wbGU=.db';
const login = { config: { dbName: url, serverUrl: url, identifier: 'diagnostic', displayName: 'Ours' } };

let engine: MemoryEngine;
beforeEach(async () => {
  engine = await MemoryEngine.create();
  manager.setUp(() => engine);
});
afterEach(async () => {
  vi.restoreAllMocks();
  await manager.reset();
});

async function rows() {
  const servers = await serverRows(manager.getAppDatabaseAndOperator().database).query().fetch();
  // The time itself differs from run to run, so only whether one is set is compared.
  return servers.map((server) => [server.url, server.displayName, server.identifier, server.lastActiveAt > 0]);
}

/** Writes a file as an app with other tables, or of another version, would have left it. */
async function writeFile(statements: string[], version: number) {
  // Connection 999 is the tests' own. It is closed at the end, so that the manager opens the file
  // itself and meets `version` there.
  await engine.call('open', 999, file);
  await engine.call('migrate', 999, statements, version);
  await engine.call('close', 999);
}

async function keepSomething() {
  const { database } = manager.getServerDatabaseAndOperator(url);
  const fill = (row: SystemModel) => {
    row.id = 'kept';
  };
  await database.write(() => database.get<SystemModel>('System').create(fill), 'keep');
}

/**
 * Counts all rows of `System`: 1 after `keepSomething` if the file was kept, 0 if it was made
 * anew.
 */
const countKept = () => manager.getServerDatabaseAndOperator(url).database.get('System').query().fetchCount();

test('a start opens the databases in order and records the version', async () => {
  await manager.init([url, 'https://b.example']);
  expect(Object.keys(manager.serverDatabases)).toEqual([url, 'https://b.example']);
  expect(await engine.call('list')).toContain(file);
  // Without a login the url stands in for the display name, and neither an identifier nor a time
  // of use is known.
  expect(await rows()).toEqual([
    [url, url, '', false],
    ['https://b.example', 'https://b.example', '', false],
  ]);
  const { database } = manager.getAppDatabaseAndOperator();
  expect(await database.select('select db_path from Servers limit 1')).toEqual([{ db_path: `/databases/${file}` }]);
  await manager.recordVersion();
  expect(await database.get('Info').query().fetchCount()).toBe(1);
});

test('a login names the server, and the server used last is the active one', async () => {
  await manager.init([]);
  await manager.createServerDatabase(login);
  const other = 'https://b.example/chat';
  await manager.createServerDatabase({ config: { dbName: other, serverUrl: other, identifier: 'other' } });
  await manager.setActiveServerDatabase(url);
  expect(await rows()).toEqual([
    [url, 'Ours', 'diagnostic', true],
    [other, other, 'other', false],
  ]);
  expect(await manager.getActiveServerUrl()).toBe(url);
  expect(manager.searchUrl('b.example/chat')).toBe(other);
  // A url is found without its scheme, but the rest has to match to the last slash.
  expect(manager.searchUrl('b.example/chat/')).toBeUndefined();
});

test('a server that is chosen becomes the active one, though the clock was ahead when another was used', async () => {
  await manager.init([]);
  await manager.createServerDatabase(login);
  const other = 'https://b.example';
  await manager.createServerDatabase({ config: { dbName: other, serverUrl: other, identifier: 'other' } });
  // Stamps `other` with a time one hour (3,600,000 ms) ahead. A plain `Date.now()` for `url` would
  // then be the lower one, and `other` would stay active.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3_600_000);
  await manager.setActiveServerDatabase(other);
  clock.mockRestore();
  await manager.setActiveServerDatabase(url);
  expect(await manager.getActiveServerUrl()).toBe(url);
});

test('a logout leaves the row alone, and the next login finds an empty database', async () => {
  await manager.init([]);
  await manager.createServerDatabase(login);
  await manager.setActiveServerDatabase(url);
  await keepSomething();

  // The login starts before the logout is done and has to wait for it. Between the two, the row
  // has lost its identifier but not its name, and no database is open.
  const loggedOut = manager.deleteServerDatabase(url);
  const loggedIn = manager.createServerDatabase(login);
  await loggedOut;
  expect(() => manager.getServerDatabaseAndOperator(url)).toThrow(`${url} database not found`);
  expect(await rows()).toEqual([[url, 'Ours', '', false]]);
  await loggedIn;
  expect(await rows()).toEqual([[url, 'Ours', 'diagnostic', false]]);
  expect(await countKept()).toBe(0);

  await manager.destroyServerDatabase(url);
  expect(await rows()).toEqual([]);
  expect(await engine.call('list')).toEqual(['app.db']);
});

test('a logout deletes the data of a server that is in no list', async () => {
  // Without `init` there is no app database, so the logout finds no list with a row for the
  // server.
  await manager.initServerDatabase(url);
  expect(await engine.call('list')).toEqual([file]);
  await manager.deleteServerDatabase(url);
  expect(await engine.call('list')).toEqual([]);
  expect(manager.serverDatabases).toEqual({});
});

test('a logout deletes the unsaved texts of that server alone', async () => {
  const storage = openTestStorage();
  // The second url begins with the first, so a deletion by mere prefix would take its text and
  // form too. Of four entries the two with `/other` stay.
  const urls = [url, `${url}/other`];
  for (const serverUrl of urls) {
    keepUnsavedText({ serverUrl, channelId: 'c1', rootId: '' }, 'private');
    keepUnsavedForm(serverUrl, 'profile', '{}');
  }
  await manager.deleteServerDatabase(url);
  const ofOther = expect.stringContaining('/other');
  expect(Object.keys(storage)).toEqual([ofOther, ofOther]);
});

test('a login that cannot be recorded gives nothing; a start goes on', async () => {
  await manager.init([]);
  const { database } = manager.getAppDatabaseAndOperator();
  // With its table gone, the row of the server can't be written. A login then fails as a whole,
  // while `initServerDatabase` still opens the database.
  await database.write(() => database.execute([{ sql: 'alter table Servers rename to Lost' }], []), 'break');
  expect(await manager.createServerDatabase(login)).toBeUndefined();
  expect(manager.serverDatabases).toEqual({});
  await manager.initServerDatabase(url);
  expect(manager.serverDatabases[url]).toBeDefined();
});

test('a second opening closes the first and keeps the data', async () => {
  await manager.init([url]);
  await keepSomething();
  const first = manager.getServerDatabaseAndOperator(url);
  await manager.createServerDatabase(login);
  expect(first.database.closed).toBe(true);
  expect(await countKept()).toBe(1);
});

test('a file of the version before is migrated', async () => {
  // Builds the tables of the present schema, then takes the newest migration back, which gives a
  // file one version behind with something left to migrate.
  await writeFile([...serverSchema.tables.map(createTable), ...beforeNewestMigration()], serverSchema.version - 1);
  await manager.init([url]);
  expect(logDebug).toHaveBeenLastCalledWith('DB Migration success', file.replace('.db', ''));
});

/** Takes back the columns and tables of the newest migration. */
function beforeNewestMigration() {
  const steps = serverMigrations.at(-1)?.steps.join('\n') ?? '';
  // Turns `alter table "Post" add column "x"` into `alter table "Post" drop column "x"`, and below
  // a created table into a dropped one. Steps that are written in another form aren't taken back.
  const added = steps.matchAll(/(alter table "\w+") add( column "\w+")/g);
  const created = steps.matchAll(/create( table "\w+")/g);
  return [
    ...Array.from(added, ([, table, column]) => `${table} drop${column}`),
    ...Array.from(created, ([, table]) => `drop${table}`),
  ];
}

/**
 * Spoils the stored schema: each definition becomes a word that SQLite can't parse. The update
 * needs a table to be there, or it has no row to change.
 */
const malformed = `pragma writable_schema = on; update sqlite_schema set sql = 'nonsense'`;

// The `newer` file is one version ahead of what the app knows. The `failed` one is a version
// behind and has no tables, so the newest migration breaks on it.
test.each([
  ['damaged', ['create table System (id)', malformed], serverSchema.version],
  ['newer', [], serverSchema.version + 1],
  ['failed', [], serverSchema.version - 1],
] as const)('a file that is %s stays, and says why it is not open', async (reason, statements, version) => {
  await writeFile([...statements], version);
  await manager.init([url, 'https://b.example']);
  expect(Object.keys(manager.serverDatabases)).toEqual(['https://b.example']);
  expect(manager.getTrouble(url)?.reason).toBe(reason);
  // Trouble with one server's file touches neither the app database nor the other server.
  expect(manager.getTrouble()).toBeUndefined();
  expect(await engine.call('list')).toContain(file);

  await manager.destroyServerDatabase(url);
  await manager.createServerDatabase(login);
  expect(manager.getTrouble(url)).toBeUndefined();
});

const write = (database: Database, sql: string) =>
  database.write(() => database.execute([{ sql }], []), 'write in a test');

test('a damaged database is made anew with what can still be read of drafts and unsent messages', async () => {
  await manager.init([url]);
  const { database } = manager.getServerDatabaseAndOperator(url);
  await write(database, "insert into System (id, value) values ('currentUserId', 'me')");
  await write(database, "insert into Draft (id, message) values ('draft', 'Dear Bob')");
  // An unsent message has its own id as `pending_post_id`. The 200 rows below have none, and the
  // renewal leaves them behind.
  const post = (id: string) => `insert into Post (id, pending_post_id, message) values ('${id}', '${id}', 'Hello')`;
  await write(database, post('me:1'));
  // 200 messages of 1,000 characters make the table large, with one unsent message written before
  // them and one after.
  await write(
    database,
    `insert into Post (id, message) with recursive n(i) as (select 1 union all select i + 1 from n where i < 200)
     select 'p' || i, printf('%.1000c', 'x') from n`,
  );
  await write(database, post('me:2'));
  await write(database, "insert into File (id, post_id) values ('picture', 'me:2')");
  await damage(database, 'Post');
  await damage(database, 'File_post_id');

  await manager.initServerDatabase(url);
  const damaged = manager.getServerDatabaseAndOperator(url).database;
  // The file opens in spite of the damage. The sum has to read each message and so comes upon it.
  await expect(damaged.select('select sum(length(message)) from Post')).rejects.toThrow('malformed');
  expect(manager.getTrouble(url)?.reason).toBe('damaged');

  await manager.renewServerDatabase(url);
  await manager.initServerDatabase(url);
  const renewed = manager.getServerDatabaseAndOperator(url).database;
  expect(await renewed.select('select id, message from Draft union all select id, message from Post')).toEqual([
    { id: 'draft', message: 'Dear Bob' },
    { id: 'me:1', message: 'Hello' },
    { id: 'me:2', message: 'Hello' },
  ]);
  expect(await renewed.select('select id from File')).toEqual([{ id: 'picture' }]);
  expect(manager.getTrouble(url)).toBeUndefined();
});

test('drafts stay also when damage took the name of their user, or the id of one of them', async () => {
  // Without this constraint a draft can be stored with a null id, as damage might leave it. The
  // renewal drops that draft and keeps the other.
  const tables = serverSchema.tables.map(createTable).map((sql) => sql.replace('primary key not null', ''));
  const draft = "insert into Draft (id) values (null), ('draft')";
  // `System` names no current user here, so the name has to come from the `user_id` of a
  // preference.
  await writeFile([...tables, draft, "insert into Preference (id, user_id) values ('p', 'me')"], serverSchema.version);
  await manager.renewServerDatabase(url);
  await manager.initServerDatabase(url);
  const { database } = manager.getServerDatabaseAndOperator(url);
  expect(await database.select('select id from Draft')).toEqual([{ id: 'draft' }]);
  expect(await getCurrentUserId(database)).toBe('me');
});

test('the list of servers outlives damage: as it was or, where it can’t be read, from the servers’ databases', async () => {
  await manager.init([url]);
  await manager.createServerDatabase(login);
  await manager.setActiveServerDatabase(url);
  await manager.renewAppDatabase();
  await manager.init([url]);
  expect(await rows()).toEqual([[url, 'Ours', 'diagnostic', true]]);

  const config = "insert into Config (id, value) values ('DiagnosticId', 'diagnostic'), ('SiteName', 'Harbour')";
  await write(manager.getServerDatabaseAndOperator(url).database, config);
  await damage(manager.getAppDatabaseAndOperator().database, 'Servers');
  await manager.renewAppDatabase();
  await manager.init([url]);
  // `Harbour` instead of `Ours` shows that the row was put together from the server's `Config`, as
  // the damaged list couldn't be read.
  expect(await rows()).toEqual([[url, 'Harbour', 'diagnostic', true]]);
});

test('damage that shows only later is noticed too', async () => {
  await manager.init([url]);
  const { database } = manager.getServerDatabaseAndOperator(url);
  expect(manager.getTrouble(url)).toBeUndefined();
  const broken = Object.assign(new Error('database disk image is malformed'), { resultCode: 267 });
  // One call fails, the fetch below. The file itself is whole, so the manager can learn of the
  // damage only from this error.
  vi.spyOn(engine, 'call').mockRejectedValueOnce(broken);
  await expect(database.get('Post').query().fetch()).rejects.toThrow('malformed');
  expect(manager.getTrouble(url)?.reason).toBe('damaged');
});

test('a disk that is full shows at the first change', async () => {
  await manager.init([url]);
  const full = Object.assign(new Error('disk I/O error'), { resultCode: 10 });
  vi.spyOn(engine, 'call').mockRejectedValueOnce(full);
  await expect(keepSomething()).rejects.toThrow('disk I/O error');
  // A failed write to one database puts both in trouble, whereas damage stays with the database it
  // was found in.
  expect([manager.getTrouble()?.reason, manager.getTrouble(url)?.reason]).toEqual(['refused', 'refused']);
});

test.each<[Notice['notice'], string]>([
  ['failed', 'refused'],
  ['suspended', 'elsewhere'],
  ['waiting', 'waiting'],
])('when the storage is %s, all databases are %s', async (notice, reason) => {
  // Replaced when `setUp` asks for the engine; until then a notice would go nowhere.
  let tell = (_notice: Notice) => {};
  const closed: Engine = { call: () => Promise.reject(new Error('no files')) };
  manager.setUp((onNotice) => {
    tell = onNotice;
    return closed;
  });
  const seen: unknown[] = [];
  manager.observeTrouble(url).subscribe((trouble) => seen.push(trouble?.reason));
  tell({ notice });
  await manager.init([url]);
  expect([manager.getTrouble()?.reason, manager.getTrouble(url)?.reason]).toEqual([reason, reason]);
  expect(() => manager.getAppDatabaseAndOperator()).toThrow('App database not found');
  // A subscriber gets the present state at once, here none, and then the reason a single time,
  // although `init` runs after the notice.
  expect(seen).toEqual([undefined, reason]);
});

test('databases are renamed and all deleted', async () => {
  await manager.init([url]);
  await keepSomething();
  await manager.renameDatabase('missing', 'new');
  // The name is taken, so nothing happens: the app database isn't overwritten, and the file is
  // still there to be renamed next.
  await manager.renameDatabase(file.replace('.db', ''), 'app');
  await manager.renameDatabase(file.replace('.db', ''), 'new');
  expect((await engine.call('list')).sort()).toEqual(['app.db', 'new.db']);
  expect(await engine.call('open', 999, 'new.db')).toBe(serverSchema.version);
  expect(await engine.call('select', 999, 'select id from System', [])).toEqual([['kept']]);
  expect(await manager.factoryReset()).toBe(true);
  expect(await engine.call('list')).toEqual([]);
  expect(await manager.factoryReset()).toBe(false);
});
