/**
 * Tables whose rows get a generated id, with the columns that identify a row. When two callers prepare the same new
 * row, their ids differ, and only these columns show that both mean one row.
 */
import { VL_TABLES } from '@/constants/database';
import type { Collection } from '@/database/objects/collection';
import { oneOf, where } from '@/database/objects/conditions';
import type { Model } from '@/database/objects/model';

const { SERVER, APP } = VL_TABLES;

type Columns = [column: string, ...more: string[]];

const NATURAL_KEYS: Record<string, Columns> = {
  [SERVER.DRAFT]: ['channel_id', 'root_id'],
  [SERVER.POSTS_IN_CHANNEL]: ['channel_id', 'earliest', 'latest'],
  [SERVER.POSTS_IN_THREAD]: ['root_id', 'earliest', 'latest'],
  [SERVER.PREFERENCE]: ['category', 'name'],
  [SERVER.REACTION]: ['post_id', 'user_id', 'emoji_name'],
  [SERVER.TEAM_SEARCH_HISTORY]: ['team_id', 'term'],
  [APP.INFO]: ['version_number', 'build_number'],
};

/**
 * Gives each new record the id of the stored row with the same natural key, if any, so that it updates that row instead
 * of adding a second one.
 */
export async function adoptStoredIds(records: Model[]): Promise<void> {
  const created = records.filter((record) => record.isNew);
  for (const [table, columns] of Object.entries(NATURAL_KEYS)) {
    const group = created.filter((record) => record.table === table);
    const [first] = group;
    if (first) await adoptIn(first.collection, columns, group);
  }
}

async function adoptIn(collection: Collection, columns: Columns, records: Model[]): Promise<void> {
  const keyOf = (record: Model) => JSON.stringify(columns.map((column) => record.columnValue(column)));
  const anyOf = (column: string) => {
    const values = records.map((record) => record.columnValue(column));
    return where(
      column,
      oneOf([...new Set(values)].map((value) => (typeof value === 'number' ? value : String(value)))),
    );
  };
  const stored = await collection.query(...columns.map(anyOf)).fetch();
  const ids = new Map(stored.map((record) => [keyOf(record), record.id]));
  for (const record of records) {
    const id = ids.get(keyOf(record));
    if (id) record.prepareUpdate((row) => Object.assign(row, { id }));
    else ids.set(keyOf(record), record.id);
  }
}
