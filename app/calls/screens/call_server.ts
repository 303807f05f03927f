import { distinctUntilChanged, type Observable, of, switchMap } from 'rxjs';
import { observeCallDatabase } from '@/calls/components/observers';
import type { Database } from '@/database/objects/database';
import { observeTeammateNameDisplay } from '@/database/queries/user';

/**
 * Observes a value in the database of the current call's server, which may be another than the one on screen. Emits
 * `fallback` without a call.
 */
export const observeOnCallServer = <Value>(
  observe: (database: Database) => Observable<Value>,
  { fallback }: { fallback: Value },
) =>
  observeCallDatabase().pipe(
    switchMap((database) => (database ? observe(database) : of(fallback))),
    distinctUntilChanged(),
  );

export const observeCallNameDisplay = () => observeOnCallServer(observeTeammateNameDisplay, { fallback: '' });
