/*
 * Stores three kinds of rows: channels, their counts and texts, and the memberships of users. Each
 * handler returns an empty list for empty input, reduces the rest to one raw per id and passes it
 * to `handleRecords` with its transformer. The transformers differ in how they treat a stored row:
 * a channel's fields are overwritten, whereas counts, texts and the admin flag keep their stored
 * value when the raw lacks them.
 */
import { VL_TABLES } from '@/constants/database';
import type { ChannelModel } from '@/database/models/channel';
import type { ChannelInfoModel } from '@/database/models/channel_info';
import type { ChannelMembershipModel } from '@/database/models/channel_membership';
import type { ApiChannel } from '@/types/channel';
import { extractChannelDisplayName } from '@/utils/channel/channel';
import { logWarning } from '@/utils/log';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { getUniqueRawsBy, transformerOf } from './records';

const { SERVER } = VL_TABLES;

interface HandleChannel {
  channels: ApiChannel[] | undefined;
  prepareRecordsOnly: boolean;
}

interface HandleChannelInfo {
  channelInfos: RawChannelInfo[] | undefined;
  prepareRecordsOnly: boolean;
}

interface HandleChannelMembership {
  /**
   * Without `id`, because the handler builds it from the channel and the user.
   */
  channelMemberships: Omit<RawChannelMembership, 'id'>[] | undefined;
  prepareRecordsOnly: boolean;
}

/**
 * A stored channel is only updated when `update_at` or `delete_at` differs, or when the record is `fake`: the app has
 * then worked out the channel's name itself.
 */
export async function handleChannel(
  operator: BaseDataOperator,
  { channels, prepareRecordsOnly }: HandleChannel,
): Promise<ChannelModel[]> {
  if (isEmptyInput(channels, 'channels', 'handleChannel method')) return [];
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformChannelRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: channels, key: 'id' }),
      prepareRecordsOnly,
      // Compares with `!==`, not `>`, so a raw with an older `update_at` is written as well. A
      // changed `display_name` alone, with equal times and no `fake`, is dropped.
      shouldUpdate: (record: ChannelModel, raw) =>
        Boolean(raw.fake) || record.updateAt !== raw.update_at || record.deleteAt !== raw.delete_at,
    },
    'handleChannel',
  );
}

export async function handleChannelInfo(
  operator: BaseDataOperator,
  { channelInfos, prepareRecordsOnly }: HandleChannelInfo,
): Promise<ChannelInfoModel[]> {
  if (!channelInfos?.length) {
    logWarning('An empty "channelInfos" array has been passed to the handleChannelInfo method');
    return [];
  }
  // Has no `shouldUpdate`, since these raws carry no timestamp to compare.
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformChannelInfoRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: channelInfos, key: 'id' }),
      prepareRecordsOnly,
    },
    'handleChannelInfo',
  );
}

export async function handleChannelMembership(
  operator: BaseDataOperator,
  { channelMemberships, prepareRecordsOnly }: HandleChannelMembership,
): Promise<ChannelMembershipModel[]> {
  if (!channelMemberships?.length) {
    logWarning('An empty "channelMemberships" array has been passed to the handleChannelMembership method');
    return [];
  }
  // Channel `c1` and user `u1` give `c1-u1`, so a repeated pair is one raw after the
  // deduplication. Other fields of the input are dropped.
  const raws = channelMemberships.map(({ channel_id, user_id, scheme_admin }) => ({
    id: `${channel_id}-${user_id}`,
    channel_id,
    user_id,
    scheme_admin,
  }));
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformChannelMembershipRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws, key: 'id' }),
      prepareRecordsOnly,
    },
    'handleChannelMembership',
  );
}

/** Counts and texts of a channel that its `Channel` row doesn't hold. Missing fields keep their stored values. */
export interface RawChannelInfo {
  /** The channel's id. */
  id: string;
  /**
   * For this and the fields below, 0 and an empty string are values of their own; undefined leaves
   * what is stored.
   */
  guest_count?: number;
  member_count?: number;
  pinned_post_count?: number;
  files_count?: number;
  header?: string;
  purpose?: string;
}

/**
 * The part of a `ChannelInfo` row that the server sends with the channel itself. Leaves out the counts: stored counts
 * stay, and those of a new channel are 0 until the channel is opened.
 */
export const toChannelInfo = ({ id, header, purpose }: ApiChannel): RawChannelInfo => ({ id, header, purpose });

/** The membership of any user, not only of the current one. */
export interface RawChannelMembership {
  id: string;
  channel_id: string;
  user_id: string;
  scheme_admin?: boolean;
}

export const transformChannelRecord = transformerOf<ChannelModel, ApiChannel>(SERVER.CHANNEL, (channel, raw) => {
  channel.createAt = raw.create_at;
  channel.creatorId = raw.creator_id;
  channel.deleteAt = raw.delete_at;
  channel.updateAt = raw.update_at;
  // Gets the row before its name, display name and type are replaced, so the function can still
  // see the stored ones. Moving this line below those assignments would change what it works with.
  channel.displayName = extractChannelDisplayName(raw, channel);
  // A raw without the flag sets false, even over a stored true.
  channel.isGroupConstrained = Boolean(raw.group_constrained);
  channel.name = raw.name;
  channel.shared = Boolean(raw.shared);
  channel.teamId = raw.team_id;
  channel.type = raw.type;
});

export const transformChannelInfoRecord = transformerOf<ChannelInfoModel, RawChannelInfo>(
  SERVER.CHANNEL_INFO,
  (info, raw) => {
    // `??` and not `||`: with 12 stored, a raw count of 0 gives 0, and a missing one gives 12.
    info.guestCount = raw.guest_count ?? info.guestCount;
    info.memberCount = raw.member_count ?? info.memberCount;
    info.pinnedPostCount = raw.pinned_post_count ?? info.pinnedPostCount;
    info.filesCount = raw.files_count ?? info.filesCount;
    info.header = raw.header ?? info.header;
    info.purpose = raw.purpose ?? info.purpose;
  },
);

export const transformChannelMembershipRecord = transformerOf<ChannelMembershipModel, RawChannelMembership>(
  SERVER.CHANNEL_MEMBERSHIP,
  (membership, raw) => {
    membership.channelId = raw.channel_id;
    membership.userId = raw.user_id;
    // A raw without `scheme_admin` leaves a stored true in place.
    membership.schemeAdmin = raw.scheme_admin ?? membership.schemeAdmin;
  },
);
