import type { RowChange } from '@/database/objects/changes';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';

const OWN_NOTES = ['last_fetched_at', 'viewed_at'];

/**
 * Notes what is written while an answer of the server is awaited. The answer may be older, so it mustn't overwrite that.
 * What the device notes for itself doesn't count, nor a row that was only read again.
 */
export class ChangedRows {
  readonly #database: Database;
  /** The columns by row, by table. */
  readonly #changes = new Map<string, Map<string, readonly string[]>>();
  readonly #subscription;

  constructor(database: Database) {
    this.#database = database;
    this.#subscription = database.changes.subscribe(({ tables }) => {
      for (const [table, { rows }] of tables) {
        const { columns } = database.get(table);
        for (const [id, change] of rows) this.#note(table, id, changedColumns(change, columns));
      }
    });
  }

  /** Notes what is being written just now, too. */
  async catchUp(): Promise<void> {
    await this.#database.write(async () => {}, 'changed rows');
  }

  idsOf = (table: string): ReadonlySet<string> => new Set(this.#changes.get(table)?.keys());

  /** Whether what is prepared on the record touches any of it. A row that is to go, or to come, is touched as a whole. */
  touches(record: Model): boolean {
    const columns = this.#changes.get(record.table)?.get(record.id);
    if (!columns) return false;
    const prepared = record.isNew ? [] : record.changedColumns;
    return !prepared.length || prepared.some((column) => columns.includes(column));
  }

  forget(): void {
    this.#changes.clear();
  }

  stop(): void {
    this.#subscription.unsubscribe();
  }

  #note(table: string, id: string, columns: readonly string[]) {
    if (!columns.length) return;
    const rows = this.#changes.get(table) ?? new Map<string, readonly string[]>();
    this.#changes.set(table, rows);
    const noted = rows.get(id);
    rows.set(id, noted ? [...new Set([...noted, ...columns])] : columns);
  }
}

/** All of them, when the row came or went. */
const changedColumns = ({ before, after }: RowChange, columns: readonly string[]): readonly string[] =>
  before && after ? columns.filter((column, at) => after[at] !== before[at] && !OWN_NOTES.includes(column)) : columns;
