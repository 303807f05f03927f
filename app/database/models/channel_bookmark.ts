import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { ChannelBookmarkSchema } from '@/database/schema/server';
import type { ApiChannelBookmark } from '@/types/bookmark';
import type { ChannelModel } from './channel';
import type { FileModel } from './file';
import type { UserModel } from './user';

const { CHANNEL, FILE, USER } = VL_TABLES.SERVER;

export class ChannelBookmarkModel extends modelOf(ChannelBookmarkSchema, {
  createAt: 'create_at',
  updateAt: 'update_at',
  deleteAt: 'delete_at',
  channelId: 'channel_id',
  ownerId: 'owner_id',
  fileId: 'file_id',
  displayName: 'display_name',
  sortOrder: 'sort_order',
  linkUrl: 'link_url',
  imageUrl: 'image_url',
  emoji: 'emoji',
  type: 'type',
  originalId: 'original_id',
  parentId: 'parent_id',
}) {
  declare type: ApiChannelBookmark['type'];

  static override associations: Associations = {
    [CHANNEL]: belongsTo('channel_id'),
    [USER]: belongsTo('owner_id'),
    [FILE]: belongsTo('file_id'),
  };

  get channel() {
    return this.relation<ChannelModel>(CHANNEL, 'channel_id');
  }

  get owner() {
    return this.relation<UserModel>(USER, 'owner_id');
  }

  get file() {
    return this.relation<FileModel>(FILE, 'file_id');
  }

  toApi(): ApiChannelBookmark {
    return {
      id: this.id,
      create_at: this.createAt,
      update_at: this.updateAt,
      delete_at: this.deleteAt,
      channel_id: this.channelId,
      owner_id: this.ownerId,
      file_id: this.fileId,
      display_name: this.displayName,
      sort_order: this.sortOrder,
      link_url: this.linkUrl,
      image_url: this.imageUrl,
      emoji: this.emoji,
      type: this.type,
      original_id: this.originalId,
      parent_id: this.parentId,
    };
  }
}
