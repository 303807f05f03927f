/** Handles events about channel bookmarks. */
import { type ActionResult, attemptLocally } from '@/actions/attempt';
import type { Model } from '@/database/objects/model';
import { getMyChannel } from '@/database/queries/channel';
import type { ApiChannelBookmark } from '@/types/bookmark';
import type { WebsocketEventMessage } from '@/types/websocket';
import { safeParseJSON } from '@/utils/values';

type Result = Promise<ActionResult<{ models?: Model[] }>>;

/** Also handles deleted bookmarks, which have a `delete_at`. */
export const handleBookmarkAddedOrDeleted = (serverUrl: string, { data }: WebsocketEventMessage): Result =>
  handleBookmarks('added', serverUrl, [safeParseJSON(data.bookmark)]);

/** The event may contain two bookmarks: a new one and the deleted one that it replaces. */
export function handleBookmarkEdited(serverUrl: string, { data }: WebsocketEventMessage): Result {
  const change = safeParseJSON(data.bookmarks);
  const bookmarks = typeof change === 'object' && change ? Object.values(change).filter(Boolean) : [change];
  return handleBookmarks('updated', serverUrl, bookmarks);
}

export function handleBookmarkSorted(serverUrl: string, { data }: WebsocketEventMessage): Result {
  const bookmarks = safeParseJSON(data.bookmarks);
  return handleBookmarks('sorted', serverUrl, Array.isArray(bookmarks) ? bookmarks : [bookmarks]);
}

/** Stores bookmarks, which must belong to the same channel. Ignores those of channels that the user isn't in. */
export const handleBookmarks = (event: string, serverUrl: string, bookmarks: unknown[]): Result =>
  attemptLocally(`cannot handle bookmark ${event} websocket event`, serverUrl, async ({ database, operator }) => {
    if (!bookmarks.every(isBookmark)) throw new Error('The bookmark cannot be read');
    const [first] = bookmarks;
    if (!first || !(await getMyChannel(database, first.channel_id))) return {};
    return { models: await operator.handleChannelBookmark({ bookmarks, prepareRecordsOnly: false }) };
  });

const isBookmark = (value: unknown): value is ApiChannelBookmark =>
  typeof value === 'object' && value !== null && 'id' in value && 'channel_id' in value;
