import { distinctUntilChanged, type Observable, of, switchMap } from 'rxjs';
import { observeCallDatabase } from '@/calls/components/observers';
import type { Database } from '@/database/objects/database';
import { observeTeammateNameDisplay } from '@/database/queries/user';

/** A value of the current call's server, which needn't be the one on screen. Without a call it is `fallback`. */
export const observeOnCallServer = <Value>(
  observe: (database: Database) => Observable<Value>,
  { fallback }: { fallback: Value },
) =>
  observeCallDatabase().pipe(
    switchMap((database) => (database ? observe(database) : of(fallback))),
    distinctUntilChanged(),
  );

export const observeCallNameDisplay = () => observeOnCallServer(observeTeammateNameDisplay, { fallback: '' });
