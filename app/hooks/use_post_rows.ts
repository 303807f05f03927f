import { useEffect } from 'react';
import type { Observable } from 'rxjs';
import type { PostRow } from '@/components/post/post_row';
import { observePostRows } from '@/components/post/rows/observe_rows';
import type { PostModel } from '@/database/models/post';
import type { Database } from '@/database/objects/database';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { useRows } from './use_rows';

/**
 * Reads everything that the posts show: one row for each post, oldest first. `useRows` says when the rows change.
 *
 * With `hasNeighbours`, a post by the same author as the one before it is shown as its continuation. Search results do
 * without.
 */
export function usePostRows(
  posts: readonly PostModel[],
  { hasNeighbours = true }: { hasNeighbours?: boolean } = {},
): readonly PostRow[] | undefined {
  useEffect(() => EphemeralStoreSingleton.showPosts(posts), [posts]);
  return useRows(posts, hasNeighbours ? observePostRows : observeRowsApart);
}

const observeRowsApart = (database: Database, lists: Observable<readonly PostModel[]>) =>
  observePostRows(database, lists, { hasNeighbours: false });
