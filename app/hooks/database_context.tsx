import { createContext, type ReactNode, use } from 'react';
import type { Database } from '@/database/objects/database';

const DatabaseContext = createContext<Database | undefined>(undefined);

/** Provides the server database that `useDatabase` returns inside. */
export function DatabaseProvider({ database, children }: { database: Database; children: ReactNode }) {
  return <DatabaseContext value={database}>{children}</DatabaseContext>;
}

export function useDatabase(): Database {
  const database = use(DatabaseContext);
  if (!database) throw new Error('There is no database here: the screen needs withServerDatabase');
  return database;
}
