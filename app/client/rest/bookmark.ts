/*
 * Reads and changes the bookmarks of a channel. Each function builds its path from the channel's
 * id, plus the bookmark's id where one exists already, and hands the request to the shared client.
 * The four changes take their header from `sentBy`; reading needs none. Functions that answer with
 * several bookmarks use `doFetchList`, the others `doFetch`.
 */
import type { ApiChannelBookmark, ApiChannelBookmarkUpdate } from '@/types/bookmark';
import { buildQueryString } from '@/utils/url/query_string';
import type { GroupLabel } from './metrics';
import { getChannelBookmarkRoute, getChannelBookmarksRoute } from './paths';
import type { Requester } from './request';

/**
 * Changes send the id of this device's websocket connection, so that the server doesn't send the resulting event back
 * to this device.
 */
export const bookmarkRoutes = (client: Requester) => ({
  // The bookmark is partial and has no id in the path, unlike in the functions below.
  createChannelBookmark: (channelId: string, bookmark: Partial<ApiChannelBookmark>, connectionId = '') =>
    client.doFetch<ApiChannelBookmark>(getChannelBookmarksRoute(channelId), {
      method: 'post',
      body: bookmark,
      headers: sentBy(connectionId),
    }),

  // Only `id` is required, since the path needs it; other fields may be left out of the patch. The
  // whole object, id included, is also the body. The answer has a type of its own, so don't treat
  // it as a plain bookmark.
  updateChannelBookmark: (
    channelId: string,
    bookmark: Partial<ApiChannelBookmark> & Pick<ApiChannelBookmark, 'id'>,
    connectionId = '',
  ) =>
    client.doFetch<ApiChannelBookmarkUpdate>(getChannelBookmarkRoute(channelId, bookmark.id), {
      method: 'patch',
      body: bookmark,
      headers: sentBy(connectionId),
    }),

  /** Moves a bookmark to a place, counted from 0. Resolves to the channel's bookmarks in their new order. */
  updateChannelBookmarkSortOrder: (
    channelId: string,
    bookmarkId: string,
    { newSortOrder, connectionId = '' }: { newSortOrder: number; connectionId?: string },
  ) =>
    client.doFetchList<ApiChannelBookmark>(`${getChannelBookmarkRoute(channelId, bookmarkId)}/sort_order`, {
      method: 'post',
      body: newSortOrder,
      headers: sentBy(connectionId),
    }),

  deleteChannelBookmark: (channelId: string, bookmarkId: string, connectionId = '') =>
    client.doFetch<ApiChannelBookmark>(getChannelBookmarkRoute(channelId, bookmarkId), {
      method: 'delete',
      headers: sentBy(connectionId),
    }),

  // `bookmarksSince` goes into the query as `bookmarks_since`; without options, neither it nor a
  // group label is set.
  getChannelBookmarksForChannel: (
    channelId: string,
    { bookmarksSince, groupLabel }: { bookmarksSince?: number; groupLabel?: GroupLabel } = {},
  ) =>
    client.doFetchList<ApiChannelBookmark>(
      `${getChannelBookmarksRoute(channelId)}${buildQueryString({ bookmarks_since: bookmarksSince })}`,
      { method: 'get', groupLabel },
    ),
});

/**
 * The header goes out even if the caller gave no connection id, then with an empty value.
 */
const sentBy = (connectionId: string) => ({ 'Connection-Id': connectionId });
