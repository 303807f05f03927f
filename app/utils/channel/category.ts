/** Which channels a category of the channel list shows, and in which order. */
import { Categories, General, Preferences } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { ApiChannelNotifyProps } from '@/types/channel';
import type { ApiPreference } from '@/types/preference';
import { collator } from '@/utils/text/collator';
import { getUserIdFromChannelName } from '@/utils/user/user';
import { isDMorGM } from './channel';

/**
 * The filters below are generic over this shape, so a caller gets its own entries back with
 * whatever else they carry. `channel.id` and `myChannel.id` must be the same id, because the
 * settings are looked up by either.
 */
export interface CategoryChannelEntry {
  channel: Pick<ChannelModel, 'id' | 'name' | 'type' | 'displayName' | 'createAt' | 'deleteAt'>;
  myChannel: Pick<MyChannelModel, 'id' | 'isUnread' | 'mentionsCount' | 'lastViewedAt' | 'lastPostAt'>;
  /** The user's own order within the category; 0 for a channel that the user hasn't placed yet. */
  sortOrder: number;
}

type Preference = Pick<ApiPreference, 'category' | 'name' | 'value'>;
type NotifyPropsByChannel = Readonly<Record<string, ApiChannelNotifyProps | undefined>>;
type UsersById = Readonly<Record<string, { deleteAt: number } | undefined>>;

const { CHANNEL_APPROXIMATE_VIEW_TIME, CHANNEL_OPEN_TIME, DIRECT_CHANNEL_SHOW, GROUP_CHANNEL_SHOW } =
  Preferences.CATEGORIES;

/** The id of a `CategoryChannel` row. */
export const makeCategoryChannelId = (teamId: string, channelId: string): string => `${teamId}_${channelId}`;

/** A muted channel is unread only if it has mentions. The channel that was last opened while unread counts too. */
export const isUnreadChannel = (
  myChannel: Pick<MyChannelModel, 'id' | 'isUnread' | 'mentionsCount'>,
  notifyProps: ApiChannelNotifyProps | undefined,
  lastUnreadChannelId?: string,
): boolean =>
  myChannel.mentionsCount !== 0 ||
  (myChannel.isUnread && !isMuted(notifyProps)) ||
  myChannel.id === lastUnreadChannelId;

export const getUnreadIds = (
  entries: readonly CategoryChannelEntry[],
  notifyProps: NotifyPropsByChannel,
  lastUnreadChannelId?: string,
): Set<string> =>
  new Set(
    entries
      .filter(({ channel, myChannel }) => isUnreadChannel(myChannel, notifyProps[channel.id], lastUnreadChannelId))
      .map(({ channel }) => channel.id),
  );

/**
 * The current channel stays even if archived, so the list doesn't lose the channel that the user
 * has open.
 */
export const filterArchivedChannels = <E extends CategoryChannelEntry>(
  entries: readonly E[],
  currentChannelId: string,
): E[] => entries.filter(({ channel }) => channel.deleteAt === 0 || channel.id === currentChannelId);

/** Drops the direct and group messages that the user has closed. Unread ones stay. */
export function filterManuallyClosedDms<E extends CategoryChannelEntry>(
  entries: readonly E[],
  notifyProps: NotifyPropsByChannel,
  {
    preferences,
    currentUserId,
    lastUnreadChannelId,
  }: { preferences: readonly Preference[]; currentUserId: string; lastUnreadChannelId?: string },
): E[] {
  // Only the value "false" closes a conversation; one without a preference stays visible.
  const closed = new Set(preferences.filter(({ value }) => value === 'false').map(keyOf));
  return entries.filter(({ channel, myChannel }) => {
    // Other channel types pass whatever the preferences say. A muted conversation with new posts
    // but no mentions can still be closed.
    if (!isDMorGM(channel) || isUnreadChannel(myChannel, notifyProps[channel.id], lastUnreadChannelId)) return true;
    return !closed.has(keyOf(getVisibilityKey(channel, currentUserId)));
  });
}

/** Names the preference that is "false" once the user has closed a direct or group message. */
export const getVisibilityKey = (
  { id, name, type }: Pick<ChannelModel, 'id' | 'name' | 'type'>,
  currentUserId: string,
): Pick<Preference, 'category' | 'name'> =>
  type === General.GM_CHANNEL
    ? { category: GROUP_CHANNEL_SHOW, name: id }
    : { category: DIRECT_CHANNEL_SHOW, name: getUserIdFromChannelName(currentUserId, name) };

/** Keeps the direct and group messages that were viewed last, up to `limit`, and all unread ones. */
export function filterAutoclosedDMs<E extends CategoryChannelEntry>(
  categoryType: string,
  limit: number,
  {
    currentUserId,
    currentChannelId,
    entries,
    preferences,
    notifyProps,
    deactivatedUsers,
    lastUnreadChannelId,
  }: {
    currentUserId: string;
    currentChannelId: string;
    entries: E[];
    preferences: readonly Preference[];
    notifyProps: NotifyPropsByChannel;
    deactivatedUsers?: UsersById;
    lastUnreadChannelId?: string;
  },
): E[] {
  // Any other category gets its own array back, not a copy, and no limit applies.
  if (categoryType !== Categories.DMS_CATEGORY) return entries;

  const viewTimes = lastViewTimes(preferences);
  const isClosed = ({ channel, myChannel }: E, viewedAt: number) => {
    if (myChannel.isUnread || channel.id === currentChannelId) return false;
    if (channel.type === General.DM_CHANNEL) {
      const user = deactivatedUsers?.[getUserIdFromChannelName(currentUserId, channel.name)];
      // A partner deactivated after the last view closes the conversation: `deleteAt` 500 beats a
      // view at 400, but not one at 600. A `deleteAt` of 0 never matches, since `viewedAt` is at
      // least 0.
      if (user && user.deleteAt > viewedAt) return true;
    }
    // 0 means that neither the membership nor the preferences know of a view. Channels of other
    // types stay even then.
    return isDMorGM(channel) && viewedAt === 0;
  };
  // The cut at the end drops entries from the back, so a low rank protects: 0 for the current
  // channel, 1 for unread ones, 2 for the rest.
  const rank = ({ channel, myChannel }: E) => {
    if (channel.id === currentChannelId) return 0;
    return isUnreadChannel(myChannel, notifyProps[myChannel.id], lastUnreadChannelId) ? 1 : 2;
  };

  // Closed entries go before the cut, so they don't use up the limit. Within a rank, the latest
  // view comes first.
  const kept = entries
    .map((entry) => {
      // The later of the two records counts: a `lastViewedAt` of 100 and a preference of 250 give
      // 250.
      const viewedAt = Math.max(entry.myChannel.lastViewedAt, viewTimes.get(entry.channel.id) ?? 0);
      return { entry, viewedAt, rank: rank(entry) };
    })
    .filter(({ entry, viewedAt }) => !isClosed(entry, viewedAt))
    .sort((a, b) => a.rank - b.rank || b.viewedAt - a.viewedAt)
    .map(({ entry }) => entry);
  const isNeeded = ({ channel, myChannel }: E) => myChannel.isUnread || channel.id === currentChannelId;
  // The limit gives way when more entries are needed: with a limit of 2 and 3 needed, 3 remain.
  return kept.slice(0, Math.max(limit, kept.filter(isNeeded).length));
}

/** Sorts the entries in place and gives their channels. */
export function sortChannels<E extends CategoryChannelEntry>(
  sorting: string,
  entries: E[],
  { notifyProps, locale }: { notifyProps: NotifyPropsByChannel; locale: string },
): E['channel'][] {
  if (sorting === 'recent') {
    // A channel without posts ranks by its creation: `lastPostAt` 0 and `createAt` 700 put it
    // before one last active at 600.
    const lastActivity = ({ channel, myChannel }: E) => Math.max(myChannel.lastPostAt, channel.createAt);
    entries.sort((a, b) => lastActivity(b) - lastActivity(a));
  } else if (sorting === 'manual') {
    // Channels at 0 precede those with a positive order. Equal values keep the order they came in,
    // because the sort is stable.
    entries.sort((a, b) => a.sortOrder - b.sortOrder);
  } else {
    // Any other `sorting` value ends up here. Muted channels go to the bottom, as 1 against 0,
    // before names are compared at all.
    const { compare } = collator(locale);
    const muted = ({ channel }: E) => Number(isMuted(notifyProps[channel.id]));
    entries.sort((a, b) => muted(a) - muted(b) || compare(a.channel.displayName, b.channel.displayName));
  }
  return entries.map(({ channel }) => channel);
}

type UnreadChannels = [
  myChannels: MyChannelModel[],
  channelsById: Record<string, ChannelModel>,
  notifyPropsById: Record<string, Partial<ApiChannelNotifyProps> | undefined>,
];

/** The unread section: unmuted channels with mentions, other unmuted ones, then muted ones with mentions. */
export function filterAndSortMyChannels([myChannels, channelsById, notifyPropsById]: UnreadChannels): ChannelModel[] {
  // Nothing is sorted inside these three lists. Each keeps the order of `myChannels`, so the
  // caller settles that.
  const mentions: ChannelModel[] = [];
  const unread: ChannelModel[] = [];
  const mutedMentions: ChannelModel[] = [];
  for (const { id, mentionsCount, isUnread } of myChannels) {
    const channel = channelsById[id];
    if (!channel) continue;
    const muted = isMuted(notifyPropsById[id]);
    // Mentions are checked first, so a channel lands in one list at most. A muted one that is
    // unread without mentions lands in none.
    if (mentionsCount > 0) (muted ? mutedMentions : mentions).push(channel);
    else if (isUnread && !muted) unread.push(channel);
  }
  return [...mentions, ...unread, ...mutedMentions];
}

/**
 * With a duplicate id, the last channel wins.
 */
export const makeChannelsMap = <T extends { id: string }>(channels: readonly T[]): Record<string, T> =>
  Object.fromEntries(channels.map((channel) => [channel.id, channel]));

/**
 * Without settings a channel isn't muted. This constant stands below the functions that use it,
 * which works because none of them runs while the module loads.
 */
const isMuted = (notifyProps?: Partial<ApiChannelNotifyProps>) => notifyProps?.mark_unread === General.MENTION;

/**
 * Both sides of the lookup in `filterManuallyClosedDms` need this same string, since a set would
 * compare objects by identity and find nothing.
 */
const keyOf = ({ category, name }: Pick<Preference, 'category' | 'name'>) => `${category} ${name}`;

/** When each channel was last viewed, by channel id, as far as the preferences tell. */
function lastViewTimes(preferences: readonly Preference[]): Map<string, number> {
  const times = new Map<string, number>();
  for (const { category, name, value } of preferences) {
    if (category !== CHANNEL_APPROXIMATE_VIEW_TIME && category !== CHANNEL_OPEN_TIME) continue;
    // A channel can have both kinds of preference, and the later time wins: 300 and 500 give 500.
    // A value that isn't a number counts as 0, as NaN would spread through `Math.max`.
    times.set(name, Math.max(times.get(name) ?? 0, Number(value) || 0));
  }
  return times;
}
