import { VL_TABLES } from '@/constants/database';
import type { MyTeamModel } from '@/database/models/my_team';
import type { TeamModel } from '@/database/models/team';
import type { TeamChannelHistoryModel } from '@/database/models/team_channel_history';
import type { TeamMembershipModel } from '@/database/models/team_membership';
import type { TeamSearchHistoryModel } from '@/database/models/team_search_history';
import type { Model } from '@/database/objects/model';
import type { ApiTeam, ApiTeamMembership } from '@/types/team';
import { inOneLine } from '@/utils/text/characters';
import { ensureString } from '@/utils/values';
import type { BaseDataOperator, HandleRecords } from './base_operator';
import { isEmptyInput } from './empty_input';
import { buildTeamSearchHistoryKey } from './natural_keys';
import { getUniqueRawsBy, transformerOf } from './records';

const { SERVER } = VL_TABLES;

type Membership = Pick<ApiTeamMembership, 'team_id' | 'user_id'> &
  Partial<Pick<ApiTeamMembership, 'scheme_admin' | 'delete_at'>>;

interface HandleTeam {
  teams: ApiTeam[] | undefined;
  prepareRecordsOnly: boolean;
}

interface HandleTeamMemberships {
  /** Memberships of any user. */
  teamMemberships: Membership[] | undefined;
  prepareRecordsOnly: boolean;
}

interface HandleMyTeam {
  myTeams: RawMyTeam[] | undefined;
  prepareRecordsOnly: boolean;
}

interface HandleTeamChannelHistory {
  teamChannelHistories: RawTeamChannelHistory[] | undefined;
  prepareRecordsOnly: boolean;
}

interface HandleTeamSearchHistory {
  teamSearchHistories: RawTeamSearchHistory[] | undefined;
  prepareRecordsOnly: boolean;
}

export async function handleTeam(
  operator: BaseDataOperator,
  { teams, prepareRecordsOnly }: HandleTeam,
): Promise<TeamModel[]> {
  if (isEmptyInput(teams, 'teams', 'handleTeam method')) return [];
  return handleLasting(
    operator,
    {
      fieldName: 'id',
      transformer: transformTeamRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: teams, key: 'id' }),
      prepareRecordsOnly,
      shouldUpdate: (record: TeamModel, raw) => record.updateAt !== raw.update_at,
    },
    'handleTeam',
  );
}

export async function handleTeamMemberships(
  operator: BaseDataOperator,
  { teamMemberships, prepareRecordsOnly }: HandleTeamMemberships,
): Promise<TeamMembershipModel[]> {
  if (isEmptyInput(teamMemberships, 'teamMemberships', 'handleTeamMemberships method')) return [];
  const raws = teamMemberships.map((raw) => ({ ...raw, id: `${raw.team_id}-${raw.user_id}` }));
  return handleLasting(
    operator,
    {
      fieldName: 'id',
      transformer: transformTeamMembershipRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws, key: 'id' }),
      prepareRecordsOnly,
    },
    'handleTeamMemberships',
  );
}

/**
 * As `handleRecords`, but creates no rows for records with a `delete_at`. Existing rows of these stay: the caller
 * removes them.
 */
async function handleLasting<M extends Model, Raw extends { delete_at?: number }>(
  operator: BaseDataOperator,
  options: HandleRecords<M, Raw>,
  description: string,
): Promise<M[]> {
  const { createRaws, updateRaws, unwritten } = await operator.processRecords(options);
  const models = operator.prepareRecords({
    createRaws: createRaws.filter(({ raw }) => !raw.delete_at),
    updateRaws,
    unwritten,
    transformer: options.transformer,
  });
  if (!options.prepareRecordsOnly) await operator.batchRecords(models, description);
  return models;
}

/** Stores the current user's roles in their teams. */
export async function handleMyTeam(
  operator: BaseDataOperator,
  { myTeams, prepareRecordsOnly }: HandleMyTeam,
): Promise<MyTeamModel[]> {
  if (isEmptyInput(myTeams, 'myTeams', 'handleMyTeam method')) return [];
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformMyTeamRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: myTeams, key: 'id' }),
      prepareRecordsOnly,
    },
    'handleMyTeam',
  );
}

/** Stores the last visited channels of teams. Each list replaces the stored one. */
export async function handleTeamChannelHistory(
  operator: BaseDataOperator,
  { teamChannelHistories, prepareRecordsOnly }: HandleTeamChannelHistory,
): Promise<TeamChannelHistoryModel[]> {
  if (isEmptyInput(teamChannelHistories, 'teamChannelHistories', 'handleTeamChannelHistory method')) return [];
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformTeamChannelHistoryRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: teamChannelHistories, key: 'id' }),
      prepareRecordsOnly,
    },
    'handleTeamChannelHistory',
  );
}

/**
 * Stores searches, each term once for a team: a repeated search updates the time. Resolves to the rows of all given
 * searches.
 */
export async function handleTeamSearchHistory(
  operator: BaseDataOperator,
  { teamSearchHistories, prepareRecordsOnly }: HandleTeamSearchHistory,
): Promise<TeamSearchHistoryModel[]> {
  if (isEmptyInput(teamSearchHistories, 'teamSearchHistories', 'handleTeamSearchHistory method')) return [];
  return operator.handleRecords(
    {
      fieldName: 'team_id',
      buildKeyRecordBy: buildTeamSearchHistoryKey,
      transformer: transformTeamSearchHistoryRecord,
      createOrUpdateRawValues: [
        ...new Map(teamSearchHistories.map((search) => [buildTeamSearchHistoryKey(search), search])).values(),
      ],
      shouldUpdate: () => true,
      prepareRecordsOnly,
    },
    'handleTeamSearchHistory',
  );
}

/** The membership of any user, not only of the current one. */
interface RawTeamMembership {
  id: string;
  team_id: string;
  user_id: string;
  scheme_admin?: boolean;
}

/** The current user's view of a team. */
export interface RawMyTeam {
  /** The team's id. */
  id: string;
  /** Role names, separated by blanks. */
  roles: string;
}

export interface RawTeamChannelHistory {
  /** The team's id. */
  id: string;
  /** Newest first. */
  channel_ids: string[];
}

export interface RawTeamSearchHistory {
  team_id: string;
  term: string;
  /** The term as the user typed it. */
  display_term: string;
  created_at: number;
}

export const transformTeamRecord = transformerOf<TeamModel, ApiTeam>(SERVER.TEAM, (team, raw) => {
  team.isAllowOpenInvite = raw.allow_open_invite;
  team.description = raw.description;
  team.displayName = inOneLine(ensureString(raw.display_name));
  team.name = raw.name;
  team.updateAt = raw.update_at;
  team.type = raw.type;
  team.allowedDomains = raw.allowed_domains;
  team.isGroupConstrained = Boolean(raw.group_constrained);
  team.lastTeamIconUpdatedAt = raw.last_team_icon_update ?? 0;
  team.inviteId = raw.invite_id;
});

export const transformTeamMembershipRecord = transformerOf<TeamMembershipModel, RawTeamMembership>(
  SERVER.TEAM_MEMBERSHIP,
  (membership, raw) => {
    membership.teamId = raw.team_id;
    membership.userId = raw.user_id;
    membership.schemeAdmin = raw.scheme_admin ?? false;
  },
);

export const transformMyTeamRecord = transformerOf<MyTeamModel, RawMyTeam>(SERVER.MY_TEAM, (myTeam, raw) => {
  myTeam.roles = raw.roles;
});

export const transformTeamChannelHistoryRecord = transformerOf<TeamChannelHistoryModel, RawTeamChannelHistory>(
  SERVER.TEAM_CHANNEL_HISTORY,
  (history, raw) => {
    history.channelIds = raw.channel_ids;
  },
);

export const transformTeamSearchHistoryRecord = transformerOf<TeamSearchHistoryModel, RawTeamSearchHistory>(
  SERVER.TEAM_SEARCH_HISTORY,
  (search, raw) => {
    search.createdAt = raw.created_at;
    search.displayTerm = raw.display_term;
    search.term = raw.term;
    search.teamId = raw.team_id;
  },
);
