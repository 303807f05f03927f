/*
 * Prepares the rows for the user's own state in a channel and for the notification settings there.
 * Roles, the time of the last view and the mentions are replaced on each call, while the optional
 * fields fall back on the row itself. The order of the steps matters for the unread flags, as one
 * is derived from the other.
 */
import { VL_TABLES } from '@/constants/database';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { MyChannelSettingsModel } from '@/database/models/my_channel_settings';
import { prepareBaseRecord, type TransformerArgs } from '@/database/operator/records';
import type { ApiChannelNotifyProps } from '@/types/channel';

const { SERVER } = VL_TABLES;

/** The user's own view of a channel. What is missing stays as it is stored. */
export interface RawMyChannel {
  /** The channel's. */
  id: string;
  roles: string;
  last_viewed_at: number;
  mention_count: number;
  /** Unread messages. */
  message_count?: number;
  is_unread?: boolean;
  last_post_at?: number;
}

interface RawMyChannelSettings {
  /** The channel's. */
  id: string;
  notify_props: ApiChannelNotifyProps;
}

/** `viewedAt`, `lastFetchedAt` and `manuallyUnread` are the device's own; the last ends when the channel is read. */
export const transformMyChannelRecord = ({
  database,
  value,
}: TransformerArgs<MyChannelModel, RawMyChannel>): MyChannelModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.MY_CHANNEL,
    value,
    fieldsMapper: (myChannel) => {
      const { raw, record } = value;
      if (!record && raw.id) myChannel.id = raw.id;
      myChannel.roles = raw.roles;
      myChannel.lastViewedAt = raw.last_viewed_at;
      myChannel.mentionsCount = raw.mention_count;
      // A raw 0 is stored, so that reading a channel can bring the count down; only a missing
      // count leaves the row's value.
      myChannel.messageCount = raw.message_count ?? myChannel.messageCount;
      myChannel.isUnread = raw.is_unread ?? myChannel.isUnread;
      // Has to follow the line above, since it reads the new `isUnread`. A raw false clears both
      // flags; a raw true or a missing flag on an unread channel leaves a manual mark as it was.
      // It can end the mark but never set it.
      myChannel.manuallyUnread &&= myChannel.isUnread;
      myChannel.lastPostAt = raw.last_post_at ?? myChannel.lastPostAt;
    },
  });

export const transformMyChannelSettingsRecord = ({
  database,
  value,
}: TransformerArgs<MyChannelSettingsModel, RawMyChannelSettings>): MyChannelSettingsModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.MY_CHANNEL_SETTINGS,
    value,
    fieldsMapper: (settings) => {
      const { raw, record } = value;
      if (!record && raw.id) settings.id = raw.id;
      // Replaced as a whole, not merged with the stored settings: a raw record has to bring them
      // all.
      settings.notifyProps = raw.notify_props;
    },
  });
