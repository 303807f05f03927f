/*
 * Joins each bookmark of a channel with its file into one plain object. The query supplies the
 * bookmarks, and for each of them readBookmark looks up the record and then the file through
 * `get`.
 */
import type { Observable } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import type { ChannelBookmarkModel } from '@/database/models/channel_bookmark';
import type { Database } from '@/database/objects/database';
import { deriveEach, type Get } from '@/database/objects/derive';
import { type Lookup, recordById } from '@/database/objects/lookups';
import { observeBookmarks } from '@/database/queries/bookmark';
import { getFilesByIds } from '@/database/queries/file';
import type { ApiChannelBookmark } from '@/types/bookmark';
import type { ApiFileInfo } from '@/types/file';

const { CHANNEL_BOOKMARK, FILE } = VL_TABLES.SERVER;

const BOOKMARKS = recordById<ChannelBookmarkModel>(CHANNEL_BOOKMARK);
const FILES: Lookup<ApiFileInfo> = { keyColumns: { [FILE]: 'id' }, read: getFilesByIds };

/** A channel's bookmarks as plain objects. `file` is only set if the file is in the database. */
export const observeBookmarksWithFiles = (database: Database, channelId: string): Observable<ApiChannelBookmark[]> =>
  deriveEach(database, observeBookmarks(database, channelId), readBookmark);

function readBookmark({ id }: ChannelBookmarkModel, get: Get): ApiChannelBookmark | undefined {
  // Only the id is taken from the model that is passed in. If the lookup finds no record, the
  // result is undefined.
  const bookmark = get(BOOKMARKS, id)?.toApi();
  const file = bookmark?.file_id ? get(FILES, bookmark.file_id) : undefined;
  // The file's user_id is replaced by the bookmark's owner, so the gallery and sharing, which take
  // user_id as the author, name that person. Copies are made so that the objects from the lookups
  // stay unchanged.
  return bookmark && file ? { ...bookmark, file: { ...file, user_id: bookmark.owner_id } } : bookmark;
}
