// A server's whole database in memory, with its operator, for tests.

import { openDatabase } from '@/database/objects/open';
import { options } from '@/database/objects/test_database';
import { ServerDataOperator } from './server_operator';

let opened = 0;

/** An empty one for each call. The pair can stand in the database manager's `serverDatabases`. */
export async function openTestOperator() {
  const database = await openDatabase({ ...options, file: `server${opened++}.db` });
  return { database, operator: new ServerDataOperator(database) };
}
