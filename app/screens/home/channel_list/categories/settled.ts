import { audit, defer, filter, merge, type Observable, of, timer } from 'rxjs';

/** The longest time for which a value is held back, in milliseconds. */
const MOST_MS = 1000;

/** Passes on the first value at once. While `isCatchingUp`, later ones are held back; then only the last counts. */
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
