import type { ReactNode } from 'react';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { DatabaseProvider } from '@/hooks/database_context';
import { ServerUrlProvider } from '@/hooks/server_context';
import { useShareExtensionServerUrl } from './state';

/** Gives its children the share's server. They are mounted anew for another one, so that they get no late values. */
export function ChosenServer({ children, fallback }: { children: ReactNode; fallback?: ReactNode }) {
  const url = useShareExtensionServerUrl() ?? '';
  const database = DatabaseManagerSingleton.serverDatabases[url]?.database;
  if (!database) return fallback;
  return (
    <DatabaseProvider database={database} key={url}>
      <ServerUrlProvider server={{ url, displayName: '' }}>{children}</ServerUrlProvider>
    </DatabaseProvider>
  );
}
