/** Teams, the order in which they and their channels were last visited, and which of them to show. */
import { combineLatest, distinctUntilChanged, map, type Observable, switchMap } from 'rxjs';
import { Preferences, Screens } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { MyTeamModel } from '@/database/models/my_team';
import type { TeamModel } from '@/database/models/team';
import type { TeamChannelHistoryModel } from '@/database/models/team_channel_history';
import type { TeamMembershipModel } from '@/database/models/team_membership';
import type { TeamSearchHistoryModel } from '@/database/models/team_search_history';
import { notEq, notIn, on, oneOf, sortBy, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { DEFAULT_LOCALE } from '@/i18n/locale';
import type { ApiPreference } from '@/types/preference';
import type { ApiTeam, ApiTeamMembership } from '@/types/team';
import { logError } from '@/utils/log';
import { removeDuplicatesModels } from '@/utils/store';
import { selectDefaultTeam } from '@/utils/team';
import { collator } from '@/utils/text/collator';
import { getPreferenceValue } from '@/utils/user/preference';
import { prepareDeleteCategory } from './category';
import { getDefaultChannelForTeam, getMyChannel, observeMyChannelMentionCount } from './channel';
import { prepareDeleteChannels } from './channel_preparation';
import { getConfigValue } from './config';
import { queryPreferencesByCategoryAndName } from './preference';
import { getCurrentTeamId, getTeamHistory, observeCurrentTeamId, patchTeamHistory } from './system';
import { observeThreadMentionCount } from './thread';
import { getCurrentUser } from './user';

const { MY_TEAM, TEAM, TEAM_CHANNEL_HISTORY, TEAM_SEARCH_HISTORY, TEAM_THREADS_SYNC, THREADS_IN_TEAM } =
  VL_TABLES.SERVER;

/** Of visited channels for each team, and of visited teams once one is removed. */
const HISTORY_LENGTH = 5;

const teamRows = (database: Database) => database.get<TeamModel>(TEAM);
const myTeamRows = (database: Database) => database.get<MyTeamModel>(MY_TEAM);

/** In the device's own order. */
const { compare: compareNames } = collator(DEFAULT_LOCALE);

const toNothing = () => undefined;

// One team.

export const getTeamById = (database: Database, teamId: string): Promise<TeamModel | undefined> =>
  teamRows(database).findOptional(teamId).catch(toNothing);

export const getTeamByName = async (database: Database, name: string): Promise<TeamModel | undefined> =>
  (await queryTeamByName(database, name).fetch())[0];

export const getMyTeamById = (database: Database, teamId: string): Promise<MyTeamModel | undefined> =>
  myTeamRows(database).findOptional(teamId).catch(toNothing);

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

// Teams. Joined ones are those that the user has a view of their own of.

export const queryTeamsById = (database: Database, teamIds: readonly string[]) =>
  teamRows(database).query(where('id', oneOf(teamIds)));

export const queryTeamByName = (database: Database, name: string) => teamRows(database).query(where('name', name));

export const queryOtherTeams = (database: Database, teamIds: readonly string[]) =>
  teamRows(database).query(where('id', notIn(teamIds)));

export const queryJoinedTeams = (database: Database) => teamRows(database).query(on(MY_TEAM, where('id', notEq(''))));

export const queryMyTeams = (database: Database) => myTeamRows(database).query();

export const queryMyTeamsByIds = (database: Database, teamIds: readonly string[]) =>
  myTeamRows(database).query(where('id', oneOf(teamIds)));

/** Joined teams as the sidebar shows them. */
export const observeSortedJoinedTeams = (database: Database): Observable<TeamModel[]> =>
  combineLatest([
    queryJoinedTeams(database).observeWithColumns(['display_name']),
    queryPreferencesByCategoryAndName(database, Preferences.CATEGORIES.TEAMS_ORDER).observeWithColumns(['value']),
  ]).pipe(map(([teams, [order]]) => sortForSidebar(teams, order?.value ?? '')));

/** First the teams that the user has put in order (ids with commas between), then the others by name. */
function sortForSidebar(teams: TeamModel[], order: string): TeamModel[] {
  const teamsById = new Map(teams.map((team) => [team.id, team]));
  const ordered = new Set(order.split(',').flatMap((id) => teamsById.get(id) ?? []));
  const others = teams.filter((team) => !ordered.has(team));
  others.sort((one, other) => compareNames(one.displayName.toLowerCase(), other.displayName.toLowerCase()));
  return [...ordered, ...others];
}

/** The mentions in the team's channels and threads; the flag adds the threads of direct and group messages. */
export const observeMentionCount = (
  database: Database,
  { teamId, includeDmGm }: { teamId?: string; includeDmGm?: boolean } = {},
): Observable<number> =>
  combineLatest([
    observeMyChannelMentionCount(database, { teamId }),
    observeThreadMentionCount(database, { teamId, includeDmGm }),
  ]).pipe(
    map(([inChannels, inThreads]) => inChannels + inThreads),
    distinctUntilChanged(),
  );

// Recent searches.

export const getTeamSearchHistoryById = (database: Database, id: string): Promise<TeamSearchHistoryModel | undefined> =>
  database.get<TeamSearchHistoryModel>(TEAM_SEARCH_HISTORY).findOptional(id).catch(toNothing);

export const queryTeamSearchHistoryByTeamId = (database: Database, teamId: string) =>
  database
    .get<TeamSearchHistoryModel>(TEAM_SEARCH_HISTORY)
    .query(where('team_id', teamId), sortBy('created_at', 'desc'));

// The channels that were last visited in a team. The threads screen counts as one.

export async function getTeamChannelHistory(database: Database, teamId: string): Promise<string[]> {
  const rows = database.get<TeamChannelHistoryModel>(TEAM_CHANNEL_HISTORY);
  return (await rows.findOptional(teamId).catch(toNothing))?.channelIds ?? [];
}

export async function addChannelToTeamHistory(
  operator: ServerDataOperator,
  teamId: string,
  { channelId, prepareRecordsOnly = false }: { channelId: string; prepareRecordsOnly?: boolean },
): Promise<TeamChannelHistoryModel[]> {
  const { database } = operator;
  if (channelId !== Screens.GLOBAL_THREADS && !(await getMyChannel(database, channelId))) return [];
  const history = moveToFront(await getTeamChannelHistory(database, teamId), channelId);
  const teamChannelHistories = [{ id: teamId, channel_ids: history.slice(0, HISTORY_LENGTH) }];
  return operator.handleTeamChannelHistory({ teamChannelHistories, prepareRecordsOnly });
}

const moveToFront = (ids: string[], id: string) => [id, ...ids.filter((other) => other !== id)];

export async function removeChannelFromTeamHistory(
  operator: ServerDataOperator,
  teamId: string,
  channelId: string,
): Promise<TeamChannelHistoryModel[]> {
  try {
    const history = await getTeamChannelHistory(operator.database, teamId);
    if (!history.includes(channelId)) return [];
    const teamChannelHistories = [{ id: teamId, channel_ids: history.filter((id) => id !== channelId) }];
    return await operator.handleTeamChannelHistory({ teamChannelHistories, prepareRecordsOnly: false });
  } catch (error) {
    logError('error on removeChannelFromTeamHistory', error);
    return [];
  }
}

/**
 * The channel to go to in a team: the one visited `n` before the last, unless the history ends with it, else the
 * team's default channel. "" when there is neither.
 */
export async function getNthLastChannelFromTeam(
  database: Database,
  teamId: string,
  { n = 0, ignoreChannelId }: { n?: number; ignoreChannelId?: string } = {},
): Promise<string> {
  const history = await getTeamChannelHistory(database, teamId);
  const visited = history.length > n + 1 ? history[n] : undefined;
  return visited || (await getDefaultChannelForTeam(database, teamId, ignoreChannelId))?.id || '';
}

// The teams that were last visited, and the team to show.

export async function addTeamToTeamHistory(
  operator: ServerDataOperator,
  teamId: string,
  { prepareRecordsOnly = false }: { prepareRecordsOnly?: boolean } = {},
) {
  const history = moveToFront(await getTeamHistory(operator.database), teamId);
  return patchTeamHistory(operator, history, { prepareRecordsOnly });
}

/** Nothing when the team isn't in the history. */
export async function removeTeamFromTeamHistory(
  operator: ServerDataOperator,
  teamId: string,
  { prepareRecordsOnly = false }: { prepareRecordsOnly?: boolean } = {},
) {
  const history = await getTeamHistory(operator.database);
  if (!history.includes(teamId)) return undefined;
  const rest = history.filter((id) => id !== teamId).slice(0, HISTORY_LENGTH);
  return patchTeamHistory(operator, rest, { prepareRecordsOnly });
}

/** The team to show. One that is to be left out must be gone from the history already. */
export async function getLastTeam(database: Database, ignoreTeamId?: string): Promise<string | undefined> {
  const [last] = await getTeamHistory(database);
  return last ?? getDefaultTeamId(database, ignoreTeamId);
}

export async function getDefaultTeamId(database: Database, ignoreTeamId?: string): Promise<string | undefined> {
  const teams = await queryJoinedTeams(database).fetch();
  return selectDefaultTeamId(
    database,
    teams.filter(({ id }) => id !== ignoreTeamId),
  );
}

/** The default one of the given teams or, without them, all that are joined. */
export async function getAvailableTeamIds(
  database: Database,
  excludeTeamId: string,
  { teams, preferences }: { teams?: ApiTeam[]; preferences?: ApiPreference[] } = {},
): Promise<string[]> {
  const ids = teams
    ? [(await selectDefaultTeamId(database, teams, preferences)) ?? '']
    : await queryMyTeams(database).fetchIds();
  return ids.filter((id) => id && id !== excludeTeamId);
}

/** Reads from the store what it isn't given. */
async function selectDefaultTeamId(
  database: Database,
  teams: (ApiTeam | TeamModel)[],
  preferences?: ApiPreference[],
): Promise<string | undefined> {
  const { TEAMS_ORDER } = Preferences.CATEGORIES;
  const known = preferences ?? (await queryPreferencesByCategoryAndName(database, TEAMS_ORDER, { name: '' }).fetch());
  const language = (await getCurrentUser(database))?.locale || DEFAULT_LOCALE;
  const primaryTeam = await getConfigValue(database, 'ExperimentalPrimaryTeam');
  return selectDefaultTeam(teams, {
    locale: language,
    teamsOrder: getPreferenceValue(known, TEAMS_ORDER, { name: '' }),
    primaryTeamName: primaryTeam,
  })?.id;
}

// What to write when teams come to the device, and what to delete when they leave it.

type PendingTeams = [Promise<TeamModel[]>, Promise<TeamMembershipModel[]>, Promise<MyTeamModel[]>];

/** The memberships are the user's own. Wait for all three, and write them in one batch. */
export function prepareMyTeams(
  operator: ServerDataOperator,
  teams: ApiTeam[],
  memberships: ApiTeamMembership[],
): PendingTeams {
  const given = new Set(teams.map(({ id }) => id));
  const teamMemberships = memberships.filter(({ team_id, delete_at }) => given.has(team_id) && delete_at === 0);
  const myTeams = teamMemberships.map(({ team_id, roles }) => ({ id: team_id, roles: roles ?? '' }));
  return [
    operator.handleTeam({ teams, prepareRecordsOnly: true }),
    operator.handleTeamMemberships({ teamMemberships, prepareRecordsOnly: true }),
    operator.handleMyTeam({ myTeams, prepareRecordsOnly: true }),
  ];
}

/**
 * The team, first, and all that hangs off it, for a batch to destroy; nothing when its categories or channels can't be
 * read. The mark of how far its threads are synced goes too, or the threads were missing when the user comes back.
 */
export async function prepareDeleteTeam(team: TeamModel): Promise<Model[]> {
  const { database } = team;
  try {
    const [categories, channels] = await Promise.all([team.categories.fetch(), team.channels.fetch()]);
    const optional = <T>(reading: Promise<T[]>): Promise<T[]> => reading.catch(() => []);
    const own: Model[][] = await Promise.all([
      optional(queryMyTeamsByIds(database, [team.id]).fetch()),
      optional(rowsOf(database, TEAM_CHANNEL_HISTORY, { column: 'id', value: team.id })),
      optional(team.members.fetch()),
      optional(team.teamSearchHistories.fetch()),
      optional(rowsOf(database, TEAM_THREADS_SYNC, { column: 'id', value: team.id })),
      optional(rowsOf(database, THREADS_IN_TEAM, { column: 'team_id', value: team.id })),
    ]);
    const dependants = await Promise.all([
      ...categories.map((category) => optional(prepareDeleteCategory(category))),
      optional(prepareDeleteChannels(database, channels)),
    ]);
    return removeDuplicatesModels([
      ...[team, ...own.flat()].map((record) => record.prepareDestroyPermanently()),
      ...dependants.flat(),
    ]);
  } catch (error) {
    logError('error on prepareDeleteTeam', error);
    return [];
  }
}

const rowsOf = (
  database: Database,
  table: string,
  { column, value }: { column: string; value: string },
): Promise<Model[]> => database.get(table).query(where(column, value)).fetch();

export async function deleteMyTeams(
  operator: ServerDataOperator,
  myTeams: MyTeamModel[],
): Promise<{ error?: unknown }> {
  try {
    const models = myTeams.map((myTeam) => myTeam.prepareDestroyPermanently());
    await operator.batchRecords(models, 'deleteMyTeams');
    return {};
  } catch (error) {
    return { error };
  }
}
