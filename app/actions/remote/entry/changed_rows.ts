import type { SqlValue } from '@sqlite.org/sqlite-wasm';
import type { RowChange } from '@/database/objects/changes';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';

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
        for (const [id, change] of rows) if (isRealChange(change)) ids.add(id);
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

/** A row that was only read again hasn't changed. */
const isRealChange = ({ before, after }: RowChange) =>
  !before || !after || after.some((value: SqlValue, column) => value !== before[column]);
