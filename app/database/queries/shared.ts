import type { Observable } from 'rxjs';
import type { Database } from '@/database/objects/database';

/**
 * One stream for everyone who watches the same thing in a server's database (the current user, a configuration value,
 * a permission). It ends with its last subscriber.
 */
export const shared = <T>(database: Database, key: string, build: () => Observable<T>): Observable<T> =>
  database.shared(`query ${key}`, build);
