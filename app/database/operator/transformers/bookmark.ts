/*
 * Fills a channel bookmark's row from what the API sends, by way of the mapper given to
 * `prepareBaseRecord`. Beyond the id, no field falls back on the stored record, so the raw
 * bookmark has to be complete even when little of it has changed.
 */
import { VL_TABLES } from '@/constants/database';
import type { ChannelBookmarkModel } from '@/database/models/channel_bookmark';
import { prepareBaseRecord, type TransformerArgs } from '@/database/operator/records';
import type { ApiChannelBookmark } from '@/types/bookmark';

export const transformChannelBookmarkRecord = ({
  database,
  value,
}: TransformerArgs<ChannelBookmarkModel, ApiChannelBookmark>): ChannelBookmarkModel =>
  prepareBaseRecord({
    database,
    tableName: VL_TABLES.SERVER.CHANNEL_BOOKMARK,
    value,
    fieldsMapper: (bookmark) => {
      const { raw, record } = value;
      // A stored row keeps the id it has; a new one takes the raw id unless that is empty.
      if (!record && raw.id) bookmark.id = raw.id;
      bookmark.createAt = raw.create_at;
      bookmark.deleteAt = raw.delete_at;
      bookmark.updateAt = raw.update_at;
      bookmark.channelId = raw.channel_id;
      bookmark.ownerId = raw.owner_id;
      bookmark.fileId = raw.file_id;
      bookmark.displayName = raw.display_name;
      bookmark.sortOrder = raw.sort_order;
      bookmark.linkUrl = raw.link_url;
      bookmark.imageUrl = raw.image_url;
      bookmark.emoji = raw.emoji;
      bookmark.type = raw.type;
      bookmark.originalId = raw.original_id;
      bookmark.parentId = raw.parent_id;
    },
  });
