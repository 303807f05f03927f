import { VL_TABLES } from '@/constants/database';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { MyChannelSettingsModel } from '@/database/models/my_channel_settings';
import { getIsCRTEnabled } from '@/database/queries/crt';
import type { ApiChannel, ApiChannelMembership, ApiChannelNotifyProps } from '@/types/channel';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { getUniqueRawsBy, transformerOf } from './records';

const { SERVER } = VL_TABLES;

type Totals = Pick<
  ApiChannel,
  'id' | 'total_msg_count' | 'total_msg_count_root' | 'last_post_at' | 'last_root_post_at'
>;

type Membership = Pick<
  ApiChannelMembership,
  | 'channel_id'
  | 'roles'
  | 'last_viewed_at'
  | 'msg_count'
  | 'msg_count_root'
  | 'mention_count'
  | 'mention_count_root'
  | 'is_unread'
>;

interface HandleMyChannel {
  /** The channels of the memberships. Their totals minus the messages read give the unread ones. */
  channels: Totals[] | undefined;
  /** The current user's memberships. */
  myChannels: Membership[] | undefined;
  /** Read from the store when it isn't given. */
  isCRTEnabled?: boolean;
  prepareRecordsOnly: boolean;
}

interface HandleMyChannelSettings {
  /** The current user's memberships. */
  settings: Pick<ApiChannelMembership, 'channel_id' | 'notify_props'>[] | undefined;
  prepareRecordsOnly: boolean;
}

export async function handleMyChannel(
  operator: BaseDataOperator,
  { channels, myChannels, isCRTEnabled, prepareRecordsOnly }: HandleMyChannel,
): Promise<MyChannelModel[]> {
  if (isEmptyInput(myChannels, 'myChannels', 'handleMyChannel method')) return [];
  if (isEmptyInput(channels, 'channels', 'handleMyChannel method')) return [];
  const rootsOnly = isCRTEnabled ?? (await getIsCRTEnabled(operator.database));
  const totals = new Map(channels.map((channel) => [channel.id, channel]));
  const raws = myChannels.map((membership) => toRaw(membership, totals.get(membership.channel_id), { rootsOnly }));
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformMyChannelRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws, key: 'id' }),
      prepareRecordsOnly,
      shouldUpdate: shouldUpdateMyChannel,
    },
    'handleMyChannel',
  );
}

/** The server counts the messages that were read. Without the channel's total, the unread ones can't be worked out. */
function toRaw(
  membership: Membership,
  channel: Totals | undefined,
  { rootsOnly }: { rootsOnly: boolean },
): RawMyChannel {
  const { channel_id, roles, last_viewed_at, is_unread } = membership;
  const raw = {
    id: channel_id,
    roles,
    last_viewed_at,
    mention_count: (rootsOnly ? membership.mention_count_root : membership.mention_count) ?? 0,
    is_unread,
  };
  if (!channel) return raw;
  const total = (rootsOnly ? channel.total_msg_count_root : channel.total_msg_count) ?? 0;
  const read = (rootsOnly ? membership.msg_count_root : membership.msg_count) ?? 0;
  return {
    ...raw,
    // `undefined` keeps the stored number when all is read: a banner still says how many messages were new.
    message_count: total > read ? total - read : undefined,
    is_unread: total > read,
    last_post_at: (rootsOnly && channel.last_root_post_at) || channel.last_post_at,
  };
}

/** An older time from the server is no reason to update a row. */
const shouldUpdateMyChannel = (record: MyChannelModel, raw: RawMyChannel): boolean =>
  transformMyChannelRecord.wouldChange(record, {
    ...raw,
    last_post_at: Math.max(record.lastPostAt, raw.last_post_at ?? 0),
    last_viewed_at: Math.max(record.lastViewedAt, raw.last_viewed_at),
  });

export async function handleMyChannelSettings(
  operator: BaseDataOperator,
  { settings, prepareRecordsOnly }: HandleMyChannelSettings,
): Promise<MyChannelSettingsModel[]> {
  if (isEmptyInput(settings, 'settings', 'handleMyChannelSettings method')) return [];
  const raws = settings.map(({ channel_id, notify_props }) => ({ id: channel_id, notify_props }));
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformMyChannelSettingsRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws, key: 'id' }),
      prepareRecordsOnly,
    },
    'handleMyChannelSettings',
  );
}

/** The current user's view of a channel. Missing fields keep their stored values. */
export interface RawMyChannel {
  /** The channel's id. */
  id: string;
  roles: string;
  last_viewed_at: number;
  mention_count: number;
  /** How many messages are unread. */
  message_count?: number;
  is_unread?: boolean;
  last_post_at?: number;
}

interface RawMyChannelSettings {
  /** The channel's id. */
  id: string;
  notify_props: ApiChannelNotifyProps;
}

/**
 * Doesn't set `viewedAt` and `lastFetchedAt`, which only the device knows. `manuallyUnread` ends when the channel is
 * read.
 */
export const transformMyChannelRecord = transformerOf<MyChannelModel, RawMyChannel>(
  SERVER.MY_CHANNEL,
  (myChannel, raw) => {
    myChannel.roles = raw.roles;
    myChannel.lastViewedAt = raw.last_viewed_at;
    myChannel.mentionsCount = raw.mention_count;
    myChannel.messageCount = raw.message_count ?? myChannel.messageCount;
    myChannel.isUnread = raw.is_unread ?? myChannel.isUnread;
    myChannel.manuallyUnread &&= myChannel.isUnread;
    myChannel.lastPostAt = raw.last_post_at ?? myChannel.lastPostAt;
  },
);

export const transformMyChannelSettingsRecord = transformerOf<MyChannelSettingsModel, RawMyChannelSettings>(
  SERVER.MY_CHANNEL_SETTINGS,
  (settings, raw) => {
    settings.notifyProps = raw.notify_props;
  },
);
