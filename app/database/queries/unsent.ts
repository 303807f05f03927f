/** The user's own messages that the server hasn't confirmed: they are on their way, or couldn't be sent. */
import { combineLatest, distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import type { PostModel } from '@/database/models/post';
import type { ThreadModel } from '@/database/models/thread';
import { gt, lt, oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { isPostFailed } from '@/utils/post/post';
import { queryChannelsById } from './channel';
import { observeIsCRTEnabled } from './crt';
import { shared } from './shared';
import { getCurrentUserId, observeCurrentTeamId, observeCurrentUserId } from './system';
import { queryThreadsById } from './thread';

/**
 * Finds these messages by their ids, "user id:time". Such ids lie side by side in the table, so no other post is read.
 */
const queryUnconfirmed = (database: Database, userId: string) =>
  database.get<PostModel>(VL_TABLES.SERVER.POST).query(where('id', gt(`${userId}:`)), where('id', lt(`${userId};`)));

export const getUnconfirmedPosts = async (database: Database): Promise<PostModel[]> =>
  queryUnconfirmed(database, await getCurrentUserId(database)).fetch();

/**
 * Where messages show that couldn't be sent: the ids of channels, and the ids of threads, each with its channel's id.
 */
interface UnsentPlaces {
  channels: ReadonlySet<string>;
  threads: ReadonlyMap<string, string>;
}

const observePlaces = (database: Database): Observable<UnsentPlaces> =>
  shared(database, 'unsent places', () =>
    combineLatest([
      observeIsCRTEnabled(database),
      observeCurrentUserId(database).pipe(
        distinctUntilChanged(),
        switchMap((userId) => queryUnconfirmed(database, userId).observeWithColumns(['props'])),
      ),
    ]).pipe(
      map(([isCRTEnabled, posts]) => {
        const failed = posts.filter(isPostFailed);
        const isInThread = ({ rootId }: PostModel) => isCRTEnabled && rootId !== '';
        return {
          channels: new Set(failed.flatMap((post) => (isInThread(post) ? [] : post.channelId))),
          threads: new Map(failed.filter(isInThread).map(({ rootId, channelId }) => [rootId, channelId])),
        };
      }),
      distinctUntilChanged(isEqual),
    ),
  );

const isEqual = (one: UnsentPlaces, other: UnsentPlaces) => textOf(one) === textOf(other);
const textOf = ({ channels, threads }: UnsentPlaces) => JSON.stringify([[...channels], [...threads]]);

export const observeUnsentChannels = (database: Database): Observable<ReadonlySet<string>> =>
  observePlaces(database).pipe(map(({ channels }) => channels));

/** The ids of teams with an unsent message. "" stands for direct and group messages. */
export const observeUnsentTeams = (database: Database): Observable<ReadonlySet<string>> =>
  observePlaces(database).pipe(
    switchMap(({ channels, threads }) => {
      const ids = [...channels, ...threads.values()];
      return ids.length ? queryChannelsById(database, ids).observe() : of([]);
    }),
    map((channels) => new Set(channels.map(({ teamId }) => teamId))),
  );

/** The threads with an unsent reply in the current team, and in direct and group messages. */
export const observeUnsentThreads = (database: Database): Observable<ThreadModel[]> =>
  combineLatest([observeCurrentTeamId(database).pipe(distinctUntilChanged()), observePlaces(database)]).pipe(
    switchMap(([teamId, { threads }]) => {
      if (!threads.size) return of([]);
      return queryChannelsById(database, [...threads.values()])
        .extend(where('team_id', oneOf([teamId, '']))) // direct messages have no team
        .observe()
        .pipe(
          switchMap((channels) => {
            const shown = new Set(channels.map(({ id }) => id));
            const ids = [...threads].flatMap(([id, channelId]) => (shown.has(channelId) ? id : []));
            return queryThreadsById(database, ids).observe();
          }),
        );
    }),
  );
