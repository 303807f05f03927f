// Lookups tell `deriveEach` how to read values of one kind by their keys.
import type { Observable } from 'rxjs';
import type { ColumnOf } from './collection';
import { oneOf, where } from './conditions';
import type { Database } from './database';
import type { Model } from './model';

export type Lookup<V> = BatchLookup<V> | StreamLookup<V>;

/** Reads the values of many keys with one query. Use it for what differs from item to item. */
export interface BatchLookup<V> {
  /**
   * Gives the values by key, without the keys that have none. A value is a record, a plain value, or a list or object
   * of these.
   */
  read(database: Database, keys: string[]): Promise<ReadonlyMap<string, V>>;
  /**
   * Every table that `read` uses, with the column that holds the key. `null` means that any changed row may concern any
   * key.
   */
  keyColumns: Readonly<Record<string, string | null>>;
}

/**
 * Observes each key with a stream of its own. Use it for the few values that many items share. Each emission counts as
 * a change.
 */
interface StreamLookup<V> {
  observe(database: Database, key: string): Observable<V>;
}

/** A table's records by id. */
export const recordById = <T extends Model>(table: string): Lookup<T> => ({
  keyColumns: { [table]: 'id' },
  async read(database, ids) {
    const collection = database.get<T>(table);
    const held = ids.flatMap((id) => collection.held(id) ?? []);
    const others = ids.filter((id) => !collection.held(id));
    const fetched = others.length ? await collection.query(where('id', oneOf(others))).fetch() : [];
    return new Map([...held, ...fetched].map((record) => [record.id, record]));
  },
});

/** The records of a table whose `column` holds the key. */
export const recordsBy = <T extends Model>(table: string, column: ColumnOf<T>): Lookup<T[]> => ({
  keyColumns: { [table]: column },
  async read(database, keys) {
    const query = database.get<T>(table).query(where(column, oneOf(keys)));
    const groups = new Map<string, T[]>();
    for (const record of await query.fetch()) {
      const key = String(record.columnValue(column));
      const group = groups.get(key);
      if (group) group.push(record);
      else groups.set(key, [record]);
    }
    return groups;
  },
});
