/*
 * Works out the current user's view of each channel, such as its unread messages and mentions, and
 * stores it, as well as the notification settings. `handleMyChannel` joins memberships and channel
 * totals by channel id, `toRaw` turns each pair into a raw row, and `handleRecords` compares these
 * with the stored rows. One flag decides for the whole call whether the root counts or the full
 * counts are used. By default both handlers only prepare the models.
 */
import { VL_TABLES } from '@/constants/database';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { MyChannelSettingsModel } from '@/database/models/my_channel_settings';
import type { BaseDataOperator } from '@/database/operator/base_operator';
import { getUniqueRawsBy } from '@/database/operator/records';
import {
  type RawMyChannel,
  transformMyChannelRecord,
  transformMyChannelSettingsRecord,
} from '@/database/operator/transformers/my_channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import { isEmptyInput } from './empty_input';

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
  /** With the totals that the memberships' counts of read messages are taken from. */
  channels: Totals[] | undefined;
  /** The current user's. */
  myChannels: Membership[] | undefined;
  /** Read from the store when it isn't given. */
  isCRTEnabled?: boolean;
  prepareRecordsOnly?: boolean;
}

interface HandleMyChannelSettings {
  /** The current user's memberships. */
  settings: Pick<ApiChannelMembership, 'channel_id' | 'notify_props'>[] | undefined;
  prepareRecordsOnly?: boolean;
}

export async function handleMyChannel(
  operator: BaseDataOperator,
  { channels, myChannels, isCRTEnabled, prepareRecordsOnly = true }: HandleMyChannel,
): Promise<MyChannelModel[]> {
  if (isEmptyInput(myChannels, 'myChannels', 'handleMyChannel method')) return [];
  // Without any channels nothing is stored, but a single channel missing from the list still lets
  // its membership through, with fewer fields.
  if (isEmptyInput(channels, 'channels', 'handleMyChannel method')) return [];
  // `??` lets a given `false` stand. A caller that knows a newer value than the stored one has to
  // pass it.
  const rootsOnly = isCRTEnabled ?? (await getIsCRTEnabled(operator.database));
  const totals = new Map(channels.map((channel) => [channel.id, channel]));
  const raws = myChannels.map((membership) => toRaw(membership, totals.get(membership.channel_id), { rootsOnly }));
  // `shouldUpdateMyChannel` compares times by order and not for equality: a `last_post_at` or
  // `last_viewed_at` older than the stored one is no reason for an update.
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformMyChannelRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws, key: 'id' }),
      tableName: VL_TABLES.SERVER.MY_CHANNEL,
      prepareRecordsOnly,
      shouldUpdate: shouldUpdateMyChannel,
    },
    'handleMyChannel',
  );
}

/** The server counts what was read; without the channel's total, the unread messages aren't known. */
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
  // Here `message_count` and `last_post_at` stay undefined and `is_unread` is the membership's
  // own. `shouldUpdateMyChannel` doesn't take such gaps for differences.
  if (!channel) return raw;
  // Total and read count must be of the same kind, both for roots or both for all messages, or
  // their difference means nothing.
  const total = (rootsOnly ? channel.total_msg_count_root : channel.total_msg_count) ?? 0;
  const read = (rootsOnly ? membership.msg_count_root : membership.msg_count) ?? 0;
  // A total of 12 with 9 read gives 3 unread messages. With 12 read of a total of 10, the count is
  // held at 0 and the channel is taken as read. A root post time that is missing or 0 gives way to
  // `last_post_at`.
  return {
    ...raw,
    message_count: Math.max(0, total - read),
    is_unread: total > read,
    last_post_at: (rootsOnly && channel.last_root_post_at) || channel.last_post_at,
  };
}

/** A channel that is read keeps the count of what was new in it. */
const shouldUpdateMyChannel = (record: MyChannelModel, raw: RawMyChannel): boolean =>
  record.lastPostAt < (raw.last_post_at ?? 0) ||
  record.isUnread !== (raw.is_unread ?? record.isUnread) ||
  (record.isUnread && record.messageCount !== (raw.message_count ?? record.messageCount)) ||
  record.mentionsCount !== raw.mention_count ||
  record.lastViewedAt < raw.last_viewed_at ||
  record.roles !== raw.roles;

export async function handleMyChannelSettings(
  operator: BaseDataOperator,
  { settings, prepareRecordsOnly = true }: HandleMyChannelSettings,
): Promise<MyChannelSettingsModel[]> {
  if (isEmptyInput(settings, 'settings', 'handleMyChannelSettings method')) return [];
  // The channel's id becomes the row's id, so a channel has one row of settings.
  const raws = settings.map(({ channel_id, notify_props }) => ({ id: channel_id, notify_props }));
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformMyChannelSettingsRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws, key: 'id' }),
      tableName: VL_TABLES.SERVER.MY_CHANNEL_SETTINGS,
      prepareRecordsOnly,
      // `!==` on the objects themselves would compare references and report a change each time,
      // hence the comparison as text. The same settings with their keys in another order do count
      // as changed.
      shouldUpdate: (record: MyChannelSettingsModel, raw) =>
        JSON.stringify(record.notifyProps) !== JSON.stringify(raw.notify_props),
    },
    'handleMyChannelSettings',
  );
}
