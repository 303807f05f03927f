/** Defines how the values of post rows are read from the database. */
import { combineLatest, distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs';
import type { PostSettings } from '@/components/post/post_row';
import { General, Permissions, Preferences } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import { PostTypes } from '@/constants/post';
import type { ChannelModel } from '@/database/models/channel';
import type { PostModel } from '@/database/models/post';
import type { ReactionModel } from '@/database/models/reaction';
import type { ThreadModel } from '@/database/models/thread';
import type { ThreadParticipantModel } from '@/database/models/thread_participant';
import type { UserModel } from '@/database/models/user';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { type Lookup, recordById, recordsBy } from '@/database/objects/lookups';
import { observeChannel } from '@/database/queries/channel';
import { observeCanDownloadFiles, observeConfigBooleanValue } from '@/database/queries/config';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { getFilesOfPosts } from '@/database/queries/file';
import { observeIsPostAcknowledgementsEnabled, observeIsPostPriorityEnabled } from '@/database/queries/post';
import { observeDisplayPreference, querySavedPostsPreferences } from '@/database/queries/preference';
import { observeCanManageChannelMembers, observeGrantsInChannel } from '@/database/queries/role';
import { getCurrentUserId, getExpandedLinks, observeCurrentTeamId } from '@/database/queries/system';
import { observeCurrentUser, observeTeammateNameDisplay } from '@/database/queries/user';
import type { ApiFileInfo } from '@/types/file';
import { isSystemAdmin } from '@/utils/user/user';

const { FILE, POST, POSTS_IN_THREAD, PREFERENCE, REACTION, SYSTEM, THREAD, THREAD_PARTICIPANT, USER } =
  VL_TABLES.SERVER;

/**
 * `recordById` finds one record by its id, while `recordsBy` finds all records that have the key
 * in the given column. A reader must sort the latter itself.
 */
export const POSTS = recordById<PostModel>(POST);
export const USERS = recordById<UserModel>(USER);
export const CHANNEL_RECORDS = recordById<ChannelModel>(VL_TABLES.SERVER.CHANNEL);
export const THREADS = recordById<ThreadModel>(THREAD);
export const REACTIONS_TO_POST = recordsBy<ReactionModel>(REACTION, 'post_id');
export const PARTICIPANTS_OF_THREAD = recordsBy<ThreadParticipantModel>(THREAD_PARTICIPANT, 'thread_id');

/**
 * `keyColumns` names the tables on which an answer depends, each with the column that holds the
 * key. When a file is written, its `post_id` thus tells which post is concerned.
 */
export const FILES_OF_POST: Lookup<ApiFileInfo[]> = { keyColumns: { [FILE]: 'post_id' }, read: getFilesOfPosts };

/** The keys are post ids. */
export const IS_SAVED: Lookup<boolean> = {
  keyColumns: { [PREFERENCE]: 'name' },
  async read(database, ids) {
    // Only posts that are saved get an entry. A missing one means "not saved", and `readPost`
    // turns it into `false`.
    const saved = querySavedPostsPreferences(database, { value: 'true' }).extend(where('name', oneOf(ids)));
    return new Map((await saved.fetchValues('name')).map(({ name }) => [String(name), true]));
  },
};

/** The addresses to which links lead. The keys are the links. */
export const EXPANDED_LINKS: Lookup<string> = {
  keyColumns: { [SYSTEM]: null },
  // All links are kept together in one system value, so no column holds a key. The whole map is
  // returned, whichever links were asked for.
  read: async (database) => new Map(Object.entries(await getExpandedLinks(database))),
};

/** `count` is the number of replies in the database, without notes that only this user sees. `hasStretch` and `hasOwnInStretch` are 0 or 1. */
type Replies = { id: string; count: number; hasStretch: number; hasOwnInStretch: number };

/** The keys are the ids of the threads' first posts. A thread without replies has no entry. */
export const REPLIES: Lookup<Replies> = {
  keyColumns: { [POST]: 'root_id', [POSTS_IN_THREAD]: 'root_id' },
  // `json_each` makes a row for each id, and the left join keeps it when the thread has no
  // stretch. Of several stretches the one with the highest `latest` is joined: of 0 to 100 and -50
  // to -10, it is the first. An own post at 50 then gives `hasOwnInStretch` 1, and one at 500
  // gives 0 but is still counted. Both ends of a stretch belong to it. The user's id is the first
  // parameter because its "?" comes first in the text.
  async read(database, ids) {
    // The "+" stops SQLite from using the index on `user_id`, which would go through all posts of the user.
    const found = await database.select<Replies>(
      `select root.value as id, stretch.id is not null as hasStretch,
         (select count(*) from Post
          where root_id = root.value and delete_at = 0 and type not like '${PostTypes.EPHEMERAL}%') as count,
         exists (select 1 from Post where root_id = root.value and +user_id = ?
                 and create_at between stretch.earliest and stretch.latest) as hasOwnInStretch
       from json_each(?) root
       left join PostsInThread stretch
         on stretch.id = (select id from PostsInThread where root_id = root.value order by latest desc limit 1)
       where hasStretch or count`,
      [await getCurrentUserId(database), JSON.stringify(ids)],
    );
    // A thread with neither a stretch nor a counted reply was dropped by the query, so its key is
    // absent and readers must supply the defaults.
    return new Map(found.map((replies) => [replies.id, replies]));
  },
};

/** Values that are the same for all rows, whatever the key. */
export const SESSION = {
  // `combineLatest` emits nothing until all four parts have a value. Until then `readPost` has no
  // session and returns no row. Each later change gives a new object, which concerns all rows, so
  // the parts should emit only when something that posts show has changed.
  observe: (database: Database) =>
    combineLatest({
      currentUser: observeReader(database),
      currentTeamId: observeCurrentTeamId(database).pipe(distinctUntilChanged()),
      showLinkPreviews: observeShowLinkPreviews(database),
      settings: observeSettings(database),
    }),
};

/** Observes the current user, but only the columns that posts depend on: the status changes all day. */
const observeReader = (database: Database) =>
  observeCurrentUser(database).pipe(
    distinctUntilChanged(Object.is, (user) =>
      JSON.stringify(
        user && [user.id, user.username, user.firstName, user.roles, user.locale, user.timezone, user.notifyProps],
      ),
    ),
  );

/**
 * Previews need both the server's setting and the user's wish. A user who has never chosen counts
 * as wishing for them.
 */
const observeShowLinkPreviews = (database: Database) =>
  combineLatest([
    observeConfigBooleanValue(database, 'EnableLinkPreviews'),
    observeDisplayPreference(database, Preferences.LINK_PREVIEW_DISPLAY, { defaultValue: true }),
  ]).pipe(map((wishes) => wishes.every(Boolean)));

/**
 * All settings form one object that first exists when each of them has a value. The two lists of
 * keys come from `observeReader` and not from the whole user, so that a change of status doesn't
 * make new settings and renew every row.
 */
const observeSettings = (database: Database): Observable<PostSettings> =>
  combineLatest({
    appsEnabled: observeConfigBooleanValue(database, 'FeatureFlagAppsEnabled'),
    isCRTEnabled: observeIsCRTEnabled(database),
    isPostAcknowledgementEnabled: observeIsPostAcknowledgementsEnabled(database),
    isPostPriorityEnabled: observeIsPostPriorityEnabled(database),
    isCustomStatusEnabled: observeConfigBooleanValue(database, 'EnableCustomUserStatuses'),
    enablePostIconOverride: observeConfigBooleanValue(database, 'EnablePostIconOverride'),
    enablePostUsernameOverride: observeConfigBooleanValue(database, 'EnablePostUsernameOverride'),
    hideGuestTags: observeConfigBooleanValue(database, 'HideGuestTags'),
    canDownloadFiles: observeCanDownloadFiles(database),
    publicLinkEnabled: observeConfigBooleanValue(database, 'EnablePublicLink'),
    isMilitaryTime: observeDisplayPreference(database, Preferences.USE_MILITARY_TIME, { defaultValue: false }),
    teammateNameDisplay: observeTeammateNameDisplay(database),
    mentionKeys: observeReader(database).pipe(map((user) => user?.mentionKeys ?? [])),
    highlightKeys: observeReader(database).pipe(map((user) => user?.highlightKeys ?? [])),
  });

/** What kind of channel it is, and what the user may do with its posts. The keys are channel ids. */
export const CHANNELS = {
  // `switchMap` ends the observation of the old rights when the channel or the user changes, so
  // outdated ones can't arrive later. Each emission is a new object, hence the comparison as JSON:
  // without it, a write that leaves all rights as they were would still renew the channel's rows.
  observe: (database: Database, channelId: string) =>
    combineLatest([observeChannelKind(database, channelId), observeReader(database)]).pipe(
      switchMap(([channel, user]) => observeRights(database, channelId, { channel, user })),
      distinctUntilChanged(Object.is, (rights) => JSON.stringify(rights)),
    ),
};

/**
 * Lets a channel through only if its type, team, name or time of deletion has changed. A new
 * display name stops here. A channel without a record passes as `undefined`, and is let through
 * again once the record exists.
 */
const observeChannelKind = (database: Database, channelId: string) =>
  observeChannel(database, channelId).pipe(
    distinctUntilChanged(
      Object.is,
      (channel) => channel && [channel.type, channel.teamId, channel.name, channel.deleteAt].join(),
    ),
  );

/**
 * Combines what the channel is with what its roles grant. If there are no grants to ask, because
 * the channel is unknown for instance, reactions are allowed and deleting is not. Without a user,
 * members can't be managed.
 */
function observeRights(
  database: Database,
  channelId: string,
  { channel, user }: { channel?: ChannelModel; user?: UserModel } = {},
) {
  // A time of 0, or no channel at all, means that it isn't archived.
  const isArchived = Boolean(channel?.deleteAt);
  // This is only half of the condition, since the setting must be on as well. In the default
  // channel with the setting on, an ordinary user finds reactions closed and a system
  // administrator doesn't. Archiving closes the channel for both.
  const mayBeReadOnly = channel?.name === General.DEFAULT_CHANNEL && !isSystemAdmin(user?.roles ?? '');
  // Type and team are fixed values for this run: when one of them changes, `CHANNELS` calls the
  // function again. The others are observed, so a changed role or setting gives new rights without
  // a new call.
  return combineLatest({
    type: of(channel?.type),
    teamId: of(channel?.teamId),
    isGranted: observeGrantsInChannel(database, channel, user),
    canManageMembers: user ? observeCanManageChannelMembers(database, channelId, user) : of(false),
    isClosed: observeConfigBooleanValue(database, 'ExperimentalTownSquareIsReadOnly').pipe(
      map((isReadOnly) => isArchived || (isReadOnly && mayBeReadOnly)),
    ),
  }).pipe(
    map(({ isGranted, ...rights }) => ({
      ...rights,
      canAddReaction: isGranted?.(Permissions.ADD_REACTION) ?? true,
      canRemoveReaction: isGranted?.(Permissions.REMOVE_REACTION) ?? true,
      canDeleteOwn: isGranted?.(Permissions.DELETE_POST) ?? false,
      canDeleteOthers: isGranted?.(Permissions.DELETE_OTHERS_POSTS) ?? false,
    })),
  );
}
