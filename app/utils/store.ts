/** Rules that operators, queries, actions and the channel list share. */
import { General } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { ApiChannel, ApiChannelNotifyProps } from '@/types/channel';
import { variantsOf } from './text/latinise';

type NamedChannel = Pick<ApiChannel, 'type' | 'display_name'> & {
  /** Whether the app has worked out the name from the members. */
  fake?: boolean;
};

/** The display name to store. For direct and group messages, the server's doesn't replace one that the app made. */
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

/** The unread section: unmuted channels with mentions, other unmuted ones, then muted ones with mentions. */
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

/** Keeps only the first of several prepared records for the same row. */
export function removeDuplicatesModels<T extends { table: string; id: string }>(models: readonly T[]): T[] {
  const seen = new Set<string>();
  return models.filter(({ table, id }) => {
    const key = `${table} ${id}`;
    return !seen.has(key) && seen.add(key);
  });
}

/** For a LIKE pattern: replaces every character but letters and digits by the sign for any character. */
export const sanitizeLikeString = (term: string): string => term.replace(/[^\p{L}\p{Nd}]/gu, '_');

/** No name is as long, and SQLite refuses long patterns. */
const LONGEST_TERM = 200;

/**
 * Makes a GLOB pattern that matches the term in either case, which LIKE does for ASCII letters only. Plain letters also
 * match those with accents: "zoe" finds "Zoë". So do wide signs and others: "１０" finds "10". The text that is searched
 * must be `inPatternLetters`.
 */
export const inEitherForm = (term: string): string =>
  term
    .slice(0, LONGEST_TERM)
    .replace(/[！-～]/g, (wide) => wide.normalize('NFKC'))
    .replaceAll('ß', 'ss')
    .replace(/[\p{L}\d*?[]/gu, (sign) => `[${sign.toLowerCase()}${capitalOf(sign)}${variantsOf(sign)}]`);

/** SQL for a text as `inEitherForm` finds it. A pattern can't say that "ß" is the same as two letters. */
export const inPatternLetters = (text: string): string => `replace(${text}, 'ß', 'ss')`;

/** Some letters have a capital of two letters, each of which would match by itself. */
const capitalOf = (sign: string) => (sign.toUpperCase().length > sign.length ? sign : sign.toUpperCase());
