import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { ChannelInfoSchema } from '@/database/schema/server';
import type { ChannelModel } from './channel';

const { CHANNEL } = VL_TABLES.SERVER;

export class ChannelInfoModel extends modelOf(ChannelInfoSchema, {
  guestCount: 'guest_count',
  header: 'header',
  memberCount: 'member_count',
  pinnedPostCount: 'pinned_post_count',
  filesCount: 'files_count',
  purpose: 'purpose',
}) {
  static override associations: Associations = {
    [CHANNEL]: belongsTo('id'),
  };

  get channel() {
    return this.relation<ChannelModel>(CHANNEL, 'id');
  }
}
