/*
 * Keeps an `earliest` and a `latest` bound for posts of a channel and leads to that channel.
 */
import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { PostsInChannelSchema } from '@/database/schema/server';
import type { ChannelModel } from './channel';

const { CHANNEL } = VL_TABLES.SERVER;

export class PostsInChannelModel extends modelOf(PostsInChannelSchema, {
  channelId: 'channel_id',
  earliest: 'earliest',
  latest: 'latest',
}) {
  /**
   * The link has a column of its own instead of using the row's id, so several rows can belong to
   * one channel.
   */
  static override associations: Associations = {
    [CHANNEL]: belongsTo('channel_id'),
  };

  get channel() {
    return this.relation<ChannelModel>(CHANNEL, 'channel_id');
  }
}
