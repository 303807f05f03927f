import { merge, type Observable, of, startWith } from 'rxjs';
import { Model } from '@/database/objects/model';

/**
 * Emits at once, and again after each change to one of the records: those of the store change in place. What a server
 * sent stays as it is.
 */
export const observeChanges = (records: readonly unknown[]): Observable<unknown> =>
  merge(...records.map((record) => (record instanceof Model ? record.observe() : of()))).pipe(startWith(undefined));
