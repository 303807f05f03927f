/** Brings what can still be read of a damaged database into a new one. */
import type { SqlValue } from '@sqlite.org/sqlite-wasm';
import type { Database, PlainRow } from '@/database/objects/database';
import { quote } from '@/database/objects/schema';

/** Rows by table. */
export type Rescued = Map<string, PlainRow[]>;

/**
 * Reads a table's rows from both ends up to the damage, without its indexes, which may be damaged too. Leaves out rows
 * whose id is lost: they can't be stored again. `condition` is SQL, in which `?2` stands for `value`.
 */
export async function rescueRows(
  database: Database,
  table: string,
  { condition = 'true', value }: { condition?: string; value?: SqlValue } = {},
): Promise<PlainRow[]> {
  const read = (sql: string, start: number) => readOneByOne(database, sql, { start, value });
  const sqlFor = (isBeyond: string, order: string) =>
    `select rowid as place, * from ${quote(table)} not indexed
     where ${isBeyond} and typeof(id) = 'text' and (${condition}) order by rowid ${order} limit 1`;
  const { rows, isWhole } = await read(sqlFor('rowid > ?1', 'asc'), 0);
  if (isWhole) return rows;
  const behind = await read(sqlFor('rowid < ?1', 'desc'), Number.MAX_SAFE_INTEGER);
  return [...rows, ...behind.rows];
}

/** Reads up to the first row that is damaged. One query for all rows would fail as a whole. */
async function readOneByOne(
  database: Database,
  sql: string,
  { start, value }: { start: number; value: SqlValue | undefined },
) {
  const rows: PlainRow[] = [];
  try {
    for (let place = start; ; ) {
      const [row] = await database.select(sql, value === undefined ? [place] : [place, value]);
      if (!row) return { rows, isWhole: true };
      rows.push(row);
      place = Number(row.place);
    }
  } catch {
    return { rows, isWhole: false };
  }
}

/** Leaves out columns that the new database doesn't have. */
export const storeRescued = (database: Database, rescued: Rescued): Promise<void> => {
  const insertion = (table: string, row: PlainRow) => {
    const columns = database.get(table).columns.filter((column) => column in row);
    const sql = `insert or replace into ${quote(table)} (${columns.map(quote)}) values (${columns.map(() => '?')})`;
    return { sql, args: columns.map((column) => row[column] ?? null) };
  };
  const statements = [...rescued].flatMap(([table, rows]) => rows.map((row) => insertion(table, row)));
  return database.write(() => database.execute(statements, [...rescued.keys()]), 'storeRescued');
};
