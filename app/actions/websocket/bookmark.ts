/** Handles events about channel bookmarks. */
import { type ActionResult, attemptLocally, type PrepareOptions } from '@/actions/attempt';
import type { Model } from '@/database/objects/model';
import { getMyChannel } from '@/database/queries/channel';
import type { ApiChannelBookmark } from '@/types/bookmark';
import type { WebSocketMessage } from '@/types/websocket';
import { safeParseJSON } from '@/utils/values';

type Result = Promise<ActionResult<{ models?: Model[] }>>;

/** Also handles deleted bookmarks, which have a `delete_at`. */
export const handleBookmarkAddedOrDeleted = (
  serverUrl: string,
  { data }: WebSocketMessage,
  { prepareRecordsOnly = false }: PrepareOptions = {},
): Result => handleBookmarks('added', serverUrl, { bookmarks: [safeParseJSON(data.bookmark)], prepareRecordsOnly });

/** The event may contain two bookmarks: a new one and the deleted one that it replaces. */
export function handleBookmarkEdited(
  serverUrl: string,
  { data }: WebSocketMessage,
  { prepareRecordsOnly = false }: PrepareOptions = {},
): Result {
  const change = safeParseJSON(data.bookmarks);
  const bookmarks = typeof change === 'object' && change ? Object.values(change).filter(Boolean) : [change];
  return handleBookmarks('updated', serverUrl, { bookmarks, prepareRecordsOnly });
}

export function handleBookmarkSorted(
  serverUrl: string,
  { data }: WebSocketMessage,
  { prepareRecordsOnly = false }: PrepareOptions = {},
): Result {
  const bookmarks = safeParseJSON(data.bookmarks);
  return handleBookmarks('sorted', serverUrl, {
    bookmarks: Array.isArray(bookmarks) ? bookmarks : [bookmarks],
    prepareRecordsOnly,
  });
}

/** Stores bookmarks, which must belong to the same channel. Ignores those of channels that the user isn't in. */
const handleBookmarks = (
  event: string,
  serverUrl: string,
  { bookmarks, prepareRecordsOnly }: { bookmarks: unknown[]; prepareRecordsOnly: boolean },
): Result =>
  attemptLocally(`cannot handle bookmark ${event} websocket event`, serverUrl, async ({ database, operator }) => {
    if (!bookmarks.every(isBookmark)) throw new Error('The bookmark cannot be read');
    const [first] = bookmarks;
    if (!first || !(await getMyChannel(database, first.channel_id))) return {};
    return { models: await operator.handleChannelBookmark({ bookmarks, prepareRecordsOnly }) };
  });

const isBookmark = (value: unknown): value is ApiChannelBookmark =>
  typeof value === 'object' && value !== null && 'id' in value && 'channel_id' in value;
