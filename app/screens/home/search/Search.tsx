/*
 * Joins the search field, the choice of a team and the results into one tab. `useSearch` holds the
 * search, `useSearchField` the text and the focus, and `useSearchHeader` the header that moves
 * with the content. Submitted words, recent searches, hashtags and a change of team after a search
 * all go through `field.run`, which brings the field in line before it starts the search.
 * `searched` decides what is shown: `Initial` while it is undefined, `SearchOutcome` after that,
 * with suggestions above either while the field has the focus.
 */
import { useTab } from '@platform/navigation/Tabs';
import { getLastKeyed } from '@platform/react_native/key_focus';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import Animated from 'react-native-reanimated';
import { NavHeader } from '@/components/header/NavHeader';
import type { SearchBarHandle } from '@/components/search/SearchBar';
import { type TabType, TabTypes } from '@/constants/search_tabs';
import { ALL_TEAMS_ID } from '@/constants/team';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observeCurrentTeamId } from '@/database/queries/system';
import { observeSortedJoinedTeams } from '@/database/queries/team';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { belowLargeHeader, TabFrame } from '@/screens/home/TabFrame';
import { FileFilters } from '@/utils/file/file';
import { Initial } from './initial/Initial';
import type { SearchModifier } from './initial/Modifiers';
import { SearchOutcome } from './results/SearchOutcome';
import { SearchSuggestions } from './SearchSuggestions';
import { appendTerm, removeChannelAndUserFiltersFromString } from './search_text';
import type { TeamPickerProps } from './TeamPicker';
import { type Search as SearchState, useSearch } from './use_search';
import { useSearchHeader } from './use_search_header';

function SearchScreen({ teamId: firstTeamId, ...teams }: Omit<TeamPickerProps, 'setTeamId'>) {
  const { formatMessage } = useIntl();
  const search = useSearch(firstTeamId);
  const { searched } = search;
  // False before the first search, and when the searched team is no longer among the user's teams.
  // `search.teamId` is used then. If t1 was searched and t2 becomes current, `teamId` stays t1.
  const mayGoOn = searched?.teamId === ALL_TEAMS_ID || teams.teams.some(({ id }) => id === searched?.teamId);
  // What was found stays while another team becomes the current one, and the next words are searched where it was found.
  const teamId = searched && mayGoOn ? searched.teamId : search.teamId;
  const field = useSearchField(search, teamId);
  const header = useSearchHeader({ isSearching: searched !== undefined, isFieldFocused: field.isFocused });
  // Kept here because `SearchOutcome` is unmounted when the search is cleared. The next results
  // open on the same tab.
  const [tab, setTab] = useState<TabType>(TabTypes.MESSAGES);
  // Passes no team, so the one kept for typed words above plays no part, and drops a file filter
  // that was chosen for other words.
  useSearchTerm((term) => field.run(term, { filter: FileFilters.ALL }));

  function chooseTeam(id: string) {
    search.setTeamId(id);
    // Searches again for the words of the shown results, not for what was typed since. The new
    // team is passed along because `teamId` is still the earlier one in this render. Filters by
    // user and channel go first: "boat from:ann" becomes "boat".
    if (searched !== undefined) return field.run(removeChannelAndUserFiltersFromString(searched.text), { teamId: id });
    field.setText(removeChannelAndUserFiltersFromString(field.text));
  }

  const picker = { ...teams, teamId, setTeamId: chooseTeam };
  return (
    <>
      <TabFrame
        header={
          <NavHeader
            {...field.props}
            hasSearch
            isLargeTitle
            showBackButton={false}
            title={formatMessage({ id: t('screen.search.title'), defaultMessage: 'Search' })}
            placeholder={formatMessage({
              id: t('screen.search.placeholder'),
              defaultMessage: 'Search messages & files',
            })}
            hideHeader={header.hideHeader}
            lockValue={header.lockValue}
            scrollValue={header.scrollValue}
          />
        }
        headerHeight={header.headerHeight}
        lockValue={header.lockValue}
        testID="search_messages.screen"
      >
        {searched === undefined ? (
          <Animated.ScrollView
            ref={header.scrollRef}
            contentContainerStyle={belowLargeHeader(header)}
            keyboardDismissMode="interactive"
            keyboardShouldPersistTaps="always"
            onScroll={header.onScroll}
            scrollEventThrottle={16}
            testID="search_messages.initial"
          >
            <Initial {...picker} onInsert={field.insert} setRecentValue={field.run} />
          </Animated.ScrollView>
        ) : (
          <SearchOutcome {...{ search, picker }} selectedTab={tab} onTabSelect={setTab} top={header.lockValue} />
        )}
      </TabFrame>
      {field.isFocused && (
        <SearchSuggestions value={field.text} updateValue={field.setText} teamId={teamId} header={header} />
      )}
    </>
  );
}

/** The second tab: searches for messages and files in one team or in all. */
export const Search = withObservables([], ({ database }) => ({
  teamId: observeCurrentTeamId(database),
  teams: observeSortedJoinedTeams(database),
  crossTeamSearchEnabled: observeConfigBooleanValue(database, 'FeatureFlagExperimentalCrossTeamSearch'),
}))(SearchScreen);

function useSearchField(search: SearchState, teamId: string) {
  const ref = useRef<SearchBarHandle>(null);
  const [text, setText] = useState('');
  const [isFocused, setFocused] = useState(false);

  // Giving up the focus also takes the suggestions away. The text is set as well, since `next` may
  // come from a hashtag or a recent search and not from the field.
  const run: SearchState['start'] = (next, changes) => {
    ref.current?.blur();
    setText(next);
    search.start(next, changes);
  };

  function leave() {
    // After a key the field keeps the focus: "Clear" has gone, and the focus would fall to the page.
    if (!getLastKeyed()) ref.current?.blur();
    search.reset();
  }

  function insert({ term, cursorPosition = 0 }: SearchModifier) {
    const next = appendTerm(text, term);
    // The position counts back from the end: "sail" with `""` gives `sail ""`, and 7 - 1 puts the
    // caret at 6. Without a position it stands at the end.
    const caret = next.length + cursorPosition;
    setText(next);
    ref.current?.focus(); // an iPhone brings up the keyboard only within the press
    // The new text is in the field only after the next render. Set at once, position 6 would lie
    // beyond the 4 characters of "sail".
    requestAnimationFrame(() => ref.current?.setCaretPosition(caret, caret));
  }

  const props = {
    ref,
    value: text,
    onChangeText: setText,
    // Also called for the Enter key of a hardware keyboard.
    onSubmitEditing: () => run(text, { teamId }),
    onFocus: () => setFocused(true),
    onBlur: () => setFocused(false),
    onClear: leave,
    onCancel: leave,
  };
  return { text, setText, isFocused, run, insert, props };
}

/** Calls `onTerm` when a hashtag was pressed. Each press creates new `params`, also for the same hashtag. */
function useSearchTerm(onTerm: (term: string) => void) {
  const { params } = useTab();
  // Sees the `onTerm` of the latest render without being a dependency. As a dependency, that
  // function would repeat the search on each render, because it is always a new one.
  const tell = useEffectEvent(onTerm);
  useEffect(() => {
    if (typeof params?.searchTerm === 'string' && params.searchTerm) tell(params.searchTerm);
  }, [params]);
}
