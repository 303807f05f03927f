/** Channels, the user's own view of them, and their members. Their search stands in `channel_search.ts`. */
import { distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs';
import { General, Permissions } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { ChannelModel } from '@/database/models/channel';
import type { ChannelInfoModel } from '@/database/models/channel_info';
import type { ChannelMembershipModel } from '@/database/models/channel_membership';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { MyChannelSettingsModel } from '@/database/models/my_channel_settings';
import type { RoleModel } from '@/database/models/role';
import type { UserModel } from '@/database/models/user';
import type { ColumnOf } from '@/database/objects/collection';
import { gt, notEq, notLike, on, oneOf, or, sortBy, take, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Query } from '@/database/objects/query';
import type { ApiChannelNotifyProps, ApiChannelType } from '@/types/channel';
import { hasPermission } from '@/utils/user/role';
import { shared } from './shared';
import { getCurrentChannelId, observeCurrentChannelId } from './system';

const { CHANNEL, CHANNEL_INFO, CHANNEL_MEMBERSHIP, MY_CHANNEL, MY_CHANNEL_SETTINGS, ROLE, TEAM, USER } =
  VL_TABLES.SERVER;

/** By the channel's id. */
export type NotifyPropsByChannel = Record<string, ApiChannelNotifyProps | undefined>;

const channelRows = (database: Database) => database.get<ChannelModel>(CHANNEL);
const infoRows = (database: Database) => database.get<ChannelInfoModel>(CHANNEL_INFO);
const memberRows = (database: Database) => database.get<ChannelMembershipModel>(CHANNEL_MEMBERSHIP);
const myChannelRows = (database: Database) => database.get<MyChannelModel>(MY_CHANNEL);
const settingsRows = (database: Database) => database.get<MyChannelSettingsModel>(MY_CHANNEL_SETTINGS);

const toNothing = () => undefined;

// One channel.

export const getChannelById = (database: Database, channelId: string): Promise<ChannelModel | undefined> =>
  channelRows(database).findOptional(channelId).catch(toNothing);

export const observeChannel = (database: Database, channelId: string): Observable<ChannelModel | undefined> =>
  channelRows(database).observe(channelId);

/** Without a team, the first channel of that name anywhere. */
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
  infoRows(database).findOptional(channelId).catch(toNothing);

export const observeChannelInfo = (database: Database, channelId: string): Observable<ChannelInfoModel | undefined> =>
  infoRows(database).observe(channelId);

export const getMyChannel = (database: Database, channelId: string): Promise<MyChannelModel | undefined> =>
  myChannelRows(database).findOptional(channelId).catch(toNothing);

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

// The current channel.

export const getCurrentChannel = async (database: Database): Promise<ChannelModel | undefined> =>
  channelRows(database).findOptional(await getCurrentChannelId(database));

export const getCurrentChannelInfo = async (database: Database): Promise<ChannelInfoModel | undefined> =>
  infoRows(database).findOptional(await getCurrentChannelId(database));

export const observeCurrentChannel = (database: Database): Observable<ChannelModel | undefined> =>
  observeCurrentChannelId(database).pipe(switchMap((channelId) => observeChannel(database, channelId)));

// Channels.

export const queryAllChannels = (database: Database) => channelRows(database).query();

export const queryAllChannelsForTeam = (database: Database, teamId: string) =>
  channelRows(database).query(where('team_id', teamId));

export const queryChannelsById = (database: Database, channelIds: readonly string[]) =>
  channelRows(database).query(where('id', oneOf(channelIds)));

export const queryChannelsByTypes = (database: Database, types: readonly ApiChannelType[]) =>
  channelRows(database).query(where('type', oneOf(types)));

export const queryUserChannelsByTypes = (database: Database, userId: string, types: readonly ApiChannelType[]) =>
  queryChannelsByTypes(database, types).extend(on(CHANNEL_MEMBERSHIP, where('user_id', userId)));

export const queryTeamDefaultChannel = (database: Database, teamId: string) =>
  queryAllChannelsForTeam(database, teamId).extend(where('name', General.DEFAULT_CHANNEL));

/** Direct and group messages with something unread. */
export const queryAllUnreadDMsAndGMsIds = (database: Database) =>
  queryChannelsByTypes(database, ['G', 'D']).extend(
    on(MY_CHANNEL, or(where('mentions_count', gt(0)), where('is_unread', true))),
  );

/**
 * The channel to open in a team: its default channel while the user is in it. Whoever isn't, but may join it, gets
 * nothing; others get the first of their open channels.
 */
export async function getDefaultChannelForTeam(
  database: Database,
  teamId: string,
  ignoreId?: string,
): Promise<ChannelModel | undefined> {
  const roles = await database.get<RoleModel>(ROLE).query().fetch();
  const query = queryAllChannelsForTeam(database, teamId).extend(
    on(MY_CHANNEL),
    where('delete_at', 0),
    where('type', General.OPEN_CHANNEL),
    sortBy('display_name'),
  );
  const channels = await (ignoreId ? query.extend(where('id', notEq(ignoreId))) : query).fetch();
  const townSquare = channels.find(({ name }) => name === General.DEFAULT_CHANNEL);
  return townSquare ?? (hasPermission(roles, Permissions.JOIN_PUBLIC_CHANNELS) ? undefined : channels[0]);
}

/** The user's own among these channels, the one with the latest post first; an empty one counts from its creation. */
export const observeChannelsByLastPostAt = (
  database: Database,
  myChannels: readonly { id: string }[],
): Observable<ChannelModel[]> =>
  myChannels.length
    ? queryMyChannelsBy(database, myChannels, 'coalesce(nullif(m.last_post_at, 0), c.create_at)').observe()
    : of([]);

/** The user's own among these channels, by a value of `c`, the channel, or `m`, the user's view of it; highest first. */
export const queryMyChannelsBy = (
  database: Database,
  channels: readonly { id: string }[],
  value: string,
): Query<ChannelModel> =>
  channelRows(database).querySql(
    `select c.* from Channel c join MyChannel m on m.id = c.id
     where c.id in (select value from json_each(?)) order by ${value} desc`,
    [JSON.stringify(channels.map(({ id }) => id))],
    [CHANNEL, MY_CHANNEL],
  );

// What is known beside them.

export const queryAllChannelsInfo = (database: Database) => infoRows(database).query();

export const queryAllChannelsInfoForTeam = (database: Database, teamId: string) =>
  infoRows(database).query(on(CHANNEL, where('team_id', teamId)));

// The user's own view of channels.

export const queryAllMyChannel = (database: Database) => myChannelRows(database).query();

/** With direct and group messages. */
export const queryAllMyChannelsForTeam = (database: Database, teamId: string) =>
  myChannelRows(database).query(on(CHANNEL, where('team_id', oneOf([teamId, '']))));

export const queryMyChannelsByTeam = (
  database: Database,
  teamId: string,
  { includeArchived = false }: { includeArchived?: boolean } = {},
) =>
  myChannelRows(database).query(
    on(CHANNEL, where('team_id', teamId), ...(includeArchived ? [] : [where('delete_at', 0)])),
  );

/** Those viewed last come first. 0 limits nothing. */
export const queryMyRecentChannels = (database: Database, limit: number) =>
  myChannelRows(database).query(
    on(CHANNEL, where('delete_at', 0)),
    sortBy('last_viewed_at', 'desc'),
    ...(limit > 0 ? [take(limit)] : []),
  );

/** With direct and group messages, the latest post first. */
export const queryMyChannelUnreads = (database: Database, teamId: string) =>
  myChannelRows(database).query(
    on(CHANNEL, where('team_id', oneOf([teamId, ''])), where('delete_at', 0)),
    or(where('is_unread', true), where('mentions_count', gt(0))),
    sortBy('last_post_at', 'desc'),
  );

/** The mentions in channels that aren't muted; without a team, those in direct and group messages too. */
export const observeMyChannelMentionCount = (
  database: Database,
  { teamId, columns = ['mentions_count', 'is_unread'] }: { teamId?: string; columns?: ColumnOf<MyChannelModel>[] } = {},
): Observable<number> =>
  myChannelRows(database)
    .query(
      where('mentions_count', gt(0)),
      on(CHANNEL, where('delete_at', 0), ...(teamId ? [where('team_id', teamId)] : [])),
      on(MY_CHANNEL_SETTINGS, where('notify_props', notLike(`%"mark_unread":"${General.MENTION}"%`))),
    )
    .observeWithColumns(columns)
    .pipe(
      map((myChannels) => myChannels.reduce((sum, { mentionsCount }) => sum + mentionsCount, 0)),
      distinctUntilChanged(),
    );

export const queryAllMyChannelSettings = (database: Database) => settingsRows(database).query();

export const queryMyChannelSettingsByIds = (database: Database, channelIds: readonly string[]) =>
  settingsRows(database).query(where('id', oneOf(channelIds)));

export const observeAllMyChannelNotifyProps = (database: Database): Observable<NotifyPropsByChannel> =>
  shared(database, 'notify props', () => observeNotifyProps(queryAllMyChannelSettings(database)));

/** Of muted channels alone, which are few: thousands of settings needn't be read to find them. */
export const observeMutedNotifyProps = (database: Database): Observable<NotifyPropsByChannel> =>
  shared(database, 'muted channels', () =>
    database
      .observeSelect<{ id: string }>(
        `select id from MyChannelSettings where notify_props like '%"mark_unread":"mention"%'`,
        [],
        [MY_CHANNEL_SETTINGS],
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

/** The query's list holds its records, and each record keeps its parsed settings. */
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
