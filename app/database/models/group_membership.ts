/*
 * Ties a group to a user: a row holds the ids of both, and the getters lead to the two records.
 * `GroupModel.members` finds its users through these rows.
 */
import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { GroupMembershipSchema } from '@/database/schema/server';
import type { GroupModel } from './group';
import type { UserModel } from './user';

const { GROUP, USER } = VL_TABLES.SERVER;

export class GroupMembershipModel extends modelOf(GroupMembershipSchema, {
  groupId: 'group_id',
  userId: 'user_id',
  createdAt: 'created_at',
  updatedAt: 'updated_at',
  deletedAt: 'deleted_at',
}) {
  static override associations: Associations = {
    [GROUP]: belongsTo('group_id'),
    [USER]: belongsTo('user_id'),
  };

  get group() {
    return this.relation<GroupModel>(GROUP, 'group_id');
  }

  /**
   * Gives the user's own record, so reading a member's name takes a further fetch from the user
   * table.
   */
  get member() {
    return this.relation<UserModel>(USER, 'user_id');
  }
}
