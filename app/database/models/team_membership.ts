/*
 * Ties a user to a team and notes whether the user is an admin there by scheme. The getters lead
 * to the two records behind the ids.
 */
import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { TeamMembershipSchema } from '@/database/schema/server';
import type { TeamModel } from './team';
import type { UserModel } from './user';

const { TEAM, USER } = VL_TABLES.SERVER;

export class TeamMembershipModel extends modelOf(TeamMembershipSchema, {
  teamId: 'team_id',
  userId: 'user_id',
  schemeAdmin: 'scheme_admin',
}) {
  /**
   * `TeamModel.members` and `UserModel.teams` come in from the opposite sides through these same
   * two columns.
   */
  static override associations: Associations = {
    [TEAM]: belongsTo('team_id'),
    [USER]: belongsTo('user_id'),
  };

  get memberUser() {
    return this.relation<UserModel>(USER, 'user_id');
  }

  get memberTeam() {
    return this.relation<TeamModel>(TEAM, 'team_id');
  }
}
