/**
 * Searches channels and people by a typed term. Each search is live and runs again when its tables change, so
 * unsubscribe from the search for the previous term.
 */
import { combineLatest, distinctUntilChanged, type Observable, of, switchMap } from 'rxjs';
import { General } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { ChannelModel } from '@/database/models/channel';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { UserModel } from '@/database/models/user';
import { on } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Query } from '@/database/objects/query';
import { toSearchTerm } from '@/utils/text/latinise';
import { inEitherForm, inPatternLetters, sanitizeLikeString } from '@/utils/text/search_pattern';
import { queryChannelsById, queryMyChannelsBy } from './channel';
import { observeCurrentUserId } from './system';
import { observeTeammateNameDisplay } from './user';

const { CHANNEL, CHANNEL_MEMBERSHIP, MY_CHANNEL, USER } = VL_TABLES.SERVER;
const { SHOW_FULLNAME, SHOW_NICKNAME_FULLNAME } = General.TEAMMATE_NAME_DISPLAY;

const LIMIT = 20;
const AUTOCOMPLETE_LIMIT = 25;

const FULL_NAME = "u.first_name || ' ' || u.last_name";
const NAMES = [FULL_NAME, 'u.username', 'u.nickname'];

/** The parts of a Persian word may be joined, or have a half-space or a blank between them. */
const isJoining = (term: string) => /[\u0620-\u06ff]/.test(term);

/** SQL for a text that is compared with `patternOf(term)`. */
const textFor = (term: string, text: string) =>
  isJoining(term) ? `replace(replace(${text}, ' ', ''), char(0x200c), '')` : inPatternLetters(text);

function patternOf(term: string): string {
  const typed = isJoining(term) ? term.replace(/[ \u200c]/g, '') : term;
  return `${inEitherForm(sanitizeLikeString(toSearchTerm(typed))).replaceAll('_', '?')}*`;
}

/**
 * SQL that tells whether one of a person's names is `?1`. An empty nickname is no name. Without a last name, the first
 * name is the full name.
 */
const isNamed = (term: string) => NAMES.map((text) => `nullif(trim(${textFor(term, text)}), '') glob ?1`).join(' or ');

/**
 * SQL that tells whether a name begins with the term or, when `?2` is 0, contains it only further on. `?1` is
 * `patternOf(term)`.
 */
function matches(term: string, name: string): string {
  const text = textFor(term, name);
  return `(case when ?2 then ${text} glob ?1 else ${text} glob '*' || ?1 and ${text} not glob ?1 end)`;
}

/** What may stand between the last name and the first one after it. East Asian names have nothing there. */
const GAPS = ["' '", "', '", "''"];
const REVERSED_NAMES = GAPS.map((gap) => `u.last_name || ${gap} || u.first_name`);

/** Whether one of a person's names matches, as `matches` tells. The last name may stand first. */
function namesMatch(term: string): string {
  const isReversed = REVERSED_NAMES.map((text) => `${textFor(term, text)} glob ?1`).join(' or ');
  return [...NAMES.map((name) => matches(term, name)), `?2 and (${isReversed})`].join(' or ');
}

const isForPeople = (term: string) => term.startsWith('@');

/** Finds direct messages by all names of the other person, then group messages by their name. */
export const observeDirectChannelsByTerm = (
  database: Database,
  term: string,
  { limit = LIMIT, matchStart = false }: { limit?: number; matchStart?: boolean } = {},
): Observable<MyChannelModel[]> => {
  const types = isForPeople(term) ? "'D'" : "'D', 'G'";
  const sql = `
    select m.* from MyChannel m join Channel c on c.id = m.id
    where c.team_id = '' and c.delete_at = 0 and c.type in (${types})
      and exists (select 1 from ChannelMembership where channel_id = c.id)
      and (${matches(term, 'c.display_name')} or c.type = 'D' and exists (
        select 1 from ChannelMembership other join User u on u.id = other.user_id
        where other.channel_id = c.id and u.id <> ?3 and (${namesMatch(term)})))
    order by c.type, m.last_viewed_at desc limit ?4`;
  const pattern = patternOf(isForPeople(term) ? term.slice(1) : term);
  return observeCurrentUserId(database).pipe(
    distinctUntilChanged(),
    switchMap((userId) =>
      database
        .get<MyChannelModel>(MY_CHANNEL)
        .querySql(sql, [pattern, Number(matchStart), userId, limit], [MY_CHANNEL, CHANNEL, CHANNEL_MEMBERSHIP, USER])
        .observe(),
    ),
  );
};

/**
 * The user's channels and conversations whose whole name is the term, last viewed first and archived ones at the end.
 * The other searches may miss them when many names match, since they stop at a limit.
 */
export const observeChannelsByName = (database: Database, term: string): Observable<ChannelModel[]> => {
  const isPerson = isForPeople(term);
  const name = patternOf(isPerson ? term.slice(1) : term).slice(0, -1);
  const sql = `
    select c.* from Channel c join MyChannel m on m.id = c.id
    where ${isPerson ? '' : `${textFor(term, 'c.display_name')} glob ?1 or`} c.type = 'D' and exists (
      select 1 from ChannelMembership other join User u on u.id = other.user_id
      where other.channel_id = c.id and u.id <> ?2 and (${isNamed(term)}))
    order by c.delete_at > 0, m.last_viewed_at desc limit ${LIMIT}`;
  return observeCurrentUserId(database).pipe(
    distinctUntilChanged(),
    switchMap((userId) =>
      database
        .get<ChannelModel>(CHANNEL)
        .querySql(sql, [name, userId], [CHANNEL, MY_CHANNEL, CHANNEL_MEMBERSHIP, USER])
        .observe(),
    ),
  );
};

/** The user's channels in teams, last viewed first. */
export const observeJoinedChannelsByTerm = (
  database: Database,
  term: string,
  { limit = LIMIT, matchStart = false }: { limit?: number; matchStart?: boolean } = {},
): Observable<MyChannelModel[]> => {
  if (isForPeople(term)) return of([]);
  const sql = `
    select m.* from MyChannel m join Channel c on c.id = m.id
    where c.delete_at = 0 and c.team_id is not '' and ${matches(term, 'c.display_name')}
    order by m.last_viewed_at desc limit ?3`;
  return database
    .get<MyChannelModel>(MY_CHANNEL)
    .querySql(sql, [patternOf(term), Number(matchStart), limit], [MY_CHANNEL, CHANNEL])
    .observe();
};

/** The user's archived channels, last viewed at the end. Those beyond the limit were viewed the longest ago. */
export const observeArchiveChannelsByTerm = (
  database: Database,
  term: string,
  limit = LIMIT,
): Observable<MyChannelModel[]> =>
  isForPeople(term)
    ? of([])
    : database
        .get<MyChannelModel>(MY_CHANNEL)
        .querySql(
          `select * from (
             select m.* from MyChannel m join Channel c on c.id = m.id
             where c.delete_at > 0 and c.team_id is not '' and ${textFor(term, 'c.display_name')} glob '*' || ?1
             order by m.last_viewed_at desc limit ?2
           ) order by last_viewed_at`,
          [patternOf(term), limit],
          [MY_CHANNEL, CHANNEL],
        )
        .observe();

/** People with whom the user has no direct message yet. `observeDirectChannelsByTerm` finds the existing ones. */
export const observeNotDirectChannelsByTerm = (
  database: Database,
  term: string,
  { limit = LIMIT, matchStart = false }: { limit?: number; matchStart?: boolean } = {},
): Observable<UserModel[]> => {
  const pattern = patternOf(isForPeople(term) ? term.slice(1) : term);
  return combineLatest([observeTeammateNameDisplay(database), observeCurrentUserId(database)]).pipe(
    switchMap(([nameDisplay, userId]) =>
      database
        .get<UserModel>(USER)
        .querySql(
          `select u.* from User u
           where u.delete_at = 0 and u.id <> ?3 and (${namesMatch(term)}) and u.id not in (
             select other.user_id from ChannelMembership other join Channel c on c.id = other.channel_id
             join MyChannel m on m.id = c.id where c.type = 'D' and c.delete_at = 0)
           order by ${orderOf(nameDisplay)} limit ?4`,
          [pattern, Number(matchStart), userId, limit],
          [USER, CHANNEL, CHANNEL_MEMBERSHIP, MY_CHANNEL],
        )
        .observe(),
    ),
  );
};

/** Sorts people last who lack the kind of name that is shown. */
function orderOf(nameDisplay: string): string {
  const nameless = "u.first_name = '' and u.last_name = ''";
  if (nameDisplay === SHOW_NICKNAME_FULLNAME) return `u.nickname = '', ${nameless}, u.username`;
  return nameDisplay === SHOW_FULLNAME ? `${nameless}, u.username` : 'u.username';
}

/**
 * Finds the team's channels for a "~" in a message. For a search, also archived ones, and direct and group messages by
 * their members' names.
 */
export const queryChannelsForAutocomplete = (
  database: Database,
  term: string,
  { isSearch, teamId }: { isSearch: boolean; teamId: string },
): Query<ChannelModel> => {
  const isFound = (text: string) => `${textFor(term, text)} glob ?1`;
  const member = [...NAMES, ...REVERSED_NAMES, 'u.email'].map(isFound).join(' or ');
  const scope = isSearch ? "c.team_id in (?2, '')" : "c.team_id = ?2 and c.type in ('O', 'P') and c.delete_at = 0";
  const byMember = `
    or c.type in ('D', 'G') and exists (
      select 1 from ChannelMembership m join User u on u.id = m.user_id where m.channel_id = c.id and (${member}))`;
  return database.get<ChannelModel>(CHANNEL).querySql(
    `select c.* from Channel c
     where ${scope} and (${isFound('c.display_name')} or c.name glob ?1 ${isSearch ? byMember : ''})
     order by ${textFor(term, 'c.display_name')} glob ?3 desc, c.display_name, c.name limit ${AUTOCOMPLETE_LIMIT}`,
    [`*${patternOf(term)}`, teamId, patternOf(term).slice(0, -1)],
    isSearch ? [CHANNEL, CHANNEL_MEMBERSHIP, USER] : [CHANNEL],
  );
};

/** The channels of the given `MyChannel` rows. `orderedByLastViewedAt` puts the last viewed first. */
export const retrieveChannels = (
  database: Database,
  myChannels: readonly { id: string }[],
  { orderedByLastViewedAt = false }: { orderedByLastViewedAt?: boolean } = {},
): Observable<ChannelModel[]> => {
  if (!myChannels.length) return of([]);
  const query = orderedByLastViewedAt
    ? queryMyChannelsBy(database, myChannels, 'm.last_viewed_at')
    : queryChannelsById(
        database,
        myChannels.map(({ id }) => id),
      ).extend(on(MY_CHANNEL));
  return query.observe();
};

/** Leaves out channels of teams that aren't in `teamIds`. Direct and group messages belong to no team and stay. */
export const removeChannelsFromArchivedTeams = <C extends Pick<ChannelModel, 'teamId'>>(
  channels: readonly C[],
  teamIds: ReadonlySet<string>,
): C[] => channels.filter(({ teamId }) => !teamId || teamIds.has(teamId));
