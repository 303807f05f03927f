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

/** An empty one for each call, with its operator. The pair can stand in the database manager's `serverDatabases`. */
export async function openTestOperator() {
  const database = await openDatabase({ ...options, file: `server${opened++}.db` });
  return { database, operator: new ServerDataOperator(database) };
}

/** Each row's values, with blanks between. */
export const readRows = async (database: Database, sql: string) =>
  (await database.select(sql)).map((row) => Object.values(row).join(' '));

/** A record's own properties. */
type Values<T extends Model> = Partial<Omit<T, keyof Model>>;

/** Where the model isn't named, any property will do. */
type Content<T extends Model> = { id: string } & (Model extends T ? Record<string, unknown> : Values<T>);

export const newRecord = <T extends Model>(database: Database, table: string, content: Content<T>) =>
  database.get<T>(table).prepareCreate((record) => Object.assign(record, content));

export const newPost = (database: Database, id: string, values: Values<PostModel> = {}) =>
  newRecord<PostModel>(database, 'Post', { id, channelId: 'c1', ...values });

export const newChannel = (database: Database, id: string, values: Values<ChannelModel> = {}) =>
  newRecord<ChannelModel>(database, 'Channel', { id, ...values });

export const save = (database: Database, ...records: Model[]) => database.write(() => database.batch(records), 'save');

/** Time for everything written so far to reach the observers. */
export async function settle() {
  for (let calm = 0; calm < 3; ) {
    const start = performance.now();
    await new Promise((resolve) => setTimeout(resolve, 10));
    calm = performance.now() - start < 15 ? calm + 1 : 0; // on a busy machine the work before us takes longer
  }
}

export const ids = (records: Model[]) => records.map(({ id }) => id).join(' ');
