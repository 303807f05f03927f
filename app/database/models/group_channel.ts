/*
 * Ties a group to a channel: a row holds the ids of both, and the getters lead to the two records.
 * `GroupModel` reaches its channels through these rows.
 */
import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { GroupChannelSchema } from '@/database/schema/server';
import type { ChannelModel } from './channel';
import type { GroupModel } from './group';

const { CHANNEL, GROUP } = VL_TABLES.SERVER;

export class GroupChannelModel extends modelOf(GroupChannelSchema, {
  groupId: 'group_id',
  channelId: 'channel_id',
  createdAt: 'created_at',
  updatedAt: 'updated_at',
  deletedAt: 'deleted_at',
}) {
  /**
   * Both keys are columns of this table and must agree with those that the getters pass to
   * `relation`.
   */
  static override associations: Associations = {
    [GROUP]: belongsTo('group_id'),
    [CHANNEL]: belongsTo('channel_id'),
  };

  get group() {
    return this.relation<GroupModel>(GROUP, 'group_id');
  }

  get channel() {
    return this.relation<ChannelModel>(CHANNEL, 'channel_id');
  }
}
