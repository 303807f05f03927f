/** The bookmarks of channels, and who may change them. */
import { combineLatest, distinctUntilChanged, type Observable, of, switchMap } from 'rxjs';
import { General, Permissions } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { ChannelBookmarkModel } from '@/database/models/channel_bookmark';
import { sortBy, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { isDMorGM } from '@/utils/channel/channel';
import { isMinimumServerVersion } from '@/utils/server/version';
import { observeChannel } from './channel';
import { observeConfigValue } from './config';
import { observePermissionForChannel } from './role';
import { findRow } from './shared';
import { observeCurrentUser } from './user';

const { CHANNEL_BOOKMARK } = VL_TABLES.SERVER;

const bookmarkRows = (database: Database) => database.get<ChannelBookmarkModel>(CHANNEL_BOOKMARK);

export const queryBookmarks = (database: Database, channelId: string) =>
  bookmarkRows(database).query(where('channel_id', channelId), where('delete_at', 0), sortBy('sort_order'));

export const observeBookmarks = (database: Database, channelId: string): Observable<ChannelBookmarkModel[]> =>
  queryBookmarks(database, channelId).observeWithColumns(['update_at', 'sort_order']);

/** Resolves to undefined when the bookmark isn't stored or can't be read. */
export const getChannelBookmarkById = (
  database: Database,
  bookmarkId: string,
): Promise<ChannelBookmarkModel | undefined> => findRow(bookmarkRows(database), bookmarkId);

export const observeCanAddBookmarks = (database: Database, channelId: string): Observable<boolean> =>
  observeBookmarkPermission(database, channelId, {
    openPermission: Permissions.ADD_BOOKMARK_PUBLIC_CHANNEL,
    privatePermission: Permissions.ADD_BOOKMARK_PRIVATE_CHANNEL,
  });

export const observeCanEditBookmarks = (database: Database, channelId: string): Observable<boolean> =>
  observeBookmarkPermission(database, channelId, {
    openPermission: Permissions.EDIT_BOOKMARK_PUBLIC_CHANNEL,
    privatePermission: Permissions.EDIT_BOOKMARK_PRIVATE_CHANNEL,
  });

export const observeCanDeleteBookmarks = (database: Database, channelId: string): Observable<boolean> =>
  observeBookmarkPermission(database, channelId, {
    openPermission: Permissions.DELETE_BOOKMARK_PUBLIC_CHANNEL,
    privatePermission: Permissions.DELETE_BOOKMARK_PRIVATE_CHANNEL,
  });

/** Emits false for guests, and true for everyone else in direct and group messages. */
const observeBookmarkPermission = (
  database: Database,
  channelId: string,
  { openPermission, privatePermission }: { openPermission: string; privatePermission: string },
): Observable<boolean> =>
  combineLatest([
    observeChannel(database, channelId),
    observeCurrentUser(database),
    observeConfigValue(database, 'Version'),
  ]).pipe(
    switchMap(([channel, user, version]) => {
      if (!channel || !user || channel.deleteAt || user.isGuest || !isMinimumServerVersion(version, 9, 4)) {
        return of(false);
      }
      if (isDMorGM(channel)) return of(true);
      const permission = channel.type === General.OPEN_CHANNEL ? openPermission : privatePermission;
      return observePermissionForChannel(database, channel, { user, permission, defaultValue: true });
    }),
    distinctUntilChanged(),
  );
