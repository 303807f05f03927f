/** The links and files that are pinned to a channel. */
import { attempt } from '@/actions/attempt';
import { isLike, orFoundDone } from '@/actions/lost_answer';
import type { Client } from '@/client/rest/client';
import type { GroupLabel } from '@/client/rest/metrics';
import type { ServerDatabase } from '@/database/manager/database_manager';
import type { Database } from '@/database/objects/database';
import { prepareDeleteBookmarks } from '@/database/operator/channel_preparation';
import { getChannelBookmarkById, queryBookmarks } from '@/database/queries/bookmark';
import { getConfigValue } from '@/database/queries/config';
import { getCurrentUserId } from '@/database/queries/system';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import type { ApiChannelBookmark, ApiChannelBookmarkUpdate, BookmarkChanges } from '@/types/bookmark';
import { recordsIn } from '@/utils/values';

/**
 * Fetches all bookmarks of a channel, and deletes stored ones that the server no longer has. It can't ask only for
 * changes since the newest stored one: that may come from an event, while older ones were never fetched.
 */
export const fetchChannelBookmarks = (serverUrl: string, channelId: string, groupLabel?: GroupLabel) =>
  attempt('error on fetchChannelBookmarks', serverUrl, async (server) => {
    const hasBookmarks = (await getConfigValue(server.database, 'FeatureFlagChannelBookmarks')) === 'true';
    return { bookmarks: hasBookmarks ? await askForAll(server, channelId, groupLabel) : [] };
  });

/**
 * Stores the answer, and removes the stored ones that are gone. What is stored can't tell from when on to ask: an event
 * brings a new bookmark whether or not the older ones have ever been fetched.
 */
async function askForAll({ client, database, operator }: Server, channelId: string, groupLabel?: GroupLabel) {
  const before = await readStored(database, channelId);
  const bookmarks = recordsIn(await client.getChannelBookmarksForChannel(channelId, { bookmarksSince: 0, groupLabel }));
  const after = await readStored(database, channelId);
  const gone = [...before.values()].filter(({ id }) => !bookmarks.some((bookmark) => bookmark.id === id));
  // What has changed in the store meanwhile may be newer than the answer.
  const changes = [...bookmarks, ...gone.map((bookmark) => ({ ...bookmark, delete_at: Date.now() }))].filter(
    ({ id }) => before.get(id)?.update_at === after.get(id)?.update_at,
  );
  if (changes.length) await operator.handleChannelBookmark({ bookmarks: changes, prepareRecordsOnly: false });
  return bookmarks;
}

type Server = ServerDatabase & { client: Client };

async function readStored(database: Database, channelId: string) {
  const stored = await queryBookmarks(database, channelId).fetch();
  return new Map(stored.map((bookmark) => [bookmark.id, bookmark.toApi()]));
}

/** The user's own one, if it is just like this, isn't made again. */
export const createChannelBookmark = (serverUrl: string, channelId: string, newBookmark: Partial<ApiChannelBookmark>) =>
  attempt('error on createChannelBookmark', serverUrl, async (server) => {
    const { client, database, operator } = server;
    const wanted = { ...contentOf(newBookmark), owner_id: await getCurrentUserId(database) };
    const look = async () => (await askForAll(server, channelId)).find((bookmark) => isLike(bookmark, wanted));
    const bookmark =
      (await look()) ??
      (await orFoundDone(() => client.createChannelBookmark(channelId, newBookmark, connectionTo(serverUrl)), look));
    await operator.handleChannelBookmark({ bookmarks: [bookmark], prepareRecordsOnly: false });
    return { bookmark };
  });

/** The server may put a new bookmark in the place of the changed one. */
export const editChannelBookmark = (serverUrl: string, changes: BookmarkChanges) =>
  attempt('error on editChannelBookmark', serverUrl, async (server) => {
    const { client, database, operator } = server;
    const { channel_id, id } = changes;
    const bookmarks = await orFoundDone(
      () => client.updateChannelBookmark(channel_id, changes, connectionTo(serverUrl)),
      async (): Promise<ApiChannelBookmarkUpdate | undefined> => {
        const ofThis = (await askForAll(server, channel_id)).filter((one) => one.id === id || one.original_id === id);
        const updated = ofThis.find((one) => isLike(one, contentOf({ ...one, ...changes })));
        return updated && { updated };
      },
    );
    const { updated, deleted } = bookmarks;
    const isStored = await getChannelBookmarkById(database, id); // if not, somebody has deleted it meanwhile
    if (isStored)
      await operator.handleChannelBookmark({
        bookmarks: deleted ? [updated, deleted] : [updated],
        prepareRecordsOnly: false,
      });
    return { bookmarks };
  });

export const deleteChannelBookmark = (serverUrl: string, channelId: string, bookmarkId: string) =>
  attempt('error on deleteChannelBookmark', serverUrl, async (server) => {
    const { client, database, operator } = server;
    await orFoundDone(
      () => client.deleteChannelBookmark(channelId, bookmarkId, connectionTo(serverUrl)),
      async () => !(await askForAll(server, channelId)).some(({ id }) => id === bookmarkId),
    );
    const stored = await getChannelBookmarkById(database, bookmarkId);
    if (stored) await operator.batchRecords(await prepareDeleteBookmarks(stored), 'deleteChannelBookmark');
    return {};
  });

/** What a person chooses of a bookmark. */
const contentOf = ({ display_name, emoji, file_id, link_url }: Partial<ApiChannelBookmark>) => ({
  display_name,
  emoji,
  file_id,
  link_url,
});

/** The server doesn't tell this device of what it did itself. */
const connectionTo = (serverUrl: string) => WebsocketManagerSingleton.getClient(serverUrl)?.getConnectionId();
