import type { Observable } from 'rxjs';
import type { PostRow } from '@/components/post/post_row';
import { observePostRows } from '@/components/post/rows/observe_rows';
import type { PostModel } from '@/database/models/post';
import type { Database } from '@/database/objects/database';
import { useRows } from './use_rows';

/**
 * All that the posts show, a row for each, in their order: oldest first. See `useRows` for when they come.
 *
 * Without `hasNeighbours`, as in the results of a search, no post continues the one before it.
 */
export const usePostRows = (
  posts: readonly PostModel[],
  { hasNeighbours = true }: { hasNeighbours?: boolean } = {},
): readonly PostRow[] | undefined => useRows(posts, hasNeighbours ? observePostRows : observeRowsApart);

const observeRowsApart = (database: Database, lists: Observable<readonly PostModel[]>) =>
  observePostRows(database, lists, { hasNeighbours: false });
