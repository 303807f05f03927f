import type { RowChange } from '@/database/objects/changes';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';

const OWN_NOTES = ['last_fetched_at', 'viewed_at'];

/**
 * Records which rows and columns are written while the app waits for a server's answer. The answer may be older than
 * these writes, and must not overwrite them. Columns that only the device sets (`OWN_NOTES`) don't count.
 */
export class ChangedRows {
  readonly #database: Database;
  /** The changed columns by row id, by table. */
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

  /** Waits until writes that have already begun are recorded too. */
  async catchUp(): Promise<void> {
    await this.#database.write(async () => {}, 'changed rows');
  }

  idsOf = (table: string): ReadonlySet<string> => new Set(this.#changes.get(table)?.keys());

  /**
   * Whether the record's prepared changes concern a column that was written meanwhile. Creating or deleting a row
   * concerns all its columns.
   */
  touches(record: Model): boolean {
    const columns = this.#changes.get(record.table)?.get(record.id);
    if (!columns) return false;
    const prepared = record.isNew ? [] : record.changedColumns;
    return !prepared.length || prepared.some((column) => columns.includes(column));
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

/** The columns that a write changed, or all columns when it created or deleted the row. */
const changedColumns = ({ before, after }: RowChange, columns: readonly string[]): readonly string[] =>
  before && after ? columns.filter((column, at) => after[at] !== before[at] && !OWN_NOTES.includes(column)) : columns;
