/*
 * Suggests channels for the typed term from two sources, the local database and the server. An
 * outer component decides whether the term is long enough, and an inner one runs both queries,
 * merges their results and draws the sections. Choosing a row replaces the part of the text before
 * the cursor with the completed mention.
 */
import { useCallback, useMemo } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet, View } from 'react-native';
import { type Observable, switchMap } from 'rxjs';
import { searchChannels } from '@/actions/remote/load_channels';
import { changeHead, type MentionListProps } from '@/components/autocomplete/list_props';
import { ROW_PADDING } from '@/components/autocomplete/SuggestionRow';
import { SuggestionSections } from '@/components/autocomplete/SuggestionSections';
import { completeChannelMention } from '@/components/autocomplete/terms';
import { useSuggestions } from '@/components/autocomplete/use_suggestions';
import { ChannelItem } from '@/components/channel/ChannelItem';
import { ChannelItemView } from '@/components/channel/ChannelItemView';
import { General } from '@/constants';
import { CHANNEL_MENTION_REGEX_DELAYED } from '@/constants/autocomplete';
import type { Database } from '@/database/objects/database';
import { queryChannelsForAutocomplete } from '@/database/queries/channel_search';
import { getUserById } from '@/database/queries/user';
import { useDatabase } from '@/hooks/database_context';
import { useServerUrl } from '@/hooks/server_context';
import { useRows } from '@/hooks/use_rows';
import { isDMorGM } from '@/utils/channel/channel';
import { getUserIdFromChannelName } from '@/utils/user/user';
import { type Channel, makeSections, mergeChannels } from './sections';

interface Props extends MentionListProps {
  searchedTeamId: string;
  currentUserId: string;
  myChannelIds: ReadonlySet<string>;
  /** Whether the server only searches for two or more characters. */
  isDelayed: boolean;
}

/** Suggests the stored channels at once, and adds those from the server when it has answered. */
export function ChannelMentionView(props: Props) {
  const { value, cursorPosition, isDelayed, isSearch } = props;
  // Only the text up to the cursor is tested, so what follows it can't make a term long enough. A
  // search field is exempt from the minimum.
  const isTooShort = isDelayed && !isSearch && !CHANNEL_MENTION_REGEX_DELAYED.test(value.slice(0, cursorPosition));
  // The hooks that query live in Channels. As it isn't rendered for a term that is too short,
  // neither the database nor the server is asked.
  return isTooShort ? null : <Channels {...props} />;
}

function Channels(props: Props) {
  const { term, isSearch, isLow, searchedTeamId: teamId, currentUserId, myChannelIds, onCountChange } = props;
  const { locale } = useIntl();
  const serverUrl = useServerUrl();
  const database = useDatabase();
  const stored = useStoredChannels(term, teamId, { isSearch });
  const { rows, isSearching, keepQuietAfter } = useSuggestions(term, {
    search: useCallback(
      (asked: string) => searchChannels(serverUrl, asked, { teamId, isSearch }),
      [serverUrl, teamId, isSearch],
    ),
    // Until the stored channels are loaded the list stays empty, even if the server was faster.
    // Merging needs them to leave out duplicates.
    arrange: (answer, { isSearching }) =>
      stored
        ? makeSections(mergeChannels(term, stored, { answer, locale }), myChannelIds, { isSearch, isSearching })
        : [],
    // An answer that came with an error isn't final, nor is one that arrives before the stored
    // channels.
    isFinal: ({ error }) => stored !== undefined && !error,
    isComplete: (name) => name.endsWith(' '), // as a chosen one is, when somebody returns to the field
  });

  const onPress = async (channel: Channel) => {
    const isDirect = channel.type === General.DM_CHANNEL;
    // For other channels this is false without a look at the database.
    const partner = isDirect && (await getUserById(database, getUserIdFromChannelName(currentUserId, channel.name)));
    const name = partner ? `@${partner.username}` : channel.name;
    changeHead(props, (head) => completeChannelMention(head, name, { isSearch }));
    keepQuietAfter(name.toLowerCase());
  };
  const renderItem = (channel: Channel) => {
    // Both kinds of rows share these props, so a change here affects direct messages and ordinary
    // channels alike.
    const row = { channel, onPress, isOnCenterBg: true, showChannelName: true, testID: ITEM_ID };
    // `ChannelItem` also reads the members from the database. Only direct and group messages need that.
    return (
      <View style={styles.row}>
        {isDMorGM(channel) ? <ChannelItem {...row} /> : <ChannelItemView {...row} currentUserId={currentUserId} />}
      </View>
    );
  };
  return (
    <SuggestionSections
      {...{ term, isLow, isSearching, renderItem, onCountChange }}
      sections={rows}
      testID="autocomplete.channel_mention.section_list"
    />
  );
}

const ITEM_ID = 'autocomplete.channel_mention_item';

/**
 * The current term arrives as the first entry of a list. switchMap ends the query for the earlier
 * term when a new one comes, so its rows can't replace the newer ones.
 */
function useStoredChannels(term: string, teamId: string, { isSearch }: { isSearch: boolean }) {
  const observeChannels = useCallback(
    (database: Database, terms: Observable<readonly string[]>) =>
      terms.pipe(
        switchMap(([newest = '']) => queryChannelsForAutocomplete(database, newest, { isSearch, teamId }).observe()),
      ),
    [isSearch, teamId],
  );
  // The memo keeps the same array as long as the term is the same. Without it, each render would
  // pass a new one.
  return useRows(
    useMemo(() => [term], [term]),
    observeChannels,
  );
}

const styles = StyleSheet.create({ row: { paddingHorizontal: ROW_PADDING } });
