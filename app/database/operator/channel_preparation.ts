/** What to write when channels come to the device, and what to delete when they leave it. */
import { LEFT_CHANNEL_ID_START, VL_TABLES } from '@/constants/database';
import type { ChannelModel } from '@/database/models/channel';
import type { ChannelBookmarkModel } from '@/database/models/channel_bookmark';
import type { ChannelMembershipModel } from '@/database/models/channel_membership';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { PostModel } from '@/database/models/post';
import type { SystemModel } from '@/database/models/system';
import { gt, oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { queryChannelMembers } from '@/database/queries/channel';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import { type RawChannelInfo, toChannelInfo } from './channel';
import { prepareDeletePosts } from './post_deletion';
import { removeDuplicatesModels } from './records';
import type { ServerDataOperator } from './server_operator';

const {
  CATEGORY_CHANNEL,
  CHANNEL_BOOKMARK,
  CHANNEL_INFO,
  CHANNEL_MEMBERSHIP,
  FILE,
  MY_CHANNEL,
  MY_CHANNEL_SETTINGS,
  POST,
  POSTS_IN_CHANNEL,
  SYSTEM,
} = VL_TABLES.SERVER;

/** Records that are still being prepared. Wait for all of them, and write them in one batch. */
export type PendingRecords = Promise<Model[]>[];

interface PrepareChannelsOptions {
  channelInfos: RawChannelInfo[];
  channelMembers: ApiChannelMembership[];
  myChannels: ApiChannelMembership[];
  isCRTEnabled?: boolean;
}

/**
 * Prepares rows of `Channel`, `ChannelInfo`, `ChannelMembership`, `MyChannel` and `MyChannelSettings`, in this order.
 */
export const prepareChannels = (
  operator: ServerDataOperator,
  channels: ApiChannel[],
  { channelInfos, channelMembers, myChannels, isCRTEnabled }: PrepareChannelsOptions,
): PendingRecords => [
  operator.handleChannel({ channels, prepareRecordsOnly: true }),
  operator.handleChannelInfo({ channelInfos, prepareRecordsOnly: true }),
  operator.handleChannelMembership({ channelMemberships: channelMembers, prepareRecordsOnly: true }),
  operator
    .handleMyChannel({ channels, myChannels, isCRTEnabled, prepareRecordsOnly: true })
    .then((rows) => withoutOldStretches(operator.database, rows)),
  operator.handleMyChannelSettings({ settings: myChannels, prepareRecordsOnly: true }),
];

/**
 * Also deletes the stored stretches of channels that the user has just joined. There are some if the user had been in
 * the channel before, and a late answer stored posts after the user had left. The posts since then are missing.
 */
async function withoutOldStretches(database: Database, rows: MyChannelModel[]): Promise<Model[]> {
  const ids = rows.flatMap(({ id, isNew }) => (isNew ? id : []));
  const stretches = await database
    .get(POSTS_IN_CHANNEL)
    .query(where('channel_id', oneOf(ids)))
    .fetch();
  return [...rows, ...stretches.map((stretch) => stretch.prepareDestroyPermanently())];
}

export const prepareMyChannelsForTeam = async (
  operator: ServerDataOperator,
  channels: ApiChannel[],
  { channelMembers, isCRTEnabled }: { channelMembers: ApiChannelMembership[]; isCRTEnabled?: boolean },
): Promise<PendingRecords> =>
  prepareChannels(operator, channels, {
    channelInfos: channels.map(toChannelInfo),
    channelMembers,
    myChannels: channelMembers,
    isCRTEnabled,
  });

/** `channelMembers` may include memberships in other channels, for which no `MyChannel` row is prepared. */
export async function prepareAllMyChannels(
  operator: ServerDataOperator,
  channels: ApiChannel[],
  { channelMembers, isCRTEnabled }: { channelMembers: ApiChannelMembership[]; isCRTEnabled?: boolean },
): Promise<PendingRecords> {
  const given = new Set(channels.map(({ id }) => id));
  const myChannels = channelMembers.filter(({ channel_id }) => given.has(channel_id));
  return prepareChannels(operator, channels, {
    channelInfos: channels.map(toChannelInfo),
    channelMembers,
    myChannels,
    isCRTEnabled,
  });
}

/** Prepares channels that a post or notification was the first to name. Their counts are 0 until they are opened. */
export function prepareMissingChannelsForAllTeams(
  operator: ServerDataOperator,
  channels: ApiChannel[],
  { channelMembers, isCRTEnabled }: { channelMembers: ApiChannelMembership[]; isCRTEnabled?: boolean },
): PendingRecords {
  const counts = { member_count: 0, guest_count: 0, pinned_post_count: 0, files_count: 0 };
  const infos = channels.map((channel) => ({ ...toChannelInfo(channel), ...counts }));
  return prepareChannels(operator, channels, {
    channelInfos: infos,
    channelMembers,
    myChannels: channelMembers,
    isCRTEnabled,
  });
}

/**
 * Prepares the deletion of a channel and all that belongs to it; the channel comes first. The user's drafts and unsent
 * messages stay, since the user may come back to the channel. The channel's name stays for the drafts.
 */
export const prepareDeleteChannel = (channel: ChannelModel): Promise<Model[]> =>
  prepareDeleteChannels(channel.database, [channel]);

/** As `prepareDeleteChannel`, for many channels: reads each table only once. */
export async function prepareDeleteChannels(database: Database, channels: ChannelModel[]): Promise<Model[]> {
  const ids = channels.map(({ id }) => id);
  const rowsOf = <M extends Model>(table: string, column: string) =>
    database
      .get<M>(table)
      .query(where(column, oneOf(ids)))
      .fetch();
  const rows: Model[][] = await Promise.all([
    rowsOf(MY_CHANNEL, 'id'),
    rowsOf(MY_CHANNEL_SETTINGS, 'id'),
    rowsOf(CHANNEL_INFO, 'id'),
    rowsOf(CATEGORY_CHANNEL, 'channel_id'),
    rowsOf(CHANNEL_MEMBERSHIP, 'channel_id'),
    rowsOf(POSTS_IN_CHANNEL, 'channel_id'),
  ]);
  const posts = await rowsOf<PostModel>(POST, 'channel_id');
  const bookmarks = await rowsOf<ChannelBookmarkModel>(CHANNEL_BOOKMARK, 'channel_id');
  return removeDuplicatesModels([
    ...[...channels, ...rows.flat()].map((record) => record.prepareDestroyPermanently()),
    ...(await prepareDeletePosts(database, posts)),
    ...(await prepareDeleteAll(database, bookmarks)),
    ...(await prepareLeftNames(database, channels)),
  ]);
}

/**
 * Keeps the names of channels that the user has opened. Others have no drafts, and a team may have thousands of
 * channels.
 */
async function prepareLeftNames(database: Database, channels: ChannelModel[]): Promise<SystemModel[]> {
  const opened = await database
    .get(MY_CHANNEL)
    .query(where('id', oneOf(channels.map(({ id }) => id))), where('last_viewed_at', gt(0)))
    .fetchIds();
  return channels
    .filter(({ id }) => opened.includes(id))
    .map(({ id, displayName }) =>
      database.get<SystemModel>(SYSTEM).prepareCreate((row) => {
        row.id = `${LEFT_CHANNEL_ID_START}${id}`;
        row.value = displayName;
      }),
    );
}

/** Prepares the deletion of a bookmark, and of its file when it has one. */
export const prepareDeleteBookmarks = (bookmark: ChannelBookmarkModel): Promise<Model[]> =>
  prepareDeleteAll(bookmark.database, [bookmark]);

async function prepareDeleteAll(database: Database, bookmarks: ChannelBookmarkModel[]): Promise<Model[]> {
  const fileIds = bookmarks.flatMap(({ fileId }) => fileId ?? []);
  const files = await database
    .get(FILE)
    .query(where('id', oneOf(fileIds)))
    .fetch();
  return [...bookmarks, ...files].map((record) => record.prepareDestroyPermanently());
}

export async function addChannelMembership(
  operator: ServerDataOperator,
  userId: string,
  channelId: string,
): Promise<{ error?: unknown }> {
  try {
    const channelMemberships = [{ channel_id: channelId, user_id: userId }];
    await operator.handleChannelMembership({ channelMemberships, prepareRecordsOnly: false });
    return {};
  } catch (error) {
    return { error };
  }
}

export async function deleteChannelMembership(
  operator: ServerDataOperator,
  userId: string,
  { channelId, prepareRecordsOnly }: { channelId: string; prepareRecordsOnly: boolean },
): Promise<{ models?: ChannelMembershipModel[]; error?: unknown }> {
  try {
    const memberships = await queryChannelMembers(operator.database, channelId)
      .extend(where('user_id', userId))
      .fetch();
    const models = memberships.map((membership) => membership.prepareDestroyPermanently());
    if (!prepareRecordsOnly) await operator.batchRecords(models, 'deleteChannelMembership');
    return { models };
  } catch (error) {
    return { error };
  }
}
