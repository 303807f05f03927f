/*
 * Ties a group to a team: a row holds both ids, and the getters lead to the two records.
 * `GroupModel.teams` and the association in `TeamModel` rely on its columns.
 */
import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { GroupTeamSchema } from '@/database/schema/server';
import type { GroupModel } from './group';
import type { TeamModel } from './team';

const { GROUP, TEAM } = VL_TABLES.SERVER;

export class GroupTeamModel extends modelOf(GroupTeamSchema, {
  groupId: 'group_id',
  teamId: 'team_id',
  createdAt: 'created_at',
  updatedAt: 'updated_at',
  deletedAt: 'deleted_at',
}) {
  /**
   * The row belongs to both sides, so the two foreign keys are columns of this table.
   */
  static override associations: Associations = {
    [GROUP]: belongsTo('group_id'),
    [TEAM]: belongsTo('team_id'),
  };

  get group() {
    return this.relation<GroupModel>(GROUP, 'group_id');
  }

  get team() {
    return this.relation<TeamModel>(TEAM, 'team_id');
  }
}
