/*
 * Serves the bookmarks of a channel: listing, adding, changing, sorting and deleting them. A
 * request that writes first passes `readableChannel` and `demandRight`, then changes the object in
 * `store.bookmarks` in place, and at last sends the result out with `announce`. Deleted bookmarks
 * stay in the store with a `delete_at`, so that clients that ask for changes since a given time
 * learn of them too. `newBookmark` is exported and neither checks rights nor sends an event:
 * `addBookmark` does both around it.
 */
import { readableChannel } from '@server/channel/channel_access';
import { created, invalid, notFound } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { byType, demand } from '@server/role/roles';
import type { Store } from '@server/store';
import { Permissions } from '@/constants/permissions';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiChannelBookmark, ApiChannelBookmarkUpdate } from '@/types/bookmark';
import type { ApiChannel } from '@/types/channel';

/**
 * What a PATCH may set directly. A file isn't among them, because its id has to be looked up
 * first: see `replaceFile`.
 */
const FIELDS = ['display_name', 'link_url', 'image_url', 'emoji'] as const;

/** Each action's permission in public channels, then the one in all other channels. */
const RIGHTS = {
  add: [Permissions.ADD_BOOKMARK_PUBLIC_CHANNEL, Permissions.ADD_BOOKMARK_PRIVATE_CHANNEL],
  edit: [Permissions.EDIT_BOOKMARK_PUBLIC_CHANNEL, Permissions.EDIT_BOOKMARK_PRIVATE_CHANNEL],
  delete: [Permissions.DELETE_BOOKMARK_PUBLIC_CHANNEL, Permissions.DELETE_BOOKMARK_PRIVATE_CHANNEL],
} as const;

/** The device that changes a bookmark gets no event for it: it names its connection in the header "connection-id". */
export const bookmarkRoutes = routes({
  'GET /channels/:channel/bookmarks': (call) => {
    // With a time, the list holds what changed at or after it, deleted bookmarks included, so that
    // a client can drop them. Without one it holds the living.
    const since = call.number('bookmarks_since');
    return [...call.store.bookmarks.values()].filter(
      ({ channel_id, update_at, delete_at }) =>
        channel_id === readableChannel(call).id && (since ? update_at >= since : !delete_at),
    );
  },
  'POST /channels/:channel/bookmarks': (call) => created(addBookmark(call)),
  'PATCH /channels/:channel/bookmarks/:bookmark': (call): ApiChannelBookmarkUpdate => {
    const bookmark = findBookmark(call, 'edit');
    // Comes before the other fields, since an unknown file throws: the bookmark is then still as
    // it was.
    replaceFile(call, bookmark);
    call.body.patch(bookmark, FIELDS);
    bookmark.update_at = call.store.now();
    announce(call, WebsocketEvents.CHANNEL_BOOKMARK_UPDATED, { bookmarks: JSON.stringify({ updated: bookmark }) });
    return { updated: bookmark };
  },
  'POST /channels/:channel/bookmarks/:bookmark/sort_order': (call) => {
    const bookmark = findBookmark(call, 'edit');
    if (typeof call.body.value !== 'number') throw invalid('sort_order');
    // The bookmark is taken out before it is put back, so the wanted position counts among the
    // others. In A, B, C, moving A to 2 leaves B, C and then gives B, C, A. A position past the
    // end puts it last.
    const bookmarks = living(call.store, bookmark.channel_id).filter((other) => other !== bookmark);
    bookmarks.splice(call.body.value, 0, bookmark);
    const now = call.store.now();
    bookmarks.forEach((one, sort_order) => {
      // Those that keep their place keep their `update_at`, too. When C moves to 1 in A, B, C,
      // then C and B are stamped and A isn't.
      if (one.sort_order !== sort_order) Object.assign(one, { sort_order, update_at: now });
    });
    announce(call, WebsocketEvents.CHANNEL_BOOKMARK_SORTED, { bookmarks: JSON.stringify(bookmarks) });
    return bookmarks;
  },
  'DELETE /channels/:channel/bookmarks/:bookmark': (call) => {
    const bookmark = findBookmark(call, 'delete');
    const now = call.store.now();
    // `update_at` moves along with `delete_at`, or the listing by time would miss the deletion.
    Object.assign(bookmark, { delete_at: now, update_at: now });
    announce(call, WebsocketEvents.CHANNEL_BOOKMARK_DELETED, { bookmark: JSON.stringify(bookmark) });
    return bookmark;
  },
});

/**
 * Checks everything it needs before `newBookmark`, which stores the bookmark at once: a refusal
 * after that would leave a half-made one behind.
 */
function addBookmark(call: Call<'channel'>) {
  const { store, user, body } = call;
  const channel = readableChannel(call);
  demandRight(call, channel, 'add');
  const file = store.files.get(body.text('file_id'));
  const link = body.text('link_url');
  if (!body.text('display_name') || (!file && !link)) throw invalid('bookmark');
  const bookmark = newBookmark(store, channel.id, { owner_id: user.id, display_name: body.text('display_name') });
  // A known file goes before a link: if both are sent, `link_url` stays empty. The type is set
  // just for files, as `newBookmark` starts with a link.
  Object.assign(bookmark, file ? { type: 'file', file_id: file.info.id, file: file.info } : { link_url: link });
  body.patch(bookmark, ['image_url', 'emoji']);
  announce(call, WebsocketEvents.CHANNEL_BOOKMARK_CREATED, { bookmark: JSON.stringify(bookmark) });
  return bookmark;
}

/**
 * Does nothing to a link, or if no file is named, so a bookmark keeps its type for life.
 */
function replaceFile({ store, body }: Call, bookmark: ApiChannelBookmark) {
  const fileId = body.text('file_id');
  if (bookmark.type !== 'file' || !fileId) return;
  const file = store.files.get(fileId);
  if (!file) throw invalid('file_id');
  Object.assign(bookmark, { file_id: fileId, file: file.info });
}

/**
 * Returns the very object that it stored, so a caller can still fill in the rest, as `addBookmark`
 * does.
 */
export function newBookmark(
  store: Store,
  channel_id: string,
  { owner_id, display_name }: { owner_id: string; display_name: string },
) {
  const now = store.now();
  // The living are counted before the new bookmark is in the store, so the first one in a channel
  // gets the `sort_order` 0.
  const bookmark: ApiChannelBookmark = {
    id: store.newId(),
    create_at: now,
    update_at: now,
    delete_at: 0,
    channel_id,
    owner_id,
    display_name,
    sort_order: living(store, channel_id).length,
    link_url: '',
    image_url: '',
    emoji: '',
    type: 'link',
  };
  store.bookmarks.set(bookmark.id, bookmark);
  return bookmark;
}

/**
 * Builds a new array of the stored objects: callers may splice it freely, but a change to an entry
 * changes the store.
 */
const living = (store: Store, channelId: string) =>
  [...store.bookmarks.values()]
    .filter(({ channel_id, delete_at }) => channel_id === channelId && !delete_at)
    .sort((a, b) => a.sort_order - b.sort_order);

/**
 * A bookmark that is deleted or belongs to another channel counts as not found, so deleting twice
 * fails the second time. This is settled before the right is asked for.
 */
function findBookmark(call: Call<'bookmark' | 'channel'>, right: 'delete' | 'edit') {
  const channel = readableChannel(call);
  const bookmark = call.store.bookmarks.get(call.part('bookmark'));
  if (!bookmark || bookmark.delete_at || bookmark.channel_id !== channel.id) throw notFound('bookmark');
  demandRight(call, channel, right);
  return bookmark;
}

/**
 * Gives nothing back: callers simply go on unless `demand` throws.
 */
function demandRight({ chat, user }: Call, channel: ApiChannel, right: keyof typeof RIGHTS) {
  const [ofPublic, ofPrivate] = RIGHTS[right];
  demand(chat, user.id, { permission: byType(channel, ofPublic, ofPrivate), channel });
}

const announce = (call: Call<'channel'>, event: string, data: Record<string, unknown>) =>
  call.chat.hub.send(event, data, {
    channel_id: call.part('channel'),
    omit_connection_id: call.header('connection-id'),
  });
