// A server's database in memory, for tests.

import { serverMigrations } from '@/database/migration/server';
import * as models from '@/database/models';
import type { ChannelModel } from '@/database/models/channel';
import type { PostModel } from '@/database/models/post';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { openDatabase } from '@/database/objects/open';
import { ServerDataOperator } from '@/database/operator/server_operator';
import { serverSchema } from '@/database/schema/server';
import { MemoryEngine } from '@/database/testing/memory_engine';

export const engine = await MemoryEngine.create();
export const options = {
  engine,
  file: 'test.db',
  schema: serverSchema,
  migrations: serverMigrations,
  models: Object.values(models),
};

export const openTestDatabase = () => openDatabase(options);

let opened = 0;

/**
 * Opens an empty database with its operator. Tests may put the pair into `serverDatabases` of
 * `DatabaseManagerSingleton`.
 */
export async function openTestOperator() {
  const database = await openDatabase({ ...options, file: `server${opened++}.db` });
  return { database, operator: new ServerDataOperator(database) };
}

/** Reads rows as texts: each row's values, separated by blanks. */
export const readRows = async (database: Database, sql: string) =>
  (await database.select(sql)).map((row) => Object.values(row).join(' '));

/** A record's own properties. */
type Values<T extends Model> = Partial<Omit<T, keyof Model>>;

/** Without a named model, any property is allowed. */
type Content<T extends Model> = { id: string } & (Model extends T ? Record<string, unknown> : Values<T>);

export const newRecord = <T extends Model>(database: Database, table: string, content: Content<T>) =>
  database.get<T>(table).prepareCreate((record) => Object.assign(record, content));

export const newPost = (database: Database, id: string, values: Values<PostModel> = {}) =>
  newRecord<PostModel>(database, 'Post', { id, channelId: 'c1', ...values });

export const newChannel = (database: Database, id: string, values: Values<ChannelModel> = {}) =>
  newRecord<ChannelModel>(database, 'Channel', { id, ...values });

export const save = (database: Database, ...records: Model[]) => database.write(() => database.batch(records), 'save');

/** Waits until live queries have emitted everything written so far. */
export async function settle() {
  for (let calm = 0; calm < 3; ) {
    const start = performance.now();
    await new Promise((resolve) => setTimeout(resolve, 10));
    calm = performance.now() - start < 15 ? calm + 1 : 0; // a late timer means that other work is still running
  }
}

export const ids = (records: Model[]) => records.map(({ id }) => id).join(' ');
