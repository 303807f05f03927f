// Where `deriveEach` finds values of one kind, each by its key.
import type { Observable } from 'rxjs';
import type { ColumnOf } from './collection';
import { oneOf, where } from './conditions';
import type { Database } from './database';
import type { Model } from './model';

export type Lookup<V> = BatchLookup<V> | StreamLookup<V>;

/** Reads many keys in one go: for what differs from item to item. */
export interface BatchLookup<V> {
  /** Leaves out the keys that have no value. Values are records, plain values, and lists or objects of these. */
  read(database: Database, keys: string[]): Promise<ReadonlyMap<string, V>>;
  /** Every table that it reads, with the column that holds the key; `null` where any row may concern any key. */
  keyColumns: Readonly<Record<string, string | null>>;
}

/** A stream for each key: for the few things that many items share. Each emission counts as a change. */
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

/** A table's records that hold the key in a column. */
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
