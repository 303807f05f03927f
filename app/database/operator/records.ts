// What all handlers share: telling stored rows from new ones, and one prepared record for each.

import type { ColumnOf } from '@/database/objects/collection';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';

/** A record as the server sends it, and the row that holds it already. */
export interface RecordPair<M extends Model, Raw> {
  raw: Raw;
  record?: M;
}

export interface TransformerArgs<M extends Model, Raw> {
  database: Database;
  value: RecordPair<M, Raw>;
}

/** Prepares the row for a raw record: an update where the pair has one, else a new row. Reads nothing. */
export type Transformer<M extends Model, Raw> = (args: TransformerArgs<M, Raw>) => M;

interface BaseRecord<M extends Model, Raw> extends TransformerArgs<M, Raw> {
  tableName: string;
  fieldsMapper: (record: M) => void;
}

export function prepareBaseRecord<M extends Model, Raw>(options: BaseRecord<M, Raw>): M {
  const { database, tableName, value, fieldsMapper } = options;
  return value.record
    ? value.record.prepareUpdate(fieldsMapper)
    : database.get<M>(tableName).prepareCreate(fieldsMapper);
}

/** One raw for each value of the field: the last one, in the place of the first. */
export function getUniqueRawsBy<Raw extends object>({ raws, key }: { raws: Raw[]; key: keyof Raw }): Raw[] {
  return [...new Map(raws.map((raw) => [raw[key], raw])).values()];
}

/** The field's values without the empty ones. */
export function getRangeOfValues<Raw extends object, K extends keyof Raw>(options: { raws: Raw[]; fieldName: K }) {
  const { raws, fieldName } = options;
  return raws.map((raw) => raw[fieldName]).filter((value): value is NonNullable<Raw[K]> => Boolean(value));
}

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
