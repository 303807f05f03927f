// A server's database after a login, for tests of actions that change it.

import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { openTestOperator, readRows } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';

/**
 * Tests pass this URL to the actions that they call, since `openTestStore` registers its database
 * under it.
 */
export const serverUrl = 'https://a.example';

/** Opens a database that only contains the current user, "me". */
export async function openTestStore() {
  const server = await openTestOperator();
  const { database, operator } = server;
  // Actions find a server's database by its URL, so this entry has to exist before a test calls
  // one. Opening another store replaces it.
  DatabaseManagerSingleton.serverDatabases[serverUrl] = server;
  await operator.handleSystem({ systems: [{ id: 'currentUserId', value: 'me' }], prepareRecordsOnly: false });
  await operator.handleUsers({ users: [apiUser('me')], prepareRecordsOnly: false });

  return {
    database,
    operator,

    read: (sql: string) => readRows(database, sql),

    // Each key becomes the `id` of a row: `{ currentTeamId: 't1' }` is stored as `{ id:
    // 'currentTeamId', value: 't1' }`.
    setSystem: (values: Record<string, string>) =>
      operator.handleSystem({
        systems: Object.entries(values).map(([id, value]) => ({ id, value })),
        prepareRecordsOnly: false,
      }),

    // Changes only the stored settings, as there is no server here to tell.
    async collapseThreads() {
      const configs = [
        { id: 'CollapsedThreads', value: 'always_on' },
        { id: 'Version', value: '9.0.0' },
      ];
      await operator.handleConfigs({ configs, prepareRecordsOnly: false });
    },
  };
}
