import { useEffect, useState } from 'react';
import { BehaviorSubject, type Observable } from 'rxjs';
import type { Database } from '@/database/objects/database';
import { logError } from '@/utils/log';
import { useDatabase } from './database_context';
import { cancelUpdate, updateInFrame } from './frame';

type ObserveRows<Item, Row> = (database: Database, lists: Observable<readonly Item[]>) => Observable<readonly Row[]>;

/**
 * What the rows of a list show, read for all of them together, usually with `deriveEach`. Nothing until the first rows
 * are whole; while other items are read, the old rows stay. Keep `items` the same list for as long as it holds the same,
 * and `observeRows` the same function.
 */
export function useRows<Item, Row>(items: readonly Item[], observeRows: ObserveRows<Item, Row>) {
  const database = useDatabase();
  const [lists] = useState(() => new BehaviorSubject(items));
  const [rows, setRows] = useState<readonly Row[]>();

  useEffect(() => {
    if (lists.value !== items) lists.next(items);
  }, [lists, items]);

  // No layout effect: those end while a screen is frozen, and all rows would be read anew on the way back.
  useEffect(() => {
    let newest: readonly Row[] | undefined;
    const update = () => setRows(newest);
    const subscription = observeRows(database, lists).subscribe({
      next(read) {
        const isFirst = !newest?.length;
        newest = read;
        if (isFirst) update();
        else updateInFrame(update);
      },
      error: (error) => logError('Unable to read the rows of a list', error),
    });
    return () => {
      cancelUpdate(update);
      subscription.unsubscribe();
    };
  }, [database, lists, observeRows]);

  return rows;
}
