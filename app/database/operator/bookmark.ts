/*
 * Turns bookmark records of the API into model changes, along with those for the files they carry.
 * The input is reduced to one entry per id and split by `delete_at`; `processRecords` then sorts
 * out what has to be created, updated or deleted, and its result drives both the bookmark changes
 * and the list given to `handleFiles`. Either everything goes into one batch here, or the caller
 * gets the models unwritten.
 */
import { VL_TABLES } from '@/constants/database';
import type { ChannelBookmarkModel } from '@/database/models/channel_bookmark';
import type { Model } from '@/database/objects/model';
import type { ApiChannelBookmark } from '@/types/bookmark';
import { readFileInfo } from '@/utils/file/file_record';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { handleFiles } from './file';
import { getUniqueRawsBy, transformerOf } from './records';

interface HandleChannelBookmark {
  bookmarks: ApiChannelBookmark[] | undefined;
  prepareRecordsOnly: boolean;
}

/**
 * Stores bookmarks with their files, unless a newer version is stored. Deletes bookmarks that have a `delete_at`, with
 * their files.
 */
export async function handleChannelBookmark(
  operator: BaseDataOperator,
  { bookmarks, prepareRecordsOnly }: HandleChannelBookmark,
): Promise<Model[]> {
  if (isEmptyInput(bookmarks, 'bookmarks', 'handleChannelBookmark method')) return [];
  // Comes before the split, so that one id can't end up both among the values to store and among
  // those to delete.
  const unique = getUniqueRawsBy({ raws: bookmarks, key: 'id' });
  const records = await operator.processRecords<ChannelBookmarkModel, ApiChannelBookmark>({
    fieldName: 'id',
    createOrUpdateRawValues: unique.filter((bookmark) => !bookmark.delete_at),
    deleteRawValues: unique.filter((bookmark) => bookmark.delete_at),
    transformer: transformChannelBookmarkRecord,
    // With `update_at` 1 and `sort_order` 0 stored, a raw of the same time is written if its
    // `sort_order` is 1, but not for a new `display_name` alone. An older raw is skipped even when
    // its order differs.
    shouldUpdate: (record, raw) =>
      raw.update_at > record.updateAt || (raw.update_at === record.updateAt && raw.sort_order !== record.sortOrder),
  });
  const { createRaws, updateRaws, deleteRaws } = records;
  const deleted = new Set(deleteRaws.map(({ id }) => id));
  // A changed bookmark may take over the file of a deleted one. `handleFiles` keeps the last record of each file, so
  // deleted ones come first.
  const files = [
    ...unique.flatMap(({ id, file, delete_at }) => (file && deleted.has(id) ? { ...file, delete_at } : [])),
    ...[...createRaws, ...updateRaws].flatMap(({ raw }) => readFileInfo(raw.file) ?? []),
  ];
  // File changes are prepared here whatever the flag says, because a write inside `handleFiles`
  // would separate them from the batch below.
  const models: Model[] = [
    ...operator.prepareRecords({ ...records, transformer: transformChannelBookmarkRecord }),
    ...(files.length ? await handleFiles(operator, { files, prepareRecordsOnly: true }) : []),
  ];
  if (!prepareRecordsOnly) await operator.batchRecords(models, 'handleChannelBookmark');
  return models;
}

export const transformChannelBookmarkRecord = transformerOf<ChannelBookmarkModel, ApiChannelBookmark>(
  VL_TABLES.SERVER.CHANNEL_BOOKMARK,
  (bookmark, raw) => {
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
);
