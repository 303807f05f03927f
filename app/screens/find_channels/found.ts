import {
  audit,
  BehaviorSubject,
  combineLatest,
  defer,
  distinctUntilChanged,
  filter,
  map,
  type Observable,
  switchMap,
  tap,
} from 'rxjs';
import type { ChannelModel } from '@/database/models/channel';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import {
  observeArchiveChannelsByTerm,
  observeDirectChannelsByTerm,
  observeJoinedChannelsByTerm,
  observeNotDirectChannelsByTerm,
  removeChannelsFromArchivedTeams,
  retrieveChannels,
} from '@/database/queries/channel_search';
import { queryJoinedTeams } from '@/database/queries/team';

/** Of each kind, and of all that is shown. */
export const MAX_RESULTS = 20;

/** What the device knows for a term. The user is in all of the channels, and in no channel with any of the people. */
export interface Found {
  channelsMatchStart: ChannelModel[];
  /** They hold the term elsewhere than at the start, as `usersMatch` do. */
  channelsMatch: ChannelModel[];
  archivedChannels: ChannelModel[];
  usersMatchStart: UserModel[];
  usersMatch: UserModel[];
}

/**
 * Follows the newest term. A search that is under way comes to its first results before the next one begins: a slow
 * device would fall behind who types, since it can't give up a query.
 */
export const observeFound = (database: Database, terms: Observable<string>): Observable<Found> =>
  defer(() => {
    const isIdle = new BehaviorSubject(true);
    const becomeIdle = () => queueMicrotask(() => isIdle.next(true)); // once the results have been passed on
    return terms.pipe(
      distinctUntilChanged(),
      audit(() => isIdle.pipe(filter(Boolean))),
      switchMap((term) => {
        isIdle.next(false);
        return find(database, term).pipe(tap(becomeIdle));
      }),
    );
  });

const find = (database: Database, term: string): Observable<Found> =>
  combineLatest({
    channelsMatchStart: findChannels(database, term, { matchStart: true }),
    channelsMatch: findChannels(database, term, { matchStart: false }),
    archivedChannels: observeArchiveChannelsByTerm(database, term, MAX_RESULTS).pipe(
      switchMap((archived) => retrieveChannels(database, archived)),
    ),
    usersMatchStart: observeNotDirectChannelsByTerm(database, term, { limit: MAX_RESULTS, matchStart: true }),
    usersMatch: observeNotDirectChannelsByTerm(database, term, { limit: MAX_RESULTS }),
  });

/** Those of the user that begin with the term, or hold it elsewhere; those viewed last come first. */
export const findChannels = (database: Database, term: string, { matchStart }: { matchStart: boolean }) =>
  ofJoinedTeams(
    database,
    combineLatest([
      observeJoinedChannelsByTerm(database, term, { limit: MAX_RESULTS, matchStart }),
      observeDirectChannelsByTerm(database, term, { limit: MAX_RESULTS, matchStart }),
    ]).pipe(
      switchMap(([joined, direct]) =>
        retrieveChannels(database, [...joined, ...direct], { orderedByLastViewedAt: true }),
      ),
    ),
  );

/** Without those of teams that the user has left. */
export const ofJoinedTeams = (database: Database, channels: Observable<ChannelModel[]>): Observable<ChannelModel[]> =>
  combineLatest([channels, observeTeamNames(database)]).pipe(
    map(([all, teamNames]) => removeChannelsFromArchivedTeams(all, new Set(teamNames.keys()))),
  );

/** Of the teams that the user is in, by id. */
export const observeTeamNames = (database: Database): Observable<ReadonlyMap<string, string>> =>
  queryJoinedTeams(database)
    .observeWithColumns(['display_name'])
    .pipe(map((teams) => new Map(teams.map(({ id, displayName }) => [id, displayName]))));
