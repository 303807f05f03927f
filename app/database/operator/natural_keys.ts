/**
 * What identifies a row whose id is generated: the columns of its natural key. A raw record and its row have the same
 * key. Keys are only compared, never stored.
 *
 * Whoever changes a key has to merge the rows that become the same, in a migration. If the rows get another owner, as a
 * search history for each server in place of each team, also look at their limit, who deletes them, and the texts that
 * name the owner.
 */
import { VL_TABLES } from '@/constants/database';
import type { Collection } from '@/database/objects/collection';
import { oneOf, where } from '@/database/objects/conditions';
import type { Model } from '@/database/objects/model';

const { SERVER, APP } = VL_TABLES;

type Columns = [column: string, ...more: string[]];

const NATURAL_KEYS = {
  [SERVER.DRAFT]: ['channel_id', 'root_id'],
  [SERVER.POSTS_IN_CHANNEL]: ['channel_id', 'earliest', 'latest'],
  [SERVER.POSTS_IN_THREAD]: ['root_id', 'earliest', 'latest'],
  [SERVER.PREFERENCE]: ['category', 'name'],
  [SERVER.REACTION]: ['post_id', 'user_id', 'emoji_name'],
  [SERVER.TEAM_SEARCH_HISTORY]: ['team_id', 'term'],
  [APP.INFO]: ['version_number', 'build_number'],
} satisfies Record<string, Columns>;

/** The value in a row's column, or in the field of the same name of a raw record. */
export const valueIn = (item: object, column: string): unknown =>
  isModel(item) ? item.columnValue(column) : (item as Record<string, unknown>)[column];

const isModel = (item: object): item is Model => 'collection' in item && 'row' in item;

const keyOf = (columns: Columns) => (item: object) =>
  JSON.stringify(columns.map((column) => valueIn(item, column) ?? ''));

export const buildDraftKey = keyOf(NATURAL_KEYS[SERVER.DRAFT]);
export const buildPreferenceKey = keyOf(NATURAL_KEYS[SERVER.PREFERENCE]);
export const buildTeamSearchHistoryKey = keyOf(NATURAL_KEYS[SERVER.TEAM_SEARCH_HISTORY]);
export const buildAppInfoKey = keyOf(NATURAL_KEYS[APP.INFO]);

/**
 * Two callers may prepare the same new row, each with an id of its own. Gives each new record the id of the stored row
 * with the same key, if any, so that it updates that row instead of adding a second one.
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
  const buildKey = keyOf(columns);
  const anyOf = (column: string) => {
    const values = records.map((record) => record.columnValue(column));
    return where(
      column,
      oneOf([...new Set(values)].map((value) => (typeof value === 'number' ? value : String(value)))),
    );
  };
  const stored = await collection.query(...columns.map(anyOf)).fetch();
  const ids = new Map(stored.map((record) => [buildKey(record), record.id]));
  for (const record of records) {
    const id = ids.get(buildKey(record));
    if (id) record.prepareUpdate((row) => Object.assign(row, { id }));
    else ids.set(buildKey(record), record.id);
  }
}
