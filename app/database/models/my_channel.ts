import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo, hasMany } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { MyChannelSchema } from '@/database/schema/server';
import type { ChannelModel } from './channel';
import type { MyChannelSettingsModel } from './my_channel_settings';

const { CATEGORY_CHANNEL, CHANNEL, MY_CHANNEL_SETTINGS } = VL_TABLES.SERVER;

export class MyChannelModel extends modelOf(MyChannelSchema, {
  isUnread: 'is_unread',
  /** While threads are collapsed, this and the two counts leave out replies. */
  lastPostAt: 'last_post_at',
  lastViewedAt: 'last_viewed_at',
  manuallyUnread: 'manually_unread',
  mentionsCount: 'mentions_count',
  /** How many messages are unread. */
  messageCount: 'message_count',
  roles: 'roles',
  /** `lastViewedAt` as it was before the user last opened the channel: the line of new messages follows it. */
  viewedAt: 'viewed_at',
  /** From when on to ask for changed posts. 0 if the channel is to be fetched anew. */
  lastFetchedAt: 'last_fetched_at',
}) {
  static override associations: Associations = {
    [CHANNEL]: belongsTo('id'),
    [CATEGORY_CHANNEL]: hasMany('channel_id'),
    [MY_CHANNEL_SETTINGS]: hasMany('id'),
  };

  get channel() {
    return this.relation<ChannelModel>(CHANNEL, 'id');
  }

  get settings() {
    return this.relation<MyChannelSettingsModel>(MY_CHANNEL_SETTINGS, 'id');
  }

  /** Deletes the row and the channel's settings. Call it inside `database.write`. */
  override async destroyPermanently(): Promise<void> {
    const settings = await this.settings.fetch();
    await this.database.batch([this, ...(settings ? [settings] : [])].map((row) => row.prepareDestroyPermanently()));
  }
}
