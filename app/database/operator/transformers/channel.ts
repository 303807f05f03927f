/*
 * Prepares three kinds of rows: the channel, its extra information and the memberships in it. They
 * differ in what a missing raw field does. A channel's flags turn false, the fields of the extra
 * information keep the row's present value, and a membership's admin flag falls back on the stored
 * record.
 */
import { VL_TABLES } from '@/constants/database';
import type { ChannelModel } from '@/database/models/channel';
import type { ChannelInfoModel } from '@/database/models/channel_info';
import type { ChannelMembershipModel } from '@/database/models/channel_membership';
import { prepareBaseRecord, type TransformerArgs } from '@/database/operator/records';
import type { ApiChannel } from '@/types/channel';
import { extractChannelDisplayName } from '@/utils/store';

const { SERVER } = VL_TABLES;

/** What is known of a channel beside its record; what is missing stays as it is stored. */
export interface RawChannelInfo {
  /** The channel's. */
  id: string;
  guest_count?: number;
  member_count?: number;
  pinned_post_count?: number;
  files_count?: number;
  header?: string;
  purpose?: string;
}

/** Anybody's membership. */
export interface RawChannelMembership {
  id: string;
  channel_id: string;
  user_id: string;
  scheme_admin?: boolean;
}

export const transformChannelRecord = ({ database, value }: TransformerArgs<ChannelModel, ApiChannel>): ChannelModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.CHANNEL,
    value,
    fieldsMapper: (channel) => {
      const { raw, record } = value;
      if (!record && raw.id) channel.id = raw.id;
      channel.createAt = raw.create_at;
      channel.creatorId = raw.creator_id;
      channel.deleteAt = raw.delete_at;
      channel.updateAt = raw.update_at;
      // Worked out from the raw channel and the stored one together, hence the need for `record`,
      // which a new channel doesn't have.
      channel.displayName = extractChannelDisplayName(raw, record);
      // A missing or null flag becomes false here, even if the stored one was true.
      channel.isGroupConstrained = Boolean(raw.group_constrained);
      channel.name = raw.name;
      channel.shared = Boolean(raw.shared);
      channel.teamId = raw.team_id;
      channel.type = raw.type;
    },
  });

export const transformChannelInfoRecord = ({
  database,
  value,
}: TransformerArgs<ChannelInfoModel, RawChannelInfo>): ChannelInfoModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.CHANNEL_INFO,
    value,
    fieldsMapper: (info) => {
      const { raw, record } = value;
      // This is the channel's id, so the two rows can be matched by id alone.
      if (!record && raw.id) info.id = raw.id;
      // Only null and undefined fall back on the row: with 5 stored, a raw 0 gives 0, while a
      // missing count leaves 5. With `||` a count could never return to zero.
      info.guestCount = raw.guest_count ?? info.guestCount;
      info.memberCount = raw.member_count ?? info.memberCount;
      info.pinnedPostCount = raw.pinned_post_count ?? info.pinnedPostCount;
      info.filesCount = raw.files_count ?? info.filesCount;
      // An empty header is a value like others and erases the stored one.
      info.header = raw.header ?? info.header;
      info.purpose = raw.purpose ?? info.purpose;
    },
  });

export const transformChannelMembershipRecord = ({
  database,
  value,
}: TransformerArgs<ChannelMembershipModel, RawChannelMembership>): ChannelMembershipModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.CHANNEL_MEMBERSHIP,
    value,
    fieldsMapper: (membership) => {
      const { raw, record } = value;
      if (!record && raw.id) membership.id = raw.id;
      membership.channelId = raw.channel_id;
      membership.userId = raw.user_id;
      // The raw flag wins, then the stored one, then false. A raw record without the flag leaves
      // an admin an admin; an explicit false ends it.
      membership.schemeAdmin = raw.scheme_admin ?? record?.schemeAdmin ?? false;
    },
  });
