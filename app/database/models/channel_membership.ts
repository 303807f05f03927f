import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { ChannelMembershipSchema } from '@/database/schema/server';
import type { ChannelModel } from './channel';
import type { UserModel } from './user';

const { CHANNEL, USER } = VL_TABLES.SERVER;

export class ChannelMembershipModel extends modelOf(ChannelMembershipSchema, {
  channelId: 'channel_id',
  userId: 'user_id',
  schemeAdmin: 'scheme_admin',
}) {
  static override associations: Associations = {
    [CHANNEL]: belongsTo('channel_id'),
    [USER]: belongsTo('user_id'),
  };

  get memberChannel() {
    return this.relation<ChannelModel>(CHANNEL, 'channel_id');
  }

  get memberUser() {
    return this.relation<UserModel>(USER, 'user_id');
  }
}
