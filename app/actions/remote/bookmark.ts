/** The links and files that are pinned to a channel. `fetchOnly` leaves the store alone. */
import { attempt } from '@/actions/attempt';
import type { GroupLabel } from '@/client/rest/metrics';
import { getBookmarksSince, getChannelBookmarkById } from '@/database/queries/bookmark';
import { prepareDeleteBookmarks } from '@/database/queries/channel_preparation';
import { getConfigValue } from '@/database/queries/config';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import type { ApiChannelBookmark } from '@/types/bookmark';

/** Those that have changed since the last time. */
export const fetchChannelBookmarks = (
  serverUrl: string,
  channelId: string,
  fetchOnly = false,
  groupLabel?: GroupLabel,
) =>
  attempt('error on fetchChannelBookmarks', serverUrl, async ({ client, database, operator }) => {
    if ((await getConfigValue(database, 'FeatureFlagChannelBookmarks')) !== 'true') return { bookmarks: [] };
    const since = await getBookmarksSince(database, channelId);
    const bookmarks = await client.getChannelBookmarksForChannel(channelId, since, groupLabel);
    if (!fetchOnly && bookmarks.length) await operator.handleChannelBookmark({ bookmarks });
    return { bookmarks };
  });

export const createChannelBookmark = (
  serverUrl: string,
  channelId: string,
  newBookmark: Partial<ApiChannelBookmark>,
  fetchOnly = false,
) =>
  attempt('error on createChannelBookmark', serverUrl, async ({ client, operator }) => {
    const bookmark = await client.createChannelBookmark(channelId, newBookmark, connectionTo(serverUrl));
    if (!fetchOnly) await operator.handleChannelBookmark({ bookmarks: [bookmark] });
    return { bookmark };
  });

/** The server may put a new bookmark in the place of the changed one. */
export const editChannelBookmark = (serverUrl: string, bookmark: ApiChannelBookmark, fetchOnly = false) =>
  attempt('error on editChannelBookmark', serverUrl, async ({ client, operator }) => {
    const bookmarks = await client.updateChannelBookmark(bookmark.channel_id, bookmark, connectionTo(serverUrl));
    const { updated, deleted } = bookmarks;
    if (!fetchOnly) await operator.handleChannelBookmark({ bookmarks: deleted ? [updated, deleted] : [updated] });
    return { bookmarks };
  });

export const deleteChannelBookmark = (serverUrl: string, channelId: string, bookmarkId: string, fetchOnly = false) =>
  attempt('error on deleteChannelBookmark', serverUrl, async ({ client, database, operator }) => {
    const bookmarks = await client.deleteChannelBookmark(channelId, bookmarkId, connectionTo(serverUrl));
    const stored = fetchOnly ? undefined : await getChannelBookmarkById(database, bookmarkId);
    if (stored) await operator.batchRecords(await prepareDeleteBookmarks(stored), 'deleteChannelBookmark');
    return { bookmarks };
  });

/** The server doesn't tell this device of what it did itself. */
const connectionTo = (serverUrl: string) => WebsocketManagerSingleton.getClient(serverUrl)?.getConnectionId();
