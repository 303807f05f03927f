import { useEffect, useState } from 'react';
import { BehaviorSubject } from 'rxjs';
import type { PostRow } from '@/components/post/post_row';
import { observePostRows } from '@/components/post/rows/observe_rows';
import type { PostModel } from '@/database/models/post';
import { logError } from '@/utils/log';
import { useDatabase } from './database_context';
import { cancelUpdate, updateInFrame } from './frame';

/**
 * All that the posts show, a row for each, in their order: oldest first. Nothing until the first rows are whole; while
 * other posts are read, the old rows stay. Keep `posts` the same list for as long as it holds the same posts.
 *
 * Without `hasNeighbours`, as in the results of a search, no post continues the one before it.
 */
export function usePostRows(posts: readonly PostModel[], hasNeighbours = true): readonly PostRow[] | undefined {
  const database = useDatabase();
  const [lists] = useState(() => new BehaviorSubject(posts));
  const [rows, setRows] = useState<readonly PostRow[]>();

  useEffect(() => {
    if (lists.value !== posts) lists.next(posts);
  }, [lists, posts]);

  // No layout effect: those end while a screen is frozen, and all rows would be read anew on the way back.
  useEffect(() => {
    let newest: readonly PostRow[] | undefined;
    const update = () => setRows(newest);
    const subscription = observePostRows(database, lists, hasNeighbours).subscribe({
      next(read) {
        const isFirst = !newest?.length;
        newest = read;
        if (isFirst) update();
        else updateInFrame(update);
      },
      error: (error) => logError('Unable to read posts', error),
    });
    return () => {
      cancelUpdate(update);
      subscription.unsubscribe();
    };
  }, [database, lists, hasNeighbours]);

  return rows;
}
