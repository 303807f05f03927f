/*
 * Prepares the rows for teams, for the memberships in them and for what the device keeps about
 * each team: the user's roles, the channels visited and the searches made. The user's own view and
 * the channel history use the team's id as their own, so there is one such row for a team.
 * Memberships and searches can be many, and refer to the team by `teamId`. Lists and role names
 * are replaced, not merged.
 */
import { VL_TABLES } from '@/constants/database';
import type { MyTeamModel } from '@/database/models/my_team';
import type { TeamModel } from '@/database/models/team';
import type { TeamChannelHistoryModel } from '@/database/models/team_channel_history';
import type { TeamMembershipModel } from '@/database/models/team_membership';
import type { TeamSearchHistoryModel } from '@/database/models/team_search_history';
import { prepareBaseRecord, type TransformerArgs } from '@/database/operator/records';
import type { ApiTeam } from '@/types/team';

const { SERVER } = VL_TABLES;

/** Anybody's membership. */
interface RawTeamMembership {
  id: string;
  team_id: string;
  user_id: string;
  scheme_admin?: boolean;
}

/** The user's own view of a team. */
export interface RawMyTeam {
  /** The team's. */
  id: string;
  /** Role names, separated by blanks. */
  roles: string;
}

export interface RawTeamChannelHistory {
  /** The team's. */
  id: string;
  /** The last visited first. */
  channel_ids: string[];
}

/**
 * One search made in a team; it has no id of its own here.
 */
export interface RawTeamSearchHistory {
  team_id: string;
  term: string;
  /** As it was typed. */
  display_term: string;
  created_at: number;
}

export const transformTeamRecord = ({ database, value }: TransformerArgs<TeamModel, ApiTeam>): TeamModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.TEAM,
    value,
    fieldsMapper: (team) => {
      const { raw, record } = value;
      // For new rows only; a stored team keeps its id whatever the raw record says.
      if (!record && raw.id) team.id = raw.id;
      team.isAllowOpenInvite = raw.allow_open_invite;
      team.description = raw.description;
      team.displayName = raw.display_name;
      team.name = raw.name;
      team.updateAt = raw.update_at;
      team.type = raw.type;
      team.allowedDomains = raw.allowed_domains;
      // A missing or null value is stored as false.
      team.isGroupConstrained = Boolean(raw.group_constrained);
      // Without a time the row gets 0, also when it had a later one.
      team.lastTeamIconUpdatedAt = raw.last_team_icon_update ?? 0;
      team.inviteId = raw.invite_id;
    },
  });

export const transformTeamMembershipRecord = ({
  database,
  value,
}: TransformerArgs<TeamMembershipModel, RawTeamMembership>): TeamMembershipModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.TEAM_MEMBERSHIP,
    value,
    fieldsMapper: (membership) => {
      const { raw, record } = value;
      if (!record && raw.id) membership.id = raw.id;
      membership.teamId = raw.team_id;
      membership.userId = raw.user_id;
      // Only the raw record counts here: without the flag the row gets false.
      membership.schemeAdmin = raw.scheme_admin ?? false;
    },
  });

export const transformMyTeamRecord = ({ database, value }: TransformerArgs<MyTeamModel, RawMyTeam>): MyTeamModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.MY_TEAM,
    value,
    fieldsMapper: (myTeam) => {
      const { raw, record } = value;
      // The team's own id, so that this row and the team's can be matched directly.
      if (!record && raw.id) myTeam.id = raw.id;
      // Stored as the one string it is; splitting it into names is left to the readers.
      myTeam.roles = raw.roles;
    },
  });

export const transformTeamChannelHistoryRecord = ({
  database,
  value,
}: TransformerArgs<TeamChannelHistoryModel, RawTeamChannelHistory>): TeamChannelHistoryModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.TEAM_CHANNEL_HISTORY,
    value,
    fieldsMapper: (history) => {
      const { raw, record } = value;
      if (!record && raw.id) history.id = raw.id;
      // The list takes the place of the stored one, so it has to be complete and already in order:
      // to add a visit to channel 3 to [1, 2], the caller passes [3, 1, 2].
      history.channelIds = raw.channel_ids;
    },
  });

export const transformTeamSearchHistoryRecord = ({
  database,
  value,
}: TransformerArgs<TeamSearchHistoryModel, RawTeamSearchHistory>): TeamSearchHistoryModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.TEAM_SEARCH_HISTORY,
    value,
    // Nothing is compared with earlier searches here, so finding a repeated term and passing its
    // stored record is up to the caller.
    fieldsMapper: (search) => {
      const { raw } = value;
      search.createdAt = raw.created_at;
      // Kept beside `term`, so that a search can be shown as the user wrote it even where the two
      // differ.
      search.displayTerm = raw.display_term;
      search.term = raw.term;
      search.teamId = raw.team_id;
    },
  });
