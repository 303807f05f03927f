import type { ColumnOf } from '@/database/objects/collection';
import type { Database, Statements } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { logError } from '@/utils/log';
import { adoptStoredIds, valueIn } from './natural_keys';
import {
  getRangeOfValues,
  getValidRecordsForUpdate,
  type RecordPair,
  retrieveRecords,
  type Transformer,
} from './records';

interface Matching<M extends Model, Raw> {
  /** The field of the raw records, and the column of the same name, by which stored rows are found. */
  fieldName: ColumnOf<M> & keyof Raw;
  /** For rows that one field doesn't identify: gives the same key for a raw record and for its row. */
  buildKeyRecordBy?: (item: M | Raw) => string;
  createOrUpdateRawValues: Raw[];
  deleteRawValues?: Raw[];
  transformer: Transformer<M, Raw>;
  /** Whether to update a row. By default, it is updated when the transformer would change it. */
  shouldUpdate?: (record: M, raw: Raw) => boolean;
  /** The stored rows of these raw records, if the caller has read them already. */
  stored?: M[];
}

export interface HandleRecords<M extends Model, Raw> extends Matching<M, Raw> {
  /** With `false`, the records are also written. */
  prepareRecordsOnly: boolean;
}

interface ProcessedRecords<M extends Model, Raw> {
  createRaws: RecordPair<M, Raw>[];
  updateRaws: RecordPair<M, Raw>[];
  deleteRaws: M[];
  /**
   * Rows that another caller has prepared with the right values but not written. They are written here too, since that
   * caller's batch may fail.
   */
  unwritten: M[];
}

interface PrepareRecords<M extends Model, Raw> extends Partial<ProcessedRecords<M, Raw>> {
  transformer: Transformer<M, Raw>;
}

/** Turns server records into prepared rows, and writes them. */
export class BaseDataOperator {
  readonly database: Database;

  constructor(database: Database) {
    this.database = database;
  }

  async handleRecords<M extends Model, Raw extends object>(
    options: HandleRecords<M, Raw>,
    description: string,
  ): Promise<M[]> {
    const { transformer, prepareRecordsOnly } = options;
    const models = this.prepareRecords({ ...(await this.processRecords(options)), transformer });
    if (!prepareRecordsOnly) await this.batchRecords(models, description);
    return models;
  }

  /** Finds out what to create, update and delete. A raw record in both lists is only deleted. */
  async processRecords<M extends Model, Raw extends object>(
    options: Matching<M, Raw>,
  ): Promise<ProcessedRecords<M, Raw>> {
    const { fieldName, createOrUpdateRawValues, deleteRawValues = [], transformer } = options;
    const { shouldUpdate = transformer.wouldChange } = options;
    const keyOf = options.buildKeyRecordBy ?? fieldKey(fieldName);
    const values = getRangeOfValues({ raws: [...createOrUpdateRawValues, ...deleteRawValues], fieldName });
    const stored =
      options.stored ??
      (await retrieveRecords<M>(this.database, transformer.table, { column: fieldName, values: values.map(String) }));
    const unmatched = new Map(stored.map((record) => [keyOf(record), record]));
    const known = new Set(unmatched.keys());

    const takeRecord = (raw: Raw): M | undefined => {
      const record = unmatched.get(keyOf(raw));
      unmatched.delete(keyOf(raw));
      return record;
    };
    const deleteRaws = deleteRawValues.flatMap((raw) => takeRecord(raw) ?? []);
    const createRaws: RecordPair<M, Raw>[] = [];
    const updateRaws: RecordPair<M, Raw>[] = [];
    const unwritten: M[] = [];
    for (const raw of createOrUpdateRawValues) {
      const record = takeRecord(raw);
      if (!record) {
        if (!known.has(keyOf(raw))) createRaws.push({ raw });
      } else if (shouldUpdate(record, raw)) {
        updateRaws.push(getValidRecordsForUpdate({ newValue: raw, existingRecord: record }));
      } else if (record.changedColumns.length) {
        unwritten.push(record);
      }
    }
    return { createRaws, updateRaws, deleteRaws, unwritten };
  }

  prepareRecords<M extends Model, Raw>(options: PrepareRecords<M, Raw>): M[] {
    const { createRaws = [], updateRaws = [], deleteRaws = [], unwritten = [], transformer } = options;
    const { database } = this;
    return [
      ...[...createRaws, ...updateRaws].map((value) => transformer({ database, value })),
      ...unwritten.map((record) => record.prepareUpdate(() => {})),
      ...deleteRaws.map((record) => record.prepareDestroyPermanently()),
    ];
  }

  /**
   * Writes all records, or none of them when one fails. The `first` statements run before, in the same transaction. A
   * failure is also logged, since not every caller waits for the result.
   */
  async batchRecords(models: Model[], description: string, first?: Statements): Promise<void> {
    if (!models.length && !first) return;
    await logged(description, () =>
      this.database.write(async () => {
        await adoptStoredIds(models);
        await this.database.batch(models, first);
      }, description),
    );
  }

  /**
   * Writes many records in slices, between which other writes may run. Live queries hear of them together at the end.
   */
  batchRecordsInSlices(models: Model[], description: string): Promise<void> {
    return logged(description, () => this.database.batchInSlices(models, description, adoptStoredIds));
  }
}

async function logged(description: string, write: () => Promise<void>): Promise<void> {
  try {
    await write();
  } catch (error) {
    logError(`error on batchRecords ${description}`, error);
    throw error;
  }
}

const fieldKey = (fieldName: string) => (item: object) => String(valueIn(item, fieldName));
