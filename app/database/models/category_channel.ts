import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { CategoryChannelSchema } from '@/database/schema/server';
import type { CategoryModel } from './category';
import type { ChannelModel } from './channel';
import type { MyChannelModel } from './my_channel';

const { CATEGORY, CHANNEL, MY_CHANNEL } = VL_TABLES.SERVER;

export class CategoryChannelModel extends modelOf(CategoryChannelSchema, {
  categoryId: 'category_id',
  channelId: 'channel_id',
  sortOrder: 'sort_order',
}) {
  static override associations: Associations = {
    [CATEGORY]: belongsTo('category_id'),
    [CHANNEL]: belongsTo('channel_id'),
    [MY_CHANNEL]: belongsTo('channel_id'),
  };

  get category() {
    return this.relation<CategoryModel>(CATEGORY, 'category_id');
  }

  get channel() {
    return this.relation<ChannelModel>(CHANNEL, 'channel_id');
  }

  get myChannel() {
    return this.relation<MyChannelModel>(MY_CHANNEL, 'channel_id');
  }
}
