// Helpers of all handlers: they match raw records with stored rows.

import type { ColumnOf } from '@/database/objects/collection';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';

/** A record as the server sends it, and its stored row, if any. */
export interface RecordPair<M extends Model, Raw> {
  raw: Raw;
  record?: M;
}

/** Turns the raw records of one table into rows. Reads nothing from the store. */
export interface Transformer<M extends Model, Raw> {
  /** Prepares the row for a raw record: an update where the pair has one, else a new row. */
  (args: { database: Database; value: RecordPair<M, Raw> }): M;
  table: string;
  /** Whether the raw record would change the row. Prepares nothing. */
  wouldChange: (record: M, raw: Raw) => boolean;
}

/**
 * Makes a transformer from `assign`, which sets every column that a raw record has a value for. `wouldChange` runs
 * `assign` too, so that no column is forgotten in the comparison. `assign` may read the row: a new one has the raw
 * record's id, if any, and empty values.
 */
export function transformerOf<M extends Model, Raw extends object>(
  table: string,
  assign: (row: M, raw: Raw) => void,
): Transformer<M, Raw> {
  const create = (row: M, raw: Raw) => {
    if ('id' in raw && typeof raw.id === 'string' && raw.id) row.id = raw.id;
    assign(row, raw);
  };
  const prepare = ({ database, value }: { database: Database; value: RecordPair<M, Raw> }): M =>
    prepareBaseRecord({
      database,
      tableName: table,
      value,
      fieldsMapper: (row) => (value.record ? assign : create)(row, value.raw),
    });
  const wouldChange = (record: M, raw: Raw) => record.wouldChange((row) => assign(row, raw));
  return Object.assign(prepare, { table, wouldChange });
}

interface PrepareBaseRecord<M extends Model> {
  database: Database;
  tableName: string;
  value: { record?: M };
  /** Sets the row's values. */
  fieldsMapper: (row: M) => void;
}

/** Prepares an update of the record or, without one, a new row. */
export const prepareBaseRecord = <M extends Model>({
  database,
  tableName,
  value: { record },
  fieldsMapper,
}: PrepareBaseRecord<M>): M =>
  record ? record.prepareUpdate(fieldsMapper) : database.get<M>(tableName).prepareCreate(fieldsMapper);

/** Removes duplicates: of raw records with the same value, the last one stays, in the place of the first. */
export function getUniqueRawsBy<Raw extends object>({ raws, key }: { raws: Raw[]; key: keyof Raw }): Raw[] {
  return [...new Map(raws.map((raw) => [raw[key], raw])).values()];
}

/** Keeps only the first of several prepared records for the same row. */
export function removeDuplicatesModels<T extends { table: string; id: string }>(models: readonly T[]): T[] {
  const seen = new Set<string>();
  return models.filter(({ table, id }) => {
    const key = `${table} ${id}`;
    return !seen.has(key) && seen.add(key);
  });
}

/** The field's values without the empty ones. */
export function getRangeOfValues<Raw extends object, K extends keyof Raw>(options: { raws: Raw[]; fieldName: K }) {
  const { raws, fieldName } = options;
  return raws.map((raw) => raw[fieldName]).filter((value): value is NonNullable<Raw[K]> => Boolean(value));
}

/** The pair by which a transformer updates a stored row. */
export const getValidRecordsForUpdate = <M extends Model, Raw>(options: { newValue: Raw; existingRecord: M }) => ({
  raw: options.newValue,
  record: options.existingRecord,
});

export const getRawRecordPairs = <Raw>(raws: Raw[]): { raw: Raw }[] => raws.map((raw) => ({ raw }));

/** The stored rows whose column holds one of the values. */
export function retrieveRecords<M extends Model>(
  database: Database,
  tableName: string,
  { column, values }: { column: ColumnOf<M>; values: readonly string[] },
): Promise<M[]> {
  if (!values.length) return Promise.resolve([]);
  return database
    .get<M>(tableName)
    .query(where(column, oneOf([...new Set(values)])))
    .fetch();
}
