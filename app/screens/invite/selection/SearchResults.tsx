/*
 * Lists whom the search term finds, and hands the picked entry to `onSelectItem`. The term goes
 * through a delaying hook to `search`, which asks the server and returns users, or the typed text
 * itself if it consists of addresses. An empty list shows either the error or a note that nobody
 * matches. After an error, a new connection starts the same search again. The exported component
 * wraps the view to supply the row settings and the current user's id from the database.
 */
import { keepsFocus } from '@platform/react_native/keeps_focus';
import { useMemo, useState } from 'react';
import { useIntl } from 'react-intl';
import { FlatList, Pressable, View } from 'react-native';
import { searchProfiles } from '@/actions/remote/user_list';
import { useMaxListHeight } from '@/components/autocomplete/use_max_list_height';
import { dimsOnPress } from '@/components/press_feedback';
import { UserItemView } from '@/components/user/UserItemView';
import { observeUserRowSettings, type UserRowSettings } from '@/components/user/user_row_settings';
import { columnMargin } from '@/constants/view';
import { observeCurrentUserId } from '@/database/queries/system';
import { useServerUrl } from '@/hooks/server_context';
import { useDelayedSearch } from '@/hooks/use_delayed_search';
import { useReconnection } from '@/hooks/use_reconnection';
import { withObservables } from '@/hooks/with_observables';
import { type Invitee, keyOf, readAddresses } from '@/screens/invite/send_invites';
import { TextItem } from '@/screens/invite/TextItem';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { getErrorMessage } from '@/utils/server/client_error';
import { changeOpacity } from '@/utils/theme/color';

/**
 * The parent gives only `term` and `onSelectItem`; the rest comes from `withObservables` and
 * reaches `UserItemView` through `settings`, `currentUserId` included.
 */
interface Props extends UserRowSettings {
  currentUserId: string;
  term: string;
  /**
   * A string is passed on as it was typed, and may hold several addresses. The receiver has to
   * split it.
   */
  onSelectItem: (invitee: Invitee) => void;
}

const SEARCH_DELAY_MS = 200;

function SearchResultsView({ term, onSelectItem, ...settings }: Props) {
  const styles = getStyleSheet(useTheme());
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const maxHeight = useMaxListHeight();
  const [tries, setTries] = useState(0);
  // `search` never reads `tries`. It is here so that a retry makes a new query object although the
  // text is the same.
  const query = useMemo(() => ({ text: term, tries }), [term, tries]);
  const { result, isSearching } = useDelayedSearch(query, ({ text }) => search(serverUrl, text), SEARCH_DELAY_MS);
  const { found = [], error } = result ?? {};
  // Does something only while the latest result has an error: `tries` goes from 0 to 1, say, and
  // the unchanged term is searched for again.
  useReconnection(() => error && setTries(tries + 1));
  // Without this, "No one found matching" would show before the answer is there. The return has to
  // stay below the hooks, which must run in the same order in each render.
  if (!found.length && isSearching) return null;

  const renderItem = ({ item }: { item: Invitee }) =>
    typeof item === 'string' ? (
      <Pressable role="button" onPress={() => onSelectItem(item)} style={dimsOnPress()}>
        <TextItem text={item} type="search_invite" />
      </Pressable>
    ) : (
      <UserItemView
        {...settings}
        containerStyle={styles.user}
        onUserPress={() => onSelectItem(item)}
        testID="invite.search_list_user_item"
        user={item}
      />
    );

  // With taps persisting, the first tap on a row picks it instead of merely closing the keyboard.
  // Dragging the list does close it.
  return (
    <View {...keepsFocus} style={[styles.frame, { maxHeight }]} testID="invite.search_list">
      <FlatList
        contentContainerStyle={styles.rows}
        data={found}
        initialNumToRender={15}
        keyboardDismissMode="on-drag"
        keyboardShouldPersistTaps="always"
        keyExtractor={keyOf}
        ListEmptyComponent={
          error ? (
            <TextItem text={getErrorMessage(error, intl)} type="search_failed" />
          ) : (
            <TextItem text={term} type="search_no_results" />
          )
        }
        renderItem={renderItem}
      />
    </View>
  );
}

/** Searches for the term, and lists the results. */
export const SearchResults = withObservables([], ({ database }) => ({
  ...observeUserRowSettings(database),
  currentUserId: observeCurrentUserId(database),
}))(SearchResultsView);

/** Finds users. If there are none and the text is an e-mail address or a list of them, the text itself is the result. */
async function search(serverUrl: string, text: string): Promise<{ found: Invitee[]; error?: Error }> {
  // Only the server gets the text in lower case. An address offered below keeps the spelling that
  // was typed.
  const { data = [], error } = await searchProfiles(serverUrl, text.toLowerCase());
  return { found: !data.length && readAddresses(text).length ? [text.trim()] : data, error };
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  frame: {
    backgroundColor: centerChannelBg,
    borderColor: changeOpacity(centerChannelColor, 0.2),
    borderRadius: 4,
    borderWidth: 1,
    boxShadow: '0 4px 8px rgba(0, 0, 0, 0.16)',
    marginBottom: 12,
    marginHorizontal: columnMargin(20),
    overflow: 'hidden',
  },
  rows: { paddingHorizontal: 16, paddingVertical: 'min(8px, 1.25vh)' },
  user: { paddingBottom: 0, paddingTop: 0 },
}));
