import { BehaviorSubject, combineLatest, distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs';
import { General } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { take } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { getMyChannel } from '@/database/queries/channel';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { queryPostsBetween, queryPostsInChannel } from '@/database/queries/post';

const PAGE = General.POST_CHUNK_SIZE;
/** The most unread posts with which a channel opens. That is usually enough to contain the "New Messages" line. */
const MOST_UNREAD = 4 * PAGE;

export interface WindowContent {
  /** Sorted from oldest to newest. */
  posts: PostModel[];
  /** Whether the database contains older posts. */
  hasOlder: boolean;
  /** Whether the database has all posts back to the channel's first one. */
  hasFirst: boolean;
}

/**
 * The newest posts of a channel, as many as its list shows: after months the database has thousands. The window grows
 * when the user scrolls up and when new posts arrive. It never shrinks, since somebody may be reading its oldest posts.
 */
export class PostWindow {
  readonly #size = new BehaviorSubject<number>(PAGE);
  #from = Number.POSITIVE_INFINITY;

  constructor(readonly channelId: string) {}

  /** Extends the window to one page more than `count` posts, even if the database has fewer so far. */
  growBeyond(count: number): void {
    this.#size.next(count + PAGE);
  }

  observe(database: Database): Observable<WindowContent> {
    const unread = getMyChannel(database, this.channelId).then((member) => member?.messageCount ?? 0);
    return combineLatest([observeIsCRTEnabled(database), this.#size.pipe(distinctUntilChanged()), unread]).pipe(
      switchMap(([isCRTEnabled, size, unread]) =>
        this.#observeNewest(database, Math.max(size, Math.min(unread, MOST_UNREAD) + PAGE / 2), { isCRTEnabled }),
      ),
    );
  }

  #observeNewest(
    database: Database,
    count: number,
    { isCRTEnabled }: { isCRTEnabled: boolean },
  ): Observable<WindowContent> {
    const { channelId } = this;
    const since = (time: number) =>
      queryPostsBetween(database, time, {
        latest: Number.MAX_SAFE_INTEGER,
        sort: 'desc',
        userId: '',
        channelId,
        rootId: isCRTEnabled ? '' : null,
      });
    const readOldest = async () =>
      Number((await since(0).extend(take(count)).fetchValues('create_at'))[count - 1]?.create_at ?? 0);
    const stretchStart = queryPostsInChannel(database, channelId)
      .observeWithColumns(['earliest'])
      .pipe(
        map(([newest]) => newest?.earliest),
        distinctUntilChanged(),
      );

    // The first time, both are read at once, so that the channel opens sooner.
    return combineLatest([stretchStart, readOldest()]).pipe(
      switchMap(async ([earliest, atFirst], index) => ({ earliest, oldest: index ? await readOldest() : atFirst })),
      switchMap(({ earliest, oldest }) => {
        if (earliest === undefined) return of({ posts: [], hasOlder: false, hasFirst: false });
        this.#from = Math.max(earliest, Math.min(oldest, this.#from));
        const hasOlder = this.#from > earliest;
        return since(this.#from)
          .observe()
          .pipe(map((posts) => ({ posts: posts.reverse(), hasOlder, hasFirst: !earliest })));
      }),
    );
  }
}
