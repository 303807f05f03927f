import { merge, type Observable, of, startWith } from 'rxjs';
import { Model } from '@/database/objects/model';

/** Emits at once and after each change of a record, since records change in place. Objects from the server don't. */
export const observeChanges = (records: readonly unknown[]): Observable<unknown> =>
  merge(...records.map((record) => (record instanceof Model ? record.observe() : of()))).pipe(startWith(undefined));
