/*
 * Prepares channels for display in two steps. mergeChannels joins the stored channels with the
 * server's and sorts them, then makeSections splits the result by membership or type. The second
 * step only filters, so the order set by the first holds within each section.
 */
import type { Section } from '@/components/autocomplete/SuggestionSections';
import type { Answer } from '@/components/autocomplete/use_suggestions';
import { General } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import { t } from '@/i18n/messages';
import type { ApiChannel } from '@/types/channel';
import { isDMorGM } from '@/utils/channel/channel';
import { collator } from '@/utils/text/collator';
import { searchForm } from '@/utils/text/latinise';
import { hasTrailingSpaces } from '@/utils/text/text';

export type Channel = ChannelModel | ApiChannel;

const MINE = { key: 'myChannels', id: t('suggestion.mention.channels'), defaultMessage: 'My Channels' };
const OTHERS = { key: 'otherChannels', id: t('suggestion.mention.morechannels'), defaultMessage: 'Other Channels' };
const PUBLIC = { key: 'publicChannels', id: t('suggestion.search.public'), defaultMessage: 'Public Channels' };
const PRIVATE = { key: 'privateChannels', id: t('suggestion.search.private'), defaultMessage: 'Private Channels' };
const DIRECT = { key: 'directAndGroupMessages', id: t('suggestion.search.direct'), defaultMessage: 'Direct Messages' };

/**
 * Joins both lists without duplicates, sorted by name, with those first that are called like the term. If the answer
 * belongs to an earlier term, only channels that match the current term are kept.
 */
export function mergeChannels(
  term: string,
  stored: readonly ChannelModel[],
  { answer, locale }: { answer: Answer<{ channels?: readonly ApiChannel[] }> | undefined; locale: string },
): Channel[] {
  // A blank at the end also calls for the check, even if the answer is for this very term. Stored
  // channels aren't checked here in either case.
  const mustHoldTerm = answer?.term !== term || hasTrailingSpaces(term);
  // Where both lists hold a channel with the same id, the stored one is kept.
  const further = (answer?.found.channels ?? []).filter(
    (channel) => !stored.some(({ id }) => id === channel.id) && (!mustHoldTerm || holds(channel, term)),
  );
  const { compare } = collator(locale);
  // Gives 0 for a channel called exactly like the term and 1 for others. For the term "town", the
  // channel "town" gets 0 and "old town" 1, and 0 - 1 puts "town" first although "old town" comes
  // earlier in the alphabet.
  const isOther = (channel: Channel) => Number(searchForm(displayNameOf(channel)) !== searchForm(term));
  // Sorting works on a new array, as the stored list is read-only. The name decides between
  // channels with equal display names, so their order doesn't depend on which list they came from.
  return [...stored, ...further].sort(
    (one, other) =>
      isOther(one) - isOther(other) ||
      compare(displayNameOf(one), displayNameOf(other)) ||
      compare(one.name, other.name),
  );
}

/** Returns the sections that have channels. Only the last one can show a spinner while a search is running. */
export function makeSections(
  channels: readonly Channel[],
  myChannelIds: ReadonlySet<string>,
  { isSearch, isSearching }: { isSearch: boolean; isSearching: boolean },
): Section<Channel>[] {
  const mine = channels.filter(({ id }) => myChannelIds.has(id));
  // In a search field, public channels are only listed if the user belongs to them, while private
  // ones and direct messages are taken from the whole list. Otherwise each channel lands in
  // exactly one of the two sections.
  const all = isSearch
    ? [
        { ...PUBLIC, data: mine.filter(({ type }) => type === General.OPEN_CHANNEL) },
        { ...PRIVATE, data: channels.filter(({ type }) => type === General.PRIVATE_CHANNEL) },
        { ...DIRECT, data: channels.filter(isDMorGM) },
      ]
    : [
        { ...MINE, data: mine },
        { ...OTHERS, data: channels.filter(({ id }) => !myChannelIds.has(id)) },
      ];
  const filled = all.filter(({ data }) => data.length);
  // An empty section is returned here on purpose: without any section, there would be no place for
  // the spinner.
  if (!filled.length && isSearching && !isSearch) return [{ ...OTHERS, data: [] }];
  // The last section is recognised by identity, which works because `filled` still holds the same
  // objects. With three sections, the values are true, true and false.
  return filled.map((section) => ({ ...section, hideLoadingIndicator: section !== filled.at(-1) }));
}

/**
 * Stored channels and those from the server spell this field differently.
 */
const displayNameOf = (channel: Channel) => ('displayName' in channel ? channel.displayName : channel.display_name);

/**
 * Either name is enough for a match, so a channel is also found by a name that its row doesn't
 * show.
 */
const holds = (channel: Channel, term: string) =>
  [channel.name, displayNameOf(channel)].some((name) => searchForm(name).includes(searchForm(term)));
