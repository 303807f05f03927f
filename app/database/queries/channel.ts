/**
 * Reads channels, the current user's view of them (`MyChannelModel`) and their members. `channel_search.ts` searches
 * for channels.
 */
import { distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs';
import { General, Permissions } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { ChannelModel } from '@/database/models/channel';
import type { ChannelInfoModel } from '@/database/models/channel_info';
import type { ChannelMembershipModel } from '@/database/models/channel_membership';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { MyChannelSettingsModel } from '@/database/models/my_channel_settings';
import type { UserModel } from '@/database/models/user';
import type { ColumnOf } from '@/database/objects/collection';
import { gt, like, notEq, notOn, on, oneOf, or, sortBy, take, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Query } from '@/database/objects/query';
import type { ApiChannelNotifyProps, ApiChannelType } from '@/types/channel';
import { hasPermission } from '@/utils/user/role';
import { queryRoles } from './role_rows';
import { findRow, shared } from './shared';
import { getCurrentChannelId, observeCurrentChannelId } from './system';

const { CHANNEL, CHANNEL_INFO, CHANNEL_MEMBERSHIP, MY_CHANNEL, MY_CHANNEL_SETTINGS, TEAM, USER } = VL_TABLES.SERVER;

/** Notification settings by channel id. */
export type NotifyPropsByChannel = Record<string, ApiChannelNotifyProps | undefined>;

const channelRows = (database: Database) => database.get<ChannelModel>(CHANNEL);
const infoRows = (database: Database) => database.get<ChannelInfoModel>(CHANNEL_INFO);
const memberRows = (database: Database) => database.get<ChannelMembershipModel>(CHANNEL_MEMBERSHIP);
const myChannelRows = (database: Database) => database.get<MyChannelModel>(MY_CHANNEL);
const settingsRows = (database: Database) => database.get<MyChannelSettingsModel>(MY_CHANNEL_SETTINGS);

// One channel.

export const getChannelById = (database: Database, channelId: string): Promise<ChannelModel | undefined> =>
  findRow(channelRows(database), channelId);

export const observeChannel = (database: Database, channelId: string): Observable<ChannelModel | undefined> =>
  channelRows(database).observe(channelId);

/** @public */
export const getCurrentChannel = async (database: Database): Promise<ChannelModel | undefined> =>
  channelRows(database).findOptional(await getCurrentChannelId(database));

export const observeCurrentChannel = (database: Database): Observable<ChannelModel | undefined> =>
  observeCurrentChannelId(database).pipe(switchMap((channelId) => observeChannel(database, channelId)));

/** Without a `teamId`, finds the first channel of that name in any team. */
export async function getChannelByName(
  database: Database,
  teamId: string,
  channelName: string,
): Promise<ChannelModel | undefined> {
  const named = channelRows(database).query(where('name', channelName), take(1));
  const [channel] = await (teamId ? named.extend(on(TEAM, where('id', teamId))) : named).fetch();
  return channel;
}

export const getChannelInfo = (database: Database, channelId: string): Promise<ChannelInfoModel | undefined> =>
  findRow(infoRows(database), channelId);

/** @public */
export const getCurrentChannelInfo = async (database: Database): Promise<ChannelInfoModel | undefined> =>
  infoRows(database).findOptional(await getCurrentChannelId(database));

export const observeChannelInfo = (database: Database, channelId: string): Observable<ChannelInfoModel | undefined> =>
  infoRows(database).observe(channelId);

export const getMyChannel = (database: Database, channelId: string): Promise<MyChannelModel | undefined> =>
  findRow(myChannelRows(database), channelId);

export const observeMyChannel = (database: Database, channelId: string): Observable<MyChannelModel | undefined> =>
  myChannelRows(database).observe(channelId);

export const observeMyChannelRoles = (database: Database, channelId: string): Observable<string | undefined> =>
  observeMyChannel(database, channelId).pipe(
    map((myChannel) => myChannel?.roles),
    distinctUntilChanged(),
  );

export const observeChannelSettings = (
  database: Database,
  channelId: string,
): Observable<MyChannelSettingsModel | undefined> => settingsRows(database).observe(channelId);

export const observeIsMutedSetting = (database: Database, channelId: string): Observable<boolean> =>
  observeChannelSettings(database, channelId).pipe(
    map((settings) => settings?.notifyProps?.mark_unread === General.MENTION),
    distinctUntilChanged(),
  );

// Channels.

export const queryAllChannels = (database: Database) => channelRows(database).query();

export const queryAllChannelsForTeam = (database: Database, teamId: string) =>
  channelRows(database).query(where('team_id', teamId));

/** @public */
export const queryTeamDefaultChannel = (database: Database, teamId: string) =>
  queryAllChannelsForTeam(database, teamId).extend(where('name', General.DEFAULT_CHANNEL));

/** @public */
export const queryAllChannelsInfo = (database: Database) => infoRows(database).query();

/** @public */
export const queryAllChannelsInfoForTeam = (database: Database, teamId: string) =>
  infoRows(database).query(on(CHANNEL, where('team_id', teamId)));

export const queryChannelsById = (database: Database, channelIds: readonly string[]) =>
  channelRows(database).query(where('id', oneOf(channelIds)));

export const queryChannelsByTypes = (database: Database, types: readonly ApiChannelType[]) =>
  channelRows(database).query(where('type', oneOf(types)));

export const queryUserChannelsByTypes = (database: Database, userId: string, types: readonly ApiChannelType[]) =>
  queryChannelsByTypes(database, types).extend(on(CHANNEL_MEMBERSHIP, where('user_id', userId)));

/**
 * The channels of the given `MyChannel` rows, the latest post first. An empty channel counts from its creation.
 * @public
 */
export const observeChannelsByLastPostAt = (
  database: Database,
  myChannels: readonly { id: string }[],
): Observable<ChannelModel[]> =>
  myChannels.length
    ? queryMyChannelsBy(database, myChannels, 'coalesce(nullif(m.last_post_at, 0), c.create_at)').observe()
    : of([]);

/**
 * The channels of the given `MyChannel` rows, sorted by an SQL value of the channel `c` or its `MyChannel` row `m`, the
 * highest first.
 */
export const queryMyChannelsBy = (
  database: Database,
  myChannels: readonly { id: string }[],
  value: string,
): Query<ChannelModel> =>
  channelRows(database).querySql(
    `select c.* from Channel c join MyChannel m on m.id = c.id
     where c.id in (select value from json_each(?)) order by ${value} desc`,
    [JSON.stringify(myChannels.map(({ id }) => id))],
    [CHANNEL, MY_CHANNEL],
  );

/** Direct and group messages with something unread. */
export const queryAllUnreadDMsAndGMsIds = (database: Database) =>
  queryChannelsByTypes(database, ['G', 'D']).extend(
    on(MY_CHANNEL, or(where('mentions_count', gt(0)), where('is_unread', true))),
  );

/**
 * The channel to open in a team: its default channel if the user is in it. Otherwise resolves to undefined if the user
 * may join public channels, else to the first public channel that they are in, or else the first private one.
 */
export async function getDefaultChannelForTeam(
  database: Database,
  teamId: string,
  ignoreId?: string,
): Promise<ChannelModel | undefined> {
  const roles = await queryRoles(database).fetch();
  const query = queryAllChannelsForTeam(database, teamId).extend(
    on(MY_CHANNEL),
    where('delete_at', 0),
    sortBy('type'), // "O" for public channels comes before "P"
    sortBy('display_name'),
  );
  const channels = await (ignoreId ? query.extend(where('id', notEq(ignoreId))) : query).fetch();
  const townSquare = channels.find(({ name }) => name === General.DEFAULT_CHANNEL);
  return townSquare ?? (hasPermission(roles, Permissions.JOIN_PUBLIC_CHANNELS) ? undefined : channels[0]);
}

// The current user's view of channels.

export const queryAllMyChannel = (database: Database) => myChannelRows(database).query();

/** The channels whose newest posts are stored, as far as the server has told of them. */
export const getFetchedChannelIds = async (database: Database): Promise<ReadonlySet<string>> => {
  const sql = 'select id from MyChannel where last_fetched_at > 0 and last_fetched_at >= last_post_at';
  return new Set((await database.select<{ id: string }>(sql)).map(({ id }) => id));
};

/** The team's channels, and all direct and group messages. */
export const queryAllMyChannelsForTeam = (database: Database, teamId: string) =>
  myChannelRows(database).query(on(CHANNEL, where('team_id', oneOf([teamId, '']))));

/**
 * The team's channels, without direct and group messages.
 * @public
 */
export const queryMyChannelsByTeam = (
  database: Database,
  teamId: string,
  { includeArchived = false }: { includeArchived?: boolean } = {},
) =>
  myChannelRows(database).query(
    on(CHANNEL, where('team_id', teamId), ...(includeArchived ? [] : [where('delete_at', 0)])),
  );

/**
 * The unread channels of the team, and unread direct and group messages, the latest post first.
 * @public
 */
export const queryMyChannelUnreads = (database: Database, teamId: string) =>
  queryAllMyChannelsForTeam(database, teamId).extend(
    on(CHANNEL, where('delete_at', 0)),
    or(where('is_unread', true), where('mentions_count', gt(0))),
    sortBy('last_post_at', 'desc'),
  );

/**
 * Counts the mentions in the team's channels or, without `teamId`, in all, those in direct and group messages too. Muted
 * channels don't count. `columns` are those whose changes make it count again.
 */
export const observeMyChannelMentionCount = (
  database: Database,
  teamId?: string,
  columns: ColumnOf<MyChannelModel>[] = ['mentions_count', 'is_unread'],
): Observable<number> =>
  myChannelRows(database)
    .query(
      where('mentions_count', gt(0)),
      on(CHANNEL, where('delete_at', 0), ...(teamId ? [where('team_id', teamId)] : [])),
      on(MY_CHANNEL_SETTINGS),
      notOn(MY_CHANNEL_SETTINGS, where('notify_props', like('%"mark_unread":"mention"%'))),
    )
    .observeWithColumns(columns)
    .pipe(
      map((myChannels) => myChannels.reduce((sum, { mentionsCount }) => sum + mentionsCount, 0)),
      distinctUntilChanged(),
    );

/** The last viewed channels, newest first. A `limit` of 0 means no limit. */
export const queryMyRecentChannels = (database: Database, limit: number) =>
  myChannelRows(database).query(
    on(CHANNEL, where('delete_at', 0)),
    sortBy('last_viewed_at', 'desc'),
    ...(limit > 0 ? [take(limit)] : []),
  );

export const queryAllMyChannelSettings = (database: Database) => settingsRows(database).query();

export const queryMyChannelSettingsByIds = (database: Database, channelIds: readonly string[]) =>
  settingsRows(database).query(where('id', oneOf(channelIds)));

/**
 * Has an entry for each channel, which takes long with thousands of them.
 * @public
 */
export const observeAllMyChannelNotifyProps = (database: Database): Observable<NotifyPropsByChannel> =>
  observeNotifyProps(queryAllMyChannelSettings(database));

/**
 * Only has entries for muted channels. The database finds these few, so that thousands of settings needn't be parsed.
 */
export const observeMutedNotifyProps = (database: Database): Observable<NotifyPropsByChannel> =>
  shared(database, 'muted channels', () =>
    database
      .observeSelect<{ id: string }>(
        `select id from MyChannelSettings where notify_props like '%"mark_unread":"mention"%'`,
        [],
        { [MY_CHANNEL_SETTINGS]: ['notify_props'] },
      )
      .pipe(map((rows) => Object.fromEntries(rows.map(({ id }) => [id, { mark_unread: General.MENTION }])))),
  );

export const observeNotifyPropsByChannels = (
  database: Database,
  channels: readonly { id: string }[],
): Observable<NotifyPropsByChannel> =>
  observeNotifyProps(
    queryMyChannelSettingsByIds(
      database,
      channels.map(({ id }) => id),
    ),
  );

/** Reads `notifyProps` from the records, which parse their settings only once. */
const observeNotifyProps = (query: Query<MyChannelSettingsModel>): Observable<NotifyPropsByChannel> =>
  query
    .observeWithColumns(['notify_props'])
    .pipe(map((settings) => Object.fromEntries(settings.map(({ id, notifyProps }) => [id, notifyProps]))));

// Members.

export const queryChannelMembers = (database: Database, channelId: string) =>
  memberRows(database).query(where('channel_id', channelId));

export const observeChannelMembers = (database: Database, channelId: string): Observable<ChannelMembershipModel[]> =>
  queryChannelMembers(database, channelId).observe();

export const queryUsersOnChannel = (database: Database, channelId: string) =>
  database.get<UserModel>(USER).query(on(CHANNEL_MEMBERSHIP, where('channel_id', channelId)));

/** How many members of each channel are stored. */
export async function getMembersCountByChannelsId(
  database: Database,
  channelIds: readonly string[],
): Promise<Record<string, number>> {
  const rows = await database.select<{ channel_id: string; members: number }>(
    `select channel_id, count(*) as members from ChannelMembership
     where channel_id in (select value from json_each(?)) group by channel_id`,
    [JSON.stringify(channelIds)],
  );
  return Object.fromEntries([
    ...channelIds.map((id) => [id, 0]),
    ...rows.map(({ channel_id, members }) => [channel_id, members]),
  ]);
}
