/*
 * Describes a team and leads to what the app stores for it. Two of the getters give a single
 * record that shares the team's id; the others give lists of rows that carry the team's id in
 * `team_id`. The lists depend on the associations, which say what column to look in.
 */
import { VL_TABLES } from '@/constants/database';
import { type Associations, hasMany } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { TeamSchema } from '@/database/schema/server';
import type { CategoryModel } from './category';
import type { ChannelModel } from './channel';
import type { MyTeamModel } from './my_team';
import type { TeamChannelHistoryModel } from './team_channel_history';
import type { TeamMembershipModel } from './team_membership';
import type { TeamSearchHistoryModel } from './team_search_history';

const {
  CATEGORY,
  CHANNEL,
  GROUP_TEAM,
  MY_TEAM,
  TEAM_CHANNEL_HISTORY,
  TEAM_MEMBERSHIP,
  TEAM_SEARCH_HISTORY,
  THREADS_IN_TEAM,
} = VL_TABLES.SERVER;

export class TeamModel extends modelOf(TeamSchema, {
  allowedDomains: 'allowed_domains',
  description: 'description',
  displayName: 'display_name',
  isAllowOpenInvite: 'is_allow_open_invite',
  isGroupConstrained: 'is_group_constrained',
  lastTeamIconUpdatedAt: 'last_team_icon_updated_at',
  name: 'name',
  type: 'type',
  updateAt: 'update_at',
  inviteId: 'invite_id',
}) {
  /**
   * Two kinds of key meet here: `team_id` where a team can have many rows, and `id` where the
   * other row has the same id as the team.
   */
  static override associations: Associations = {
    [CATEGORY]: hasMany('team_id'),
    [CHANNEL]: hasMany('team_id'),
    [GROUP_TEAM]: hasMany('team_id'),
    [MY_TEAM]: hasMany('id'),
    [TEAM_MEMBERSHIP]: hasMany('team_id'),
    [TEAM_SEARCH_HISTORY]: hasMany('team_id'),
    [THREADS_IN_TEAM]: hasMany('team_id'),
    [TEAM_CHANNEL_HISTORY]: hasMany('id'),
  };

  /**
   * Uses `relation` although the association is a `hasMany`: the ids are equal, so there is one
   * row at most.
   */
  get myTeam() {
    return this.relation<MyTeamModel>(MY_TEAM, 'id');
  }

  get teamChannelHistory() {
    return this.relation<TeamChannelHistoryModel>(TEAM_CHANNEL_HISTORY, 'id');
  }

  /**
   * `children` is given just the table, so that table needs its entry in `associations`.
   */
  get categories() {
    return this.children<CategoryModel>(CATEGORY);
  }

  get channels() {
    return this.children<ChannelModel>(CHANNEL);
  }

  /**
   * Gives the membership rows. Follow `memberUser` on a row to get to the user.
   */
  get members() {
    return this.children<TeamMembershipModel>(TEAM_MEMBERSHIP);
  }

  get teamSearchHistories() {
    return this.children<TeamSearchHistoryModel>(TEAM_SEARCH_HISTORY);
  }
}
