import {
  audit,
  BehaviorSubject,
  combineLatest,
  defer,
  distinctUntilChanged,
  filter,
  map,
  type Observable,
  of,
  switchMap,
  tap,
} from 'rxjs';
import type { ChannelModel } from '@/database/models/channel';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import {
  observeArchiveChannelsByTerm,
  observeChannelsByName,
  observeDirectChannelsByTerm,
  observeJoinedChannelsByTerm,
  observeNotDirectChannelsByTerm,
  removeChannelsFromArchivedTeams,
  retrieveChannels,
} from '@/database/queries/channel_search';
import { queryJoinedTeams } from '@/database/queries/team';

/** The limit for each kind of result, and for the whole list. */
export const MAX_RESULTS = 20;

/** Results from the store. The user belongs to all of these channels, and has no direct message with these users. */
export interface Found {
  term: string;
  /** The term is their whole name. Archived ones are among them. */
  channelsNamed: ChannelModel[];
  channelsMatchStart: ChannelModel[];
  /** These contain the term, but don't begin with it. The same applies to `usersMatch`. */
  channelsMatch: ChannelModel[];
  archivedChannels: ChannelModel[];
  usersMatchStart: UserModel[];
  usersMatch: UserModel[];
}

/**
 * Searches the store for the newest term. A search isn't cancelled before it has given its first results: queries can't
 * be aborted, so on a slow device they would pile up while somebody types.
 */
export const observeFound = (database: Database, terms: Observable<string>): Observable<Found> =>
  defer(() => {
    const isIdle = new BehaviorSubject(true);
    const becomeIdle = () => queueMicrotask(() => isIdle.next(true)); // waits until the results have been passed on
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
    term: of(term),
    channelsNamed: ofJoinedTeams(database, observeChannelsByName(database, term)),
    channelsMatchStart: findChannels(database, term, { matchStart: true }),
    channelsMatch: findChannels(database, term, { matchStart: false }),
    archivedChannels: observeArchiveChannelsByTerm(database, term, MAX_RESULTS).pipe(
      switchMap((archived) => retrieveChannels(database, archived)),
    ),
    usersMatchStart: observeNotDirectChannelsByTerm(database, term, { limit: MAX_RESULTS, matchStart: true }),
    usersMatch: observeNotDirectChannelsByTerm(database, term, { limit: MAX_RESULTS }),
  });

/** The user's channels that begin with the term or else contain it elsewhere. Those viewed last come first. */
export const findChannels = (database: Database, term: string, { matchStart }: { matchStart: boolean }) =>
  ofJoinedTeams(
    database,
    combineLatest([
      observeJoinedChannelsByTerm(database, term, { limit: MAX_RESULTS, matchStart }),
      observeDirectChannelsByTerm(database, term, { limit: MAX_RESULTS, matchStart }),
    ]).pipe(switchMap((groups) => retrieveChannels(database, groups.flat(), { orderedByLastViewedAt: true }))),
  );

/** Drops the channels of teams that the user has left. */
export const ofJoinedTeams = (database: Database, channels: Observable<ChannelModel[]>): Observable<ChannelModel[]> =>
  combineLatest([channels, observeTeamNames(database)]).pipe(
    map(([all, teamNames]) => removeChannelsFromArchivedTeams(all, new Set(teamNames.keys()))),
  );

/** The names of the teams that the user belongs to, by id. */
export const observeTeamNames = (database: Database): Observable<ReadonlyMap<string, string>> =>
  queryJoinedTeams(database)
    .observeWithColumns(['display_name'])
    .pipe(map((teams) => new Map(teams.map(({ id, displayName }) => [id, displayName]))));
