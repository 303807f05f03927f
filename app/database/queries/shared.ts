import type { Observable } from 'rxjs';
import type { Database } from '@/database/objects/database';

/**
 * Gives all subscribers of the same `key` one stream, for what many views watch (the current user, a configuration
 * value, a permission). It ends with its last subscriber.
 */
export const shared = <T>(database: Database, key: string, build: () => Observable<T>): Observable<T> =>
  database.shared(`query ${key}`, build);
