import { createContext, type ReactNode, use } from 'react';
import type { Database } from '@/database/objects/database';

const DatabaseContext = createContext<Database | undefined>(undefined);

/** Provides the server database that `useDatabase` returns inside. */
export function DatabaseProvider({ database, children }: { database: Database; children: ReactNode }) {
  return <DatabaseContext value={database}>{children}</DatabaseContext>;
}

/** For what also stands in screens that are shown before a login. */
export const useDatabaseIfAny = (): Database | undefined => use(DatabaseContext);

export function useDatabase(): Database {
  const database = useDatabaseIfAny();
  if (!database) throw new Error('There is no database here: the screen needs withServerDatabase');
  return database;
}
