/** Rules that the operators, the queries, the actions and the channel list share. */
import { General } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { ApiChannel, ApiChannelNotifyProps } from '@/types/channel';

type NamedChannel = Pick<ApiChannel, 'type' | 'display_name'> & {
  /** The name was worked out here, from the members. */
  fake?: boolean;
};

/** The display name to store. What the app worked out for a direct or group message outlives the server's updates. */
export function extractChannelDisplayName(raw: NamedChannel, record?: Pick<ChannelModel, 'displayName'>): string {
  switch (raw.type) {
    case General.DM_CHANNEL:
      return raw.display_name.trim() || record?.displayName || '';
    case General.GM_CHANNEL:
      return raw.fake ? raw.display_name : record?.displayName || raw.display_name;
    default:
      return raw.display_name;
  }
}

type UnreadChannels = [
  myChannels: MyChannelModel[],
  channelsById: Record<string, ChannelModel>,
  notifyPropsById: Record<string, Partial<ApiChannelNotifyProps> | undefined>,
];

/** The unread section: unmuted mentions, unmuted unread messages, muted mentions, each in the given order. */
export function filterAndSortMyChannels([myChannels, channelsById, notifyPropsById]: UnreadChannels): ChannelModel[] {
  const mentions: ChannelModel[] = [];
  const unread: ChannelModel[] = [];
  const mutedMentions: ChannelModel[] = [];
  for (const { id, mentionsCount, isUnread } of myChannels) {
    const channel = channelsById[id];
    if (!channel) continue;
    const muted = notifyPropsById[id]?.mark_unread === General.MENTION;
    if (mentionsCount > 0) (muted ? mutedMentions : mentions).push(channel);
    else if (isUnread && !muted) unread.push(channel);
  }
  return [...mentions, ...unread, ...mutedMentions];
}

export const makeChannelsMap = <T extends { id: string }>(channels: readonly T[]): Record<string, T> =>
  Object.fromEntries(channels.map((channel) => [channel.id, channel]));

/** The first of all prepared records that stand for the same row. */
export function removeDuplicatesModels<T extends { table: string; id: string }>(models: readonly T[]): T[] {
  const seen = new Set<string>();
  return models.filter(({ table, id }) => {
    const key = `${table} ${id}`;
    return !seen.has(key) && seen.add(key);
  });
}

/** For a LIKE pattern: whatever isn't a letter or a digit stands for any one character. */
export const sanitizeLikeString = (term: string): string => term.replace(/[^\p{L}\p{Nd}]/gu, '_');

/**
 * For a GLOB pattern: letters match in either case, which LIKE knows of ASCII alone, and signs match themselves. The
 * capital of a Turkish "i" has a dot.
 */
export const inEitherCase = (term: string): string =>
  term.replace(/[\p{L}*?[]/gu, (sign) => {
    const forms = [sign, sign.toLowerCase(), sign.toUpperCase(), sign.toLocaleUpperCase('tr')];
    return `[${[...new Set(forms)].join('')}]`;
  });
