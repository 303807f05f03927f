import { Categories, Preferences } from '@/constants';
import type { CategoryModel } from '@/database/models/category';
import type { ChannelModel } from '@/database/models/channel';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { PreferenceModel } from '@/database/models/preference';
import {
  type CategoryChannelEntry,
  filterArchivedChannels,
  filterAutoclosedDMs,
  filterManuallyClosedDms,
  getUnreadIds,
  sortChannels,
} from '@/utils/channel/category';
import { filterAndSortMyChannels, makeChannelsMap } from '@/utils/store';
import { collator } from '@/utils/text/collator';
import { getPreferenceValue, getSidebarPreferenceAsBool } from '@/utils/user/preference';
import type { TeamState } from './observe_team';

/** Of what is unread, where that stands apart. */
export const UNREADS = 'UNREADS';

export interface Section {
  /** The category's, or `UNREADS`. */
  id: string;
  category?: CategoryModel;
  isCollapsed: boolean;
  channels: readonly ChannelModel[];
  /** Those that show while it's collapsed. */
  unread: readonly ChannelModel[];
}

/** Beside the team: what the user wants to see, and where the user is. */
export interface ListView {
  currentUserId: string;
  currentChannelId: string;
  /** The channel that was unread when it was opened, which stays in its place meanwhile. */
  lastUnreadChannelId: string;
  /** The current channel shows beside the list. */
  isTablet: boolean;
  locale: string;
  /** Of the sidebar, and of direct and group messages. */
  preferences: readonly PreferenceModel[];
  showsArchived: boolean;
}

type Entry = CategoryChannelEntry & { channel: ChannelModel; myChannel: MyChannelModel };

const { CHANNEL_SIDEBAR_GROUP_UNREADS, CHANNEL_SIDEBAR_LIMIT_DMS, CHANNEL_SIDEBAR_LIMIT_DMS_DEFAULT } = Preferences;

/** The categories in the user's order, each with the channels that it shows. */
export function categorySections(team: TeamState, view: ListView): Section[] {
  const entries = entriesByCategory(team);
  return team.categories
    .toSorted((one, other) => one.sortOrder - other.sortOrder)
    .flatMap((category) => {
      const own = entries.get(category.id) ?? [];
      const isHidden = category.type === Categories.FAVORITES_CATEGORY && !own.some((entry) => isListed(entry, view));
      return isHidden ? [] : sectionOf(category, own, { team, view });
    });
}

/** Sorted once for each change of a name, so that the alphabetical categories find their channels in order. */
export function sortByName(channels: readonly ChannelModel[], locale: string): ChannelModel[] {
  const { compare } = collator(locale);
  return channels.toSorted((one, other) => compare(one.displayName, other.displayName));
}

function entriesByCategory({ channels, myChannels, places }: TeamState): Map<string, Entry[]> {
  const placesByChannel = new Map(places.map((place) => [place.channelId, place]));
  const entries = new Map<string, Entry[]>();
  for (const channel of channels) {
    const place = placesByChannel.get(channel.id);
    const myChannel = myChannels.get(channel.id);
    if (!place || !myChannel) continue;
    const entry = { channel, myChannel, sortOrder: place.sortOrder };
    const others = entries.get(place.categoryId);
    if (others) others.push(entry);
    else entries.set(place.categoryId, [entry]);
  }
  return entries;
}

const isListed = ({ channel }: Entry, { currentChannelId, showsArchived }: ListView) =>
  channel.deleteAt === 0 || (showsArchived && channel.id === currentChannelId);

function sectionOf(
  category: CategoryModel,
  entries: Entry[],
  { team, view }: { team: TeamState; view: ListView },
): Section {
  const { notifyProps, partners } = team;
  const { currentUserId, isTablet, locale, preferences } = view;
  const currentChannelId = isTablet ? view.currentChannelId : '';
  const lastUnreadId = isTablet ? view.lastUnreadChannelId : undefined;
  const { sorting, type } = category;
  // Where they tie, the channel with the latest post comes first.
  if (sorting === 'manual' || sorting === 'recent') entries.sort(byLastPost);

  const unreadIds = getUnreadIds(entries, notifyProps, lastUnreadId);
  const present = filterArchivedChannels(entries, currentChannelId);
  const open = filterManuallyClosedDms(present, notifyProps, {
    preferences,
    currentUserId,
    lastUnreadChannelId: lastUnreadId,
  });
  const limit = type === Categories.DMS_CATEGORY ? limitOf(preferences) : CHANNEL_SIDEBAR_LIMIT_DMS_DEFAULT;
  const shown = filterAutoclosedDMs(type, limit, {
    currentUserId,
    currentChannelId,
    entries: open,
    preferences,
    notifyProps,
    deactivatedUsers: partners,
    lastUnreadChannelId: lastUnreadId,
  });
  const sorted = sortChannels(sorting, shown, { notifyProps, locale });
  const isUnread = ({ id }: ChannelModel) => unreadIds.has(id);
  const section = { id: category.id, category, isCollapsed: category.collapsed };
  return getSidebarPreferenceAsBool(preferences, CHANNEL_SIDEBAR_GROUP_UNREADS)
    ? { ...section, channels: sorted.filter((channel) => !isUnread(channel)), unread: [] }
    : { ...section, channels: sorted, unread: sorted.filter(isUnread) };
}

const byLastPost = (one: { myChannel: MyChannelModel }, other: { myChannel: MyChannelModel }) =>
  other.myChannel.lastPostAt - one.myChannel.lastPostAt;

function limitOf(preferences: readonly PreferenceModel[]): number {
  const { SIDEBAR_SETTINGS } = Preferences.CATEGORIES;
  const limit = Number.parseInt(
    getPreferenceValue(preferences, SIDEBAR_SETTINGS, { name: CHANNEL_SIDEBAR_LIMIT_DMS }),
    10,
  );
  return limit >= 0 ? limit : CHANNEL_SIDEBAR_LIMIT_DMS_DEFAULT;
}

/** Whatever is unread in the team and in direct and group messages; on a tablet the open channel, too, at the end. */
export function unreadSection(
  team: TeamState,
  view: ListView,
  { isWanted = true }: { isWanted?: boolean } = {},
): Section {
  const section = { id: UNREADS, isCollapsed: false, unread: [] };
  if (!isWanted) return { ...section, channels: [] };
  const { channels, myChannels, notifyProps } = team;
  const entries = channels.flatMap((channel) => {
    const myChannel = myChannels.get(channel.id);
    const isNews = myChannel && channel.deleteAt === 0 && (myChannel.isUnread || myChannel.mentionsCount > 0);
    return isNews ? { channel, myChannel } : [];
  });
  entries.sort(byLastPost);
  const unread = filterAndSortMyChannels([
    entries.map(({ myChannel }) => myChannel),
    makeChannelsMap(entries.map(({ channel }) => channel)),
    notifyProps,
  ]);
  const last = view.isTablet ? channels.find(({ id }) => id === view.lastUnreadChannelId) : undefined;
  return { ...section, channels: concatenateChannelsArray([unread, last]) };
}

/** Moves the last channel to the end. */
export const concatenateChannelsArray = <C extends { id: string }>([channels, last]: [readonly C[], C?]): C[] =>
  last ? [...channels.filter(({ id }) => id !== last.id), last] : [...channels];
