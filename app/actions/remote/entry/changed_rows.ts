import type { RowChange } from '@/database/objects/changes';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';

const OWN_NOTES = ['last_fetched_at', 'viewed_at'];

/**
 * Notes which rows are written while an answer of the server is awaited. The answer may be older than they are, so it
 * mustn't overwrite them.
 */
export class ChangedRows {
  readonly #idsByTable = new Map<string, Set<string>>();
  readonly #subscription;

  constructor(database: Database) {
    this.#subscription = database.changes.subscribe(({ tables }) => {
      for (const [table, { rows }] of tables) {
        const ids = this.idsOf(table);
        const { columns } = database.get(table);
        for (const [id, change] of rows) if (isNews(change, columns)) ids.add(id);
      }
    });
  }

  idsOf(table: string): Set<string> {
    const ids = this.#idsByTable.get(table) ?? new Set();
    this.#idsByTable.set(table, ids);
    return ids;
  }

  has = (record: Model): boolean => this.idsOf(record.table).has(record.id);

  forget(): void {
    this.#idsByTable.clear();
  }

  stop(): void {
    this.#subscription.unsubscribe();
  }
}

/** Not a row that was only read again, nor what the device notes for itself. */
const isNews = ({ before, after }: RowChange, columns: readonly string[]) =>
  !before || !after || columns.some((column, at) => after[at] !== before[at] && !OWN_NOTES.includes(column));
