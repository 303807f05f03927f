/** The links and files that are pinned to a channel. `fetchOnly` doesn't store them. */
import { attempt, type FetchOptions } from '@/actions/attempt';
import { isLike, orFoundDone } from '@/actions/lost_answer';
import type { Client } from '@/client/rest/client';
import type { ServerDatabase } from '@/database/manager/database_manager';
import type { Database } from '@/database/objects/database';
import { prepareDeleteBookmarks } from '@/database/operator/channel_preparation';
import { getChannelBookmarkById, queryBookmarks } from '@/database/queries/bookmark';
import { getConfigValue } from '@/database/queries/config';
import { getCurrentUserId } from '@/database/queries/system';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import type { ApiChannelBookmark, ApiChannelBookmarkUpdate, BookmarkChanges } from '@/types/bookmark';
import { recordsIn } from '@/utils/values';

/** Fetches all bookmarks of a channel, and deletes stored bookmarks that the server no longer has. */
export const fetchChannelBookmarks = (serverUrl: string, channelId: string, options?: FetchOptions) =>
  attempt('error on fetchChannelBookmarks', serverUrl, async (server) => {
    const hasBookmarks = (await getConfigValue(server.database, 'FeatureFlagChannelBookmarks')) === 'true';
    return { bookmarks: hasBookmarks ? await askForAll(server, channelId, options) : [] };
  });

/**
 * Fetches and stores all bookmarks of a channel, and deletes the stored ones that are gone. Doesn't ask only for
 * changes since the newest stored bookmark: an event may have stored that one, while older bookmarks were never
 * fetched.
 */
async function askForAll(
  { client, database, operator }: Server,
  channelId: string,
  { fetchOnly = false, groupLabel }: FetchOptions = {},
) {
  const before = await readStored(database, channelId);
  const bookmarks = recordsIn(await client.getChannelBookmarksForChannel(channelId, { bookmarksSince: 0, groupLabel }));
  if (fetchOnly) return bookmarks;
  const after = await readStored(database, channelId);
  const gone = [...before.values()].filter(({ id }) => !bookmarks.some((bookmark) => bookmark.id === id));
  // A bookmark that has changed in the store during the request may be newer than the answer.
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

/**
 * Creates a bookmark. If the user already has the same one in the channel, resolves to that instead: an earlier try may
 * have created it, though its answer got lost.
 */
export const createChannelBookmark = (
  serverUrl: string,
  channelId: string,
  { fetchOnly = false, ...newBookmark }: { fetchOnly?: boolean } & Partial<ApiChannelBookmark>,
) =>
  attempt('error on createChannelBookmark', serverUrl, async (server) => {
    const { client, database, operator } = server;
    const wanted = { ...contentOf(newBookmark), owner_id: await getCurrentUserId(database) };
    const look = async () =>
      (await askForAll(server, channelId, { fetchOnly })).find((bookmark) => isLike(bookmark, wanted));
    const bookmark =
      (await look()) ??
      (await orFoundDone(() => client.createChannelBookmark(channelId, newBookmark, connectionTo(serverUrl)), look));
    if (!fetchOnly) await operator.handleChannelBookmark({ bookmarks: [bookmark], prepareRecordsOnly: false });
    return { bookmark };
  });

/** The server may put a new bookmark in the place of the changed one. */
export const editChannelBookmark = (
  serverUrl: string,
  changes: BookmarkChanges,
  { fetchOnly = false }: { fetchOnly?: boolean } = {},
) =>
  attempt('error on editChannelBookmark', serverUrl, async (server) => {
    const { client, database, operator } = server;
    const { channel_id, id } = changes;
    const bookmarks = await orFoundDone(
      () => client.updateChannelBookmark(channel_id, changes, connectionTo(serverUrl)),
      async (): Promise<ApiChannelBookmarkUpdate | undefined> => {
        const ofThis = (await askForAll(server, channel_id, { fetchOnly })).filter(
          (one) => one.id === id || one.original_id === id,
        );
        const updated = ofThis.find((one) => isLike(one, contentOf({ ...one, ...changes })));
        return updated && { updated };
      },
    );
    const { updated, deleted } = bookmarks;
    const isStored = await getChannelBookmarkById(database, id); // if not, somebody has deleted it meanwhile
    if (isStored && !fetchOnly)
      await operator.handleChannelBookmark({
        bookmarks: deleted ? [updated, deleted] : [updated],
        prepareRecordsOnly: false,
      });
    return { bookmarks };
  });

/** `bookmarks` is the deleted one, unless the answer got lost. */
export const deleteChannelBookmark = (
  serverUrl: string,
  channelId: string,
  { bookmarkId, fetchOnly = false }: { bookmarkId: string; fetchOnly?: boolean },
) =>
  attempt('error on deleteChannelBookmark', serverUrl, async (server) => {
    const { client, database, operator } = server;
    const deleted = await orFoundDone(
      () => client.deleteChannelBookmark(channelId, bookmarkId, connectionTo(serverUrl)),
      async () => !(await askForAll(server, channelId, { fetchOnly })).some(({ id }) => id === bookmarkId),
    );
    const stored = fetchOnly ? undefined : await getChannelBookmarkById(database, bookmarkId);
    if (stored) await operator.batchRecords(await prepareDeleteBookmarks(stored), 'deleteChannelBookmark');
    return { bookmarks: deleted === true ? undefined : deleted };
  });

/** The fields of a bookmark that the user chooses. */
const contentOf = ({ display_name, emoji, file_id, link_url }: Partial<ApiChannelBookmark>) => ({
  display_name,
  emoji,
  file_id,
  link_url,
});

/**
 * The id of this device's connection. The server sends no events there about changes that the device itself has made.
 */
const connectionTo = (serverUrl: string) => WebsocketManagerSingleton.getClient(serverUrl)?.getConnectionId();
