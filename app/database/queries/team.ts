/** Teams, the order in which they and their channels were last visited, and which of them to show. */
import { combineLatest, distinctUntilChanged, map, type Observable, switchMap } from 'rxjs';
import { Preferences, Screens } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { MyTeamModel } from '@/database/models/my_team';
import type { TeamModel } from '@/database/models/team';
import type { TeamChannelHistoryModel } from '@/database/models/team_channel_history';
import type { TeamSearchHistoryModel } from '@/database/models/team_search_history';
import { notEq, notIn, on, oneOf, sortBy, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { DEFAULT_LOCALE } from '@/i18n/locale';
import type { ApiPreference } from '@/types/preference';
import type { ApiTeam } from '@/types/team';
import { getVisibilityKey } from '@/utils/channel/category';
import { isDMorGM } from '@/utils/channel/channel';
import { selectDefaultTeam } from '@/utils/team';
import { collator } from '@/utils/text/collator';
import { getPreferenceValue } from '@/utils/user/preference';
import {
  getDefaultChannelForTeam,
  observeMyChannelMentionCount,
  queryAllMyChannel,
  queryChannelsById,
} from './channel';
import { getConfigValue } from './config';
import { getIsCRTEnabled } from './crt';
import { queryPreferencesByCategoryAndName } from './preference';
import { findRow } from './shared';
import { getCurrentTeamId, getCurrentUserId, getTeamHistory, observeCurrentTeamId } from './system';
import { observeThreadMentionCount } from './thread';
import { getCurrentUser } from './user';

const { MY_TEAM, TEAM, TEAM_CHANNEL_HISTORY, TEAM_SEARCH_HISTORY } = VL_TABLES.SERVER;

const teamRows = (database: Database) => database.get<TeamModel>(TEAM);
const myTeamRows = (database: Database) => database.get<MyTeamModel>(MY_TEAM);

/** Sorts names as the device's language does. */
const { compare: compareNames } = collator(DEFAULT_LOCALE);

// One team.

export const getTeamById = (database: Database, teamId: string): Promise<TeamModel | undefined> =>
  findRow(teamRows(database), teamId);

export const getTeamByName = async (database: Database, name: string): Promise<TeamModel | undefined> =>
  (await queryTeamByName(database, name).fetch())[0];

export const getMyTeamById = (database: Database, teamId: string): Promise<MyTeamModel | undefined> =>
  findRow(myTeamRows(database), teamId);

export const observeTeam = (database: Database, teamId: string): Observable<TeamModel | undefined> =>
  teamRows(database).observe(teamId);

export const observeMyTeam = (database: Database, teamId: string): Observable<MyTeamModel | undefined> =>
  myTeamRows(database).observe(teamId);

/** The user's role names in the team, separated by blanks. */
export const observeMyTeamRoles = (database: Database, teamId: string): Observable<string | undefined> =>
  observeMyTeam(database, teamId).pipe(
    map((myTeam) => myTeam?.roles),
    distinctUntilChanged(),
  );

export async function getCurrentTeam(database: Database): Promise<TeamModel | undefined> {
  const teamId = await getCurrentTeamId(database);
  return teamId ? getTeamById(database, teamId) : undefined;
}

export const observeCurrentTeam = (database: Database): Observable<TeamModel | undefined> =>
  observeCurrentTeamId(database).pipe(
    distinctUntilChanged(),
    switchMap((teamId) => observeTeam(database, teamId)),
  );

// Teams. The user has joined those that have a `MyTeam` row.

export const queryTeamsById = (database: Database, teamIds: readonly string[]) =>
  teamRows(database).query(where('id', oneOf(teamIds)));

/** @public */
export const queryOtherTeams = (database: Database, teamIds: readonly string[]) =>
  teamRows(database).query(where('id', notIn(teamIds)));

export const queryTeamByName = (database: Database, name: string) => teamRows(database).query(where('name', name));

export const queryJoinedTeams = (database: Database) => teamRows(database).query(on(MY_TEAM, where('id', notEq(''))));

export const queryMyTeams = (database: Database) => myTeamRows(database).query();

export const queryMyTeamsByIds = (database: Database, teamIds: readonly string[]) =>
  myTeamRows(database).query(where('id', oneOf(teamIds)));

/** The joined teams in the sidebar's order. */
export const observeSortedJoinedTeams = (database: Database): Observable<TeamModel[]> =>
  combineLatest([
    queryJoinedTeams(database).observeWithColumns(['display_name']),
    queryPreferencesByCategoryAndName(database, Preferences.CATEGORIES.TEAMS_ORDER).observeWithColumns(['value']),
  ]).pipe(map(([teams, [order]]) => sortForSidebar(teams, order?.value ?? '')));

/** Sorts the teams in `order` first (ids separated by commas, as the user arranged them), then the others by name. */
function sortForSidebar(teams: TeamModel[], order: string): TeamModel[] {
  const teamsById = new Map(teams.map((team) => [team.id, team]));
  const ordered = new Set(order.split(',').flatMap((id) => teamsById.get(id) ?? []));
  const others = teams.filter((team) => !ordered.has(team));
  others.sort((one, other) => compareNames(one.displayName.toLowerCase(), other.displayName.toLowerCase()));
  return [...ordered, ...others];
}

/**
 * Counts the mentions in the channels and threads of a team or, without `teamId`, of all. Threads of direct and group
 * messages count for each team, unless `includeDmGm` is false.
 * @public
 */
export const observeMentionCount = (
  database: Database,
  { teamId, includeDmGm }: { teamId?: string; includeDmGm?: boolean } = {},
): Observable<number> =>
  combineLatest([
    observeMyChannelMentionCount(database, teamId),
    observeThreadMentionCount(database, { teamId, includeDmGm }),
  ]).pipe(
    map(([inChannels, inThreads]) => inChannels + inThreads),
    distinctUntilChanged(),
  );

// Recent searches.

export const getTeamSearchHistoryById = (database: Database, id: string): Promise<TeamSearchHistoryModel | undefined> =>
  findRow(database.get<TeamSearchHistoryModel>(TEAM_SEARCH_HISTORY), id);

export const queryTeamSearchHistoryByTeamId = (database: Database, teamId: string) =>
  database
    .get<TeamSearchHistoryModel>(TEAM_SEARCH_HISTORY)
    .query(where('team_id', teamId), sortBy('created_at', 'desc'));

// The channels that were last visited in a team. The threads screen counts as one while threads are collapsed.

/**
 * Leaves out channels that the user is no longer in, and direct and group messages that they have closed, be it on another
 * device: the ids of both may stay in the row.
 */
export async function getTeamChannelHistory(database: Database, teamId: string): Promise<string[]> {
  const rows = database.get<TeamChannelHistoryModel>(TEAM_CHANNEL_HISTORY);
  const visited = (await findRow(rows, teamId))?.channelIds ?? [];
  const [joined, closed, hasThreads] = await Promise.all([
    queryAllMyChannel(database)
      .extend(where('id', oneOf(visited)))
      .fetchIds(),
    findClosed(database, visited),
    visited.includes(Screens.GLOBAL_THREADS) && getIsCRTEnabled(database),
  ]);
  return visited.filter((id) =>
    id === Screens.GLOBAL_THREADS ? hasThreads : joined.includes(id) && !closed.includes(id),
  );
}

async function findClosed(database: Database, channelIds: string[]): Promise<string[]> {
  const conversations = (await queryChannelsById(database, channelIds).fetch()).filter(isDMorGM);
  if (!conversations.length) return [];
  const userId = await getCurrentUserId(database);
  const closed = await Promise.all(
    conversations.map(async (channel) => {
      const { category, name } = getVisibilityKey(channel, userId);
      const choices = queryPreferencesByCategoryAndName(database, category, { name, value: 'false' });
      return (await choices.fetchCount()) ? channel.id : [];
    }),
  );
  return closed.flat();
}

/**
 * The channel to open in a team: entry `n` of its visited channels, newest first, if more entries follow it. Otherwise
 * the team's default channel. Guests may have no default channel: then entry `n` after all, or "" when there is none.
 */
export async function getNthLastChannelFromTeam(
  database: Database,
  teamId: string,
  { n = 0, ignoreChannelId }: { n?: number; ignoreChannelId?: string } = {},
): Promise<string> {
  const history = await getTeamChannelHistory(database, teamId);
  const visited = history.length > n + 1 ? history[n] : undefined;
  return visited || (await getDefaultChannelForTeam(database, teamId, ignoreChannelId))?.id || history[n] || '';
}

// The teams that were last visited, and the team to show.

/**
 * The last visited team, or else the default team. `ignoreTeamId` only applies to the latter: remove that team from the
 * history first.
 */
export async function getLastTeam(database: Database, ignoreTeamId?: string): Promise<string | undefined> {
  const [last] = await getTeamHistory(database);
  return last ?? getDefaultTeamId(database, ignoreTeamId);
}

export const getDefaultTeamId = (database: Database, ignoreTeamId?: string): Promise<string | undefined> =>
  selectDefaultTeamId(
    database,
    queryJoinedTeams(database)
      .fetch()
      .then((teams) => teams.filter(({ id }) => id !== ignoreTeamId)),
  );

interface DefaultTeamOptions {
  preferences?: ApiPreference[];
  locale?: string;
}

/**
 * The ids of all joined teams. With `teams`, only the id of the default one among these. `excludeTeamId` is left out at
 * the end, so that it may leave none.
 * @public
 */
export async function getAvailableTeamIds(
  database: Database,
  excludeTeamId: string,
  { teams, ...options }: DefaultTeamOptions & { teams?: ApiTeam[] } = {},
): Promise<string[]> {
  const ids = teams ? [await selectDefaultTeamId(database, teams, options)] : await queryMyTeams(database).fetchIds();
  return ids.flatMap((id) => (id && id !== excludeTeamId ? id : []));
}

/** Reads the preferences and the locale from the store if they aren't given. */
async function selectDefaultTeamId(
  database: Database,
  teams: ApiTeam[] | Promise<TeamModel[]>,
  { preferences, locale }: DefaultTeamOptions = {},
): Promise<string | undefined> {
  const { TEAMS_ORDER } = Preferences.CATEGORIES;
  const [candidates, known, user, primaryTeam] = await Promise.all([
    teams,
    preferences ?? queryPreferencesByCategoryAndName(database, TEAMS_ORDER, { name: '' }).fetch(),
    getCurrentUser(database),
    getConfigValue(database, 'ExperimentalPrimaryTeam'),
  ]);
  return selectDefaultTeam<ApiTeam | TeamModel>(candidates, {
    locale: locale || user?.locale,
    teamsOrder: getPreferenceValue(known, TEAMS_ORDER, { name: '' }),
    primaryTeamName: primaryTeam,
  })?.id;
}
