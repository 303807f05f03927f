import type { Database } from '@/database/objects/database';

/** Spoils a page in the middle of a table. The database only notices once it is opened again. */
export async function damage(database: Database, table: string): Promise<void> {
  const pages = `from dbstat where name = '${table}' and pagetype = 'leaf'`;
  const middle = `select pageno ${pages} order by path limit 1 offset (select count(*) / 2 ${pages})`;
  const sql = `update sqlite_dbpage set data = randomblob(length(data)) where pgno = (${middle})`;
  await database.write(() => database.execute([{ sql }], []), 'damage');
}
