import { useMissingPart } from '@platform/navigation/whole_view';
import { useEffect, useState } from 'react';
import { BehaviorSubject, type Observable } from 'rxjs';
import type { Database } from '@/database/objects/database';
import { logError } from '@/utils/log';
import { useDatabase } from './database_context';
import { cancelUpdate, updateInFrame } from './frame';

type ObserveRows<Item, Row> = (database: Database, lists: Observable<readonly Item[]>) => Observable<readonly Row[]>;

/**
 * Reads what all rows of a list show with one `observeRows`, which usually calls `deriveEach`. Returns undefined until
 * the first rows are complete; after a change of `items`, the old rows stay until the new ones are complete. Pass the
 * same `items` array while its content is the same, and always the same `observeRows`: otherwise everything is read
 * again.
 */
export function useRows<Item, Row>(items: readonly Item[], observeRows: ObserveRows<Item, Row>) {
  const database = useDatabase();
  const [lists] = useState(() => new BehaviorSubject(items));
  const [rows, setRows] = useState<readonly Row[]>();
  useMissingPart(!rows);

  useEffect(() => {
    if (lists.value !== items) lists.next(items);
  }, [lists, items]);

  // Not a layout effect: React ends those while a screen is frozen, and all rows would be read again on the way back.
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
