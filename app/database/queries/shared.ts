import type { Observable } from 'rxjs';
import type { Collection } from '@/database/objects/collection';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { logError } from '@/utils/log';

/**
 * Gives all subscribers of the same `key` one stream, for what many views watch (the current user, a configuration
 * value, a permission). It ends with its last subscriber.
 */
export const shared = <T>(database: Database, key: string, build: () => Observable<T>): Observable<T> =>
  database.shared(`query ${key}`, build);

/** Finds a row by its id. Resolves to undefined when there is none, and when it can't be read, which the log tells. */
export const findRow = <T extends Model>(rows: Collection<T>, id: string): Promise<T | undefined> =>
  rows.findOptional(id).catch((error) => {
    logError(`Unable to read ${rows.table} ${id}`, error);
    return undefined;
  });
