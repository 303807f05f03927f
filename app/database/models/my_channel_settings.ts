/*
 * Holds the user's notification settings for a channel, parsed from JSON. The row has the same id
 * as its `MyChannelModel` row, which deletes it along with itself.
 */
import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { json, modelOf } from '@/database/objects/model_of';
import { MyChannelSettingsSchema } from '@/database/schema/server';
import type { ApiChannelNotifyProps } from '@/types/channel';
import type { MyChannelModel } from './my_channel';
import { parsedAs } from './parsed_as';

const { MY_CHANNEL } = VL_TABLES.SERVER;

export class MyChannelSettingsModel extends modelOf(MyChannelSettingsSchema, {
  notifyProps: json('notify_props', parsedAs<ApiChannelNotifyProps>),
}) {
  /**
   * The key is the row's own id, so there is no separate channel column to keep in step.
   */
  static override associations: Associations = {
    [MY_CHANNEL]: belongsTo('id'),
  };

  get myChannel() {
    return this.relation<MyChannelModel>(MY_CHANNEL, 'id');
  }
}
