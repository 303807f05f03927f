import { distinctUntilChanged, map, type Observable } from 'rxjs';
import { postPlaceOf } from '@/components/post/post_layout';
import type { PostPlace, PostRow } from '@/components/post/post_row';
import type { PostModel } from '@/database/models/post';
import type { Database } from '@/database/objects/database';
import { deriveEach } from '@/database/objects/derive';
import { type ReadPost, readPost } from './read_post';

/**
 * Observes a row for each post of the newest list. Lists are sorted from oldest to newest. It emits when all rows are
 * complete. Only posts that are new in the list or were changed by a write are read again, and all other rows stay the
 * same objects.
 */
export function observePostRows(
  database: Database,
  lists: Observable<readonly PostModel[]>,
  { hasNeighbours = true }: { hasNeighbours?: boolean } = {},
): Observable<readonly PostRow[]> {
  const placed = new WeakMap<ReadPost, Placed>();
  const rowOf = (read: ReadPost, { previous, next }: { previous?: ReadPost; next?: ReadPost } = {}) => {
    const last = placed.get(read);
    if (last && last.previous === previous && last.next === next) return last.row;
    const place = postPlaceOf(read.post, { author: read.author, previous: previous?.post, next: next?.post });
    const row = last && isSamePlace(place, last.place) ? last.row : { ...read, ...place };
    placed.set(read, { row, place, previous, next });
    return row;
  };
  return deriveEach(database, lists, readPost).pipe(
    map((all) =>
      all.map((read, i) => (hasNeighbours ? rowOf(read, { previous: all[i - 1], next: all[i + 1] }) : rowOf(read))),
    ),
    distinctUntilChanged((before, rows) => before.length === rows.length && rows.every((row, i) => row === before[i])),
  );
}

interface Placed {
  row: PostRow;
  place: PostPlace;
  previous?: ReadPost;
  next?: ReadPost;
}

function isSamePlace(one: PostPlace, other: PostPlace) {
  const others = Object.values(other);
  return Object.values(one).every((flag, index) => flag === others[index]);
}
