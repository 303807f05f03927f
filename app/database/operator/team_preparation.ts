import { VL_TABLES } from '@/constants/database';
import type { MyTeamModel } from '@/database/models/my_team';
import type { TeamModel } from '@/database/models/team';
import type { TeamMembershipModel } from '@/database/models/team_membership';
import { where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { queryMyTeamsByIds } from '@/database/queries/team';
import type { ApiTeam, ApiTeamMembership } from '@/types/team';
import { logError } from '@/utils/log';
import { prepareDeleteCategory } from './category_preparation';
import { prepareDeleteChannels } from './channel_preparation';
import { removeDuplicatesModels } from './records';
import type { ServerDataOperator } from './server_operator';

const { TEAM_CHANNEL_HISTORY, TEAM_THREADS_SYNC, THREADS_IN_TEAM } = VL_TABLES.SERVER;

type PendingTeams = [Promise<TeamModel[]>, Promise<TeamMembershipModel[]>, Promise<MyTeamModel[]>];

/**
 * Prepares the teams, the current user's memberships and the user's view of the teams. Await all three, and write them
 * in one batch.
 */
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
 * Prepares the deletion of a team and all that belongs to it; the team comes first. Resolves to an empty list when its
 * categories or channels can't be read. `TeamThreadsSync` is deleted too: otherwise the threads would not be loaded
 * again when the user rejoins the team.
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

/**
 * Deletes the user's views of the teams; the teams stay.
 * @public
 */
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

const rowsOf = (
  database: Database,
  table: string,
  { column, value }: { column: string; value: string },
): Promise<Model[]> => database.get(table).query(where(column, value)).fetch();
