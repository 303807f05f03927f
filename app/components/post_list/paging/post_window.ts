import { BehaviorSubject, combineLatest, distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs';
import { General } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { take } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { getMyChannel } from '@/database/queries/channel';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { queryPostsBetween, queryPostsInChannel } from '@/database/queries/post';

const PAGE = General.POST_CHUNK_SIZE;
/** So many unread posts a channel opens with at most, so that the line of new messages stands where it belongs. */
const MOST_UNREAD = 4 * PAGE;

export interface WindowContent {
  /** Oldest first. */
  posts: PostModel[];
  /** The store has older ones. */
  hasOlder: boolean;
}

/**
 * The part of a channel's newest stretch that its list reads: after months the stretch has thousands of posts. The window
 * grows by pages, and by new posts. It never lets go of one that somebody may be reading.
 */
export class PostWindow {
  readonly #size = new BehaviorSubject<number>(PAGE);
  #from = Number.POSITIVE_INFINITY;

  constructor(readonly channelId: string) {}

  /** By a page beyond so many posts. Those that the store lacks join it when they come. */
  growBeyond(count: number): void {
    this.#size.next(count + PAGE);
  }

  observe(database: Database): Observable<WindowContent> {
    const earliest = queryPostsInChannel(database, this.channelId)
      .observeWithColumns(['earliest'])
      .pipe(map(([newest]) => newest?.earliest));
    const unread = getMyChannel(database, this.channelId).then((member) => member?.messageCount ?? 0);
    return combineLatest([
      earliest.pipe(distinctUntilChanged()),
      observeIsCRTEnabled(database),
      this.#size.pipe(distinctUntilChanged()),
      unread,
    ]).pipe(
      switchMap(async ([earliest, isCRTEnabled, size, unread]) => {
        if (earliest === undefined) return of({ posts: [], hasOlder: false });
        const since = (time: number) =>
          queryPostsBetween(
            database,
            time,
            Number.MAX_SAFE_INTEGER,
            'desc',
            '',
            this.channelId,
            isCRTEnabled ? '' : null,
          );
        const count = Math.max(size, Math.min(unread, MOST_UNREAD) + PAGE / 2);
        const times = await since(earliest).extend(take(count)).fetchValues('create_at');
        const oldest = Number(times[count - 1]?.create_at ?? earliest);
        this.#from = Math.max(earliest, Math.min(oldest, this.#from));
        const hasOlder = this.#from > earliest;
        return since(this.#from)
          .observe()
          .pipe(map((posts) => ({ posts: posts.reverse(), hasOlder })));
      }),
      switchMap((content) => content),
    );
  }
}
