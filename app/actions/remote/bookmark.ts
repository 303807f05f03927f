/** The links and files that are pinned to a channel. `fetchOnly` leaves the store alone. */
import { attempt } from '@/actions/attempt';
import type { GroupLabel } from '@/client/rest/metrics';
import type { Database } from '@/database/objects/database';
import { prepareDeleteBookmarks } from '@/database/operator/channel_preparation';
import { getChannelBookmarkById, queryBookmarks } from '@/database/queries/bookmark';
import { getConfigValue } from '@/database/queries/config';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import type { ApiChannelBookmark } from '@/types/bookmark';
import { recordsIn } from '@/utils/values';

/**
 * Fetches all bookmarks of a channel, and deletes stored ones that the server no longer has. It can't ask only for
 * changes since the newest stored one: that may come from an event, while older ones were never fetched.
 */
export const fetchChannelBookmarks = (serverUrl: string, channelId: string, groupLabel?: GroupLabel) =>
  attempt('error on fetchChannelBookmarks', serverUrl, async ({ client, database, operator }) => {
    if ((await getConfigValue(database, 'FeatureFlagChannelBookmarks')) !== 'true') return { bookmarks: [] };
    const before = await readStored(database, channelId);
    const bookmarks = recordsIn(
      await client.getChannelBookmarksForChannel(channelId, { bookmarksSince: 0, groupLabel }),
    );
    const after = await readStored(database, channelId);
    const gone = [...before.values()].filter(({ id }) => !bookmarks.some((bookmark) => bookmark.id === id));
    // Bookmarks that were changed in the store meanwhile may be newer than the answer.
    const changes = [...bookmarks, ...gone.map((bookmark) => ({ ...bookmark, delete_at: Date.now() }))].filter(
      ({ id }) => before.get(id)?.update_at === after.get(id)?.update_at,
    );
    if (changes.length) await operator.handleChannelBookmark({ bookmarks: changes });
    return { bookmarks };
  });

async function readStored(database: Database, channelId: string) {
  const stored = await queryBookmarks(database, channelId).fetch();
  return new Map(stored.map((bookmark) => [bookmark.id, bookmark.toApi()]));
}

export const createChannelBookmark = (serverUrl: string, channelId: string, newBookmark: Partial<ApiChannelBookmark>) =>
  attempt('error on createChannelBookmark', serverUrl, async ({ client, operator }) => {
    const bookmark = await client.createChannelBookmark(channelId, newBookmark, connectionTo(serverUrl));
    await operator.handleChannelBookmark({ bookmarks: [bookmark] });
    return { bookmark };
  });

/** The server may put a new bookmark in the place of the changed one. */
export const editChannelBookmark = (serverUrl: string, bookmark: ApiChannelBookmark) =>
  attempt('error on editChannelBookmark', serverUrl, async ({ client, operator }) => {
    const bookmarks = await client.updateChannelBookmark(bookmark.channel_id, bookmark, connectionTo(serverUrl));
    const { updated, deleted } = bookmarks;
    await operator.handleChannelBookmark({ bookmarks: deleted ? [updated, deleted] : [updated] });
    return { bookmarks };
  });

export const deleteChannelBookmark = (serverUrl: string, channelId: string, bookmarkId: string) =>
  attempt('error on deleteChannelBookmark', serverUrl, async ({ client, database, operator }) => {
    const bookmarks = await client.deleteChannelBookmark(channelId, bookmarkId, connectionTo(serverUrl));
    const stored = await getChannelBookmarkById(database, bookmarkId);
    if (stored) await operator.batchRecords(await prepareDeleteBookmarks(stored), 'deleteChannelBookmark');
    return { bookmarks };
  });

/** The server doesn't tell this device of what it did itself. */
const connectionTo = (serverUrl: string) => WebsocketManagerSingleton.getClient(serverUrl)?.getConnectionId();
