import { type ReactNode, useMemo } from 'react';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { secureGetFromRecord } from '@/utils/values';
import { DatabaseProvider } from './database_context';
import { ServerUrlProvider } from './server_context';

/**
 * Lets its content read another server than the one on screen, whose language and theme it keeps. It shows nothing of a
 * server that has no database.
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
