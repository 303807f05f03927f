import { createContext, type ReactNode, use } from 'react';
import type { Database } from '@/database/objects/database';

const DatabaseContext = createContext<Database | undefined>(undefined);

/** Provides the server database that `useDatabase` returns inside. */
export function DatabaseProvider({ database, children }: { database: Database; children: ReactNode }) {
  return <DatabaseContext value={database}>{children}</DatabaseContext>;
}

/** For components that are also used on screens before a login, where there is no database. */
export const useDatabaseIfAny = (): Database | undefined => use(DatabaseContext);

export function useDatabase(): Database {
  const database = useDatabaseIfAny();
  if (!database) throw new Error('There is no database here: the screen needs withServerDatabase');
  return database;
}
