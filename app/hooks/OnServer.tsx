import { type ReactNode, useMemo } from 'react';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { secureGetFromRecord } from '@/utils/values';
import { DatabaseProvider } from './database_context';
import { ServerUrlProvider } from './server_context';

/**
 * Makes `children` read another server than the one on screen: inside, `useDatabase` and `useServerUrl` answer for
 * `serverUrl`. Language and theme stay. Draws nothing when that server has no database.
 */
export function OnServer({ serverUrl, children }: { serverUrl: string; children: ReactNode }) {
  const server = useMemo(() => ({ displayName: '', url: serverUrl }), [serverUrl]);
  const database = secureGetFromRecord(DatabaseManagerSingleton.serverDatabases, serverUrl)?.database;
  if (!database) return null;
  return (
    <DatabaseProvider database={database}>
      <ServerUrlProvider server={server}>{children}</ServerUrlProvider>
    </DatabaseProvider>
  );
}
