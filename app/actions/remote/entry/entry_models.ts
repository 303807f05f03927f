import { VL_TABLES } from '@/constants/database';
import { notIn, where } from '@/database/objects/conditions';
import type { Model } from '@/database/objects/model';
import { prepareCategories, prepareCategoriesAndCategoriesChannels } from '@/database/operator/category_preparation';
import { prepareAllMyChannels, prepareDeleteChannels } from '@/database/operator/channel_preparation';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { prepareDeleteTeam, prepareMyTeams } from '@/database/operator/team_preparation';
import { prepareUsers } from '@/database/operator/user';
import { patchTeamHistory } from '@/database/operator/visited_places';
import { queryAllChannels } from '@/database/queries/channel';
import { getTeamHistory } from '@/database/queries/system';
import { queryMyTeams, queryTeamsById } from '@/database/queries/team';
import type { ApiCategory } from '@/types/category';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiPreference } from '@/types/preference';
import type { ApiTeam, ApiTeamMembership } from '@/types/team';
import type { ApiUser } from '@/types/user';
import { slicesOf } from '@/utils/async/slices';
import { pluckUnique } from '@/utils/values';
import { findMovedCategories } from './changed_categories';

const { CATEGORY_CHANNEL, CHANNEL_MEMBERSHIP } = VL_TABLES.SERVER;

// Records are prepared in groups of this size, so that thousands of channels don't block the page.
const CHANNELS_AT_ONCE = 250;
const TEAMS_AT_ONCE = 4;

/** What the server knows of the user and of their teams and channels. */
export interface ServerData {
  preferences: ApiPreference[];
  teamData: { teams: ApiTeam[]; memberships: ApiTeamMembership[] };
  chData: { channels: ApiChannel[]; memberships: ApiChannelMembership[]; categories: ApiCategory[] };
  user: ApiUser;
}

/** Prepares the records of a sync, but for the settings. */
export async function prepareEntryModels(
  operator: ServerDataOperator,
  { teamData, chData, user }: Pick<ServerData, 'teamData' | 'chData' | 'user'>,
  { isCRTEnabled }: { isCRTEnabled: boolean },
): Promise<Model[]> {
  const { teams, memberships } = teamData;
  const { channels, categories } = chData;
  const groups: (Model[] | Promise<Model[]>)[] = [];
  if (teams.length && memberships.length) groups.push(...prepareMyTeams(operator, teams, memberships));
  if (categories.length) {
    const moved = await findMovedCategories(operator.database, categories);
    groups.push(await prepareCategories(operator, categories));
    for (const teamIds of slicesOf(pluckUnique('team_id')(moved), TEAMS_AT_ONCE)) {
      const ofTeams = moved.filter(({ team_id }) => teamIds.includes(team_id));
      groups.push(await prepareCategoriesAndCategoriesChannels(operator, ofTeams, { prune: true }));
    }
  }
  const members = new Map(chData.memberships.map((member) => [member.channel_id, member]));
  for (const slice of members.size ? slicesOf(channels, CHANNELS_AT_ONCE) : []) {
    const mine = slice.flatMap(({ id }) => members.get(id) ?? []);
    groups.push(
      ...(await Promise.all(await prepareAllMyChannels(operator, slice, { channelMembers: mine, isCRTEnabled }))),
    );
  }
  groups.push(prepareUsers(operator, [user]));
  return (await Promise.all(groups)).flat();
}

interface Kept {
  teamIds: ReadonlySet<string>;
  channelIds: ReadonlySet<string>;
}

/**
 * Prepares the deletion of stored teams and channels that the server no longer lists, except for `kept`. An empty list
 * of teams or channels only counts if the list of memberships in them, which comes from another request, is empty too.
 */
export async function prepareEntryModelsForDeletion(
  operator: ServerDataOperator,
  { teamData, chData }: Pick<ServerData, 'teamData' | 'chData'>,
  kept: Kept,
): Promise<Model[]> {
  const { database } = operator;
  const models: Model[][] = [];
  const leftIds = new Set<string>();
  const joined = teamData.memberships.flatMap(({ delete_at, team_id }) => (delete_at ? [] : team_id));
  if (agree(teamData.teams, joined)) {
    for (const id of await queryMyTeams(database)
      .extend(where('id', notIn([...joined, ...kept.teamIds])))
      .fetchIds())
      leftIds.add(id);
    const teams = await queryTeamsById(database, [...leftIds]).fetch();
    models.push(...(await Promise.all(teams.map(prepareDeleteTeam))), await prepareTeamHistory(operator, leftIds));
  }
  if (agree(chData.channels, chData.memberships)) {
    const listed = [...chData.channels.map(({ id }) => id), ...kept.channelIds];
    const unlisted = queryAllChannels(database).extend(
      where('id', notIn(listed)),
      where('team_id', notIn([...leftIds])),
    );
    models.push(await prepareDeleteChannels(database, await unlisted.fetch()));
  }
  return models.flat();
}

/** Whether two answers about the same things are both empty, or neither is. */
export const agree = (list: unknown[], memberships: unknown[]) => !list.length === !memberships.length;

/** Removes left teams from the history, so that the app doesn't open them again. */
async function prepareTeamHistory(operator: ServerDataOperator, leftIds: ReadonlySet<string>): Promise<Model[]> {
  const history = await getTeamHistory(operator.database);
  const remaining = history.filter((id) => !leftIds.has(id));
  return remaining.length < history.length ? patchTeamHistory(operator, remaining, { prepareRecordsOnly: true }) : [];
}

/**
 * Splits the records into those that the channel list of the open team needs, and those of other teams, which can be
 * written later.
 */
export function splitForFirstScreen(models: Model[], { channels }: ServerData['chData'], teamId: string) {
  const others = new Set(channels.flatMap(({ id, team_id }) => (team_id && team_id !== teamId ? id : [])));
  const parts: [Model[], Model[]] = [[], []];
  for (const model of models) {
    const { id, table } = model;
    const belongsToOther =
      table === CATEGORY_CHANNEL
        ? !id.startsWith(teamId)
        : others.has(table === CHANNEL_MEMBERSHIP ? id.slice(0, id.lastIndexOf('-')) : id);
    parts[belongsToOther ? 1 : 0].push(model);
  }
  return parts;
}
