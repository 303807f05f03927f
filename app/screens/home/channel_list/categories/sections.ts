import { Categories, Preferences } from '@/constants';
import type { CategoryModel } from '@/database/models/category';
import type { ChannelModel } from '@/database/models/channel';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { PreferenceModel } from '@/database/models/preference';
import {
  type CategoryChannelEntry,
  filterAndSortMyChannels,
  filterArchivedChannels,
  filterAutoclosedDMs,
  filterManuallyClosedDms,
  getUnreadIds,
  makeChannelsMap,
  sortChannels,
} from '@/utils/channel/category';
import { collator } from '@/utils/text/collator';
import { getPreferenceValue, getSidebarPreferenceAsBool } from '@/utils/user/preference';
import type { TeamState } from './observe_team_state';

/** The id of the unread section. */
export const UNREADS = 'UNREADS';

export interface Section {
  /** The id of the category, or `UNREADS`. */
  id: string;
  category?: CategoryModel;
  isCollapsed: boolean;
  channels: readonly ChannelModel[];
  /** The channels that are still shown while the section is collapsed: unread ones, and those with an unsent message. */
  urgent: readonly ChannelModel[];
}

/** What determines the list apart from the team's state. */
export interface ListView {
  currentUserId: string;
  currentChannelId: string;
  /** The current channel if it was unread when it was opened. It keeps its place until another channel is opened. */
  lastUnreadChannelId: string;
  /** Whether the current channel is shown beside the list. */
  isTablet: boolean;
  locale: string;
  /** The preferences for the sidebar and for direct and group messages. */
  preferences: readonly PreferenceModel[];
  showsArchived: boolean;
  /** The ids of the channels with a message that couldn't be sent. */
  unsent: ReadonlySet<string>;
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

/** Called once for each change of names. The categories then receive their channels in alphabetical order. */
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
  // So that the channel with the latest post comes first when the sorting below treats channels as equal.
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
  const hidden = present.filter((entry) => view.unsent.has(entry.channel.id) && !shown.includes(entry));
  const sorted = sortChannels(sorting, [...shown, ...hidden], { notifyProps, locale });
  const isUnread = ({ id }: ChannelModel) => unreadIds.has(id);
  const isGrouped = getSidebarPreferenceAsBool(preferences, CHANNEL_SIDEBAR_GROUP_UNREADS);
  const channels = isGrouped ? sorted.filter((channel) => !isUnread(channel)) : sorted;
  const urgent = channels.filter((channel) => isUnread(channel) || view.unsent.has(channel.id));
  return { id: category.id, category, isCollapsed: category.collapsed, channels, urgent };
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

/**
 * All unread channels, direct and group messages, after those with an unsent message if nothing else shows them. On a
 * tablet, `lastUnreadChannelId` is added at the end.
 */
export function unreadSection(
  team: TeamState,
  view: ListView,
  { isWanted, isAlone }: { isWanted: boolean; isAlone: boolean },
): Section {
  const section = { id: UNREADS, isCollapsed: false, urgent: [] };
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
  const unsent = isAlone ? channels.filter(({ id, deleteAt }) => deleteAt === 0 && view.unsent.has(id)) : [];
  return { ...section, channels: concatenateChannelsArray([[...new Set([...unsent, ...unread])], last]) };
}

/** Appends `last`, after removing it from its old position. */
export const concatenateChannelsArray = <C extends { id: string }>([channels, last]: [readonly C[], C?]): C[] =>
  last ? [...channels.filter(({ id }) => id !== last.id), last] : [...channels];
