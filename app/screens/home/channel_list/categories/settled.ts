import { audit, defer, filter, merge, type Observable, of, timer } from 'rxjs';

/** Nobody waits longer for what has changed. */
const MOST_MS = 1000;

/** The first value comes at once. Later ones wait while there is more to come, and of those that wait the last one shows. */
export const settled =
  <T>(isCatchingUp: Observable<boolean>) =>
  (values: Observable<T>): Observable<T> =>
    defer(() => {
      let isFirst = true;
      const isOver = merge(isCatchingUp.pipe(filter((busy) => !busy)), timer(MOST_MS));
      return values.pipe(
        audit(() => {
          if (!isFirst) return isOver;
          isFirst = false;
          return of(true);
        }),
      );
    });
