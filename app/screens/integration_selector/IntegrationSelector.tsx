/*
 * Shows a searchable list of users, channels or options and hands the user's pick to
 * `handleSelect`. The search term lives in the screen and goes down to one of three list
 * components, chosen by `dataSource`, which turns it into items. With a single pick, a press
 * reports the item and closes the screen at once. With several, presses go to `toggle` of
 * `useSelection`, whose map feeds both the chips above the list and the marks in it, and the
 * button in the top bar reports the map's values.
 */
import { type ReactElement, useCallback, useMemo, useState } from 'react';
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { fetchProfiles, searchProfiles } from '@/actions/remote/user_list';
import type { SelectableItem } from '@/components/form/selected_items';
import { ServerLoadError } from '@/components/ServerLoadError';
import { SearchBar } from '@/components/search/SearchBar';
import { ServerUserList } from '@/components/user_list/ServerUserList';
import { General, View as ViewConstants } from '@/constants';
import { observeCurrentTeamId, observeCurrentUserId } from '@/database/queries/system';
import { useAndroidHardwareBackHandler, useTopBarAction } from '@/hooks/navigation';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';
import { getKeyboardAppearanceFromTheme, makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { DialogOption } from '@/types/integration';
import type { ApiUser } from '@/types/user';
import { filterOptions } from '@/utils/integration/integration';
import { ItemList } from './ItemList';
import { SelectedItems } from './SelectedItems';
import { useSelection } from './selected_items';
import { type GetOptions, useChannels, useOptions } from './use_items';

interface Props {
  componentId: string;
  /** "users", "channels" or "dynamic". Without a source, the user picks from `options`. */
  dataSource?: string;
  /** The team whose channels are offered. By default it is the current one. */
  teamId?: string;
  options?: readonly DialogOption[];
  /**
   * Asked with an empty term when the list opens, and with the lower-case search term later. What
   * it finds is added to the options already known.
   */
  getDynamicOptions?: GetOptions;
  /** Whether several can be picked. A button in the top bar then finishes the selection. */
  isMultiselect?: boolean;
  /** The current value of the field. */
  selected?: string | readonly string[];
  /** Called with what was picked; a list with `isMultiselect`. Not called if the user goes back. */
  handleSelect: (picked: SelectableItem | SelectableItem[]) => void;
  currentTeamId: string;
  currentUserId: string;
}

const { DATA_SOURCE_CHANNELS, DATA_SOURCE_USERS } = ViewConstants;

/** The screen on which the user picks the value of a select field. */
function IntegrationSelectorView({ componentId, handleSelect, isMultiselect = false, ...props }: Props) {
  const { dataSource, selected } = props;
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const [term, setTerm] = useState('');
  // Memoized so that the array stays the same while the user types. A field without options gets
  // an empty list, so the code below needs no check for undefined.
  const options = useMemo(() => filterOptions(props.options) ?? [], [props.options]);
  // For a single pick the current value is left out on purpose: the selection stays empty, no
  // names are looked up and no chips appear. The hook still has to run, because hooks can't depend
  // on a condition.
  const { selection, toggle } = useSelection({ dataSource, options, selected: isMultiselect ? selected : [] });

  // Also serves the Android back button, so going back closes the screen without a call of
  // `handleSelect`.
  const close = useCallback(() => void popTopScreen(componentId), [componentId]);
  const finish = (picked: SelectableItem | SelectableItem[]) => {
    handleSelect(picked);
    close();
  };
  useAndroidHardwareBackHandler(componentId, close);
  // A map keeps the order of insertion, so the items are reported in the order in which they were
  // picked. If nothing is selected, the report is an empty array, not undefined.
  useDoneButton(componentId, () => finish([...selection.values()]), { isShown: isMultiselect });

  // `options` must come after the spread, so that the filtered list replaces the raw one.
  // `onPress` and `selection` belong together: with `toggle` the rows get a map and show their
  // state, with `finish` they get undefined and act as plain buttons.
  const listProps = {
    ...props,
    onPress: isMultiselect ? toggle : finish,
    options,
    selection: isMultiselect ? selection : undefined,
    term,
  };
  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)} style={styles.screen}>
      <View style={styles.searchBar} testID="integration_selector.screen">
        <SearchBar
          autoCapitalize="none"
          keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
          onChangeText={setTerm}
          placeholder={formatMessage({ id: t('search_bar.search'), defaultMessage: 'Search' })}
          testID="selector.search_bar"
          value={term}
        />
      </View>
      <SelectedItems items={isMultiselect ? [...selection.values()] : []} onRemove={toggle} />
      {listFor(dataSource, listProps)}
    </View>
  );
}

interface ListProps extends Pick<Props, 'teamId' | 'currentTeamId' | 'currentUserId' | 'getDynamicOptions'> {
  options: readonly DialogOption[];
  onPress: (item: SelectableItem) => void;
  selection?: ReadonlyMap<string, SelectableItem>;
  term: string;
}

/**
 * Picks a component rather than a hook, so the requests of one source never start for another.
 * Anything but users and channels, such as "dynamic" or no source, ends up at `Options`.
 */
function listFor(dataSource: string | undefined, props: ListProps): ReactElement {
  if (dataSource === DATA_SOURCE_USERS) return <Users {...props} />;
  return dataSource === DATA_SOURCE_CHANNELS ? <Channels {...props} /> : <Options {...props} />;
}

/**
 * Leaves paging and searching to `ServerUserList` and only supplies the two requests.
 * `maxSelected` is the same limit at which `toggle` in `useSelection` refuses another user, so the
 * two have to change together.
 */
function Users({ currentUserId, onPress, selection, term }: ListProps) {
  const serverUrl = useServerUrl();
  // Turns the map into a plain object of items by id. Without a selection the object is empty.
  const selectedIds = useMemo(() => Object.fromEntries(selection ?? []), [selection]);
  return (
    <ServerUserList
      createFilter={putFirstWhoBeginWith}
      currentUserId={currentUserId}
      fetchFunction={async (page) => (await fetchProfiles(serverUrl, { page })).users}
      handleSelectProfile={onPress}
      maxSelected={General.MAX_USERS_IN_GM}
      renderFailure={(retry) => <ServerLoadError isOnCenterBg onRetry={retry} />}
      searchFunction={async (searched) =>
        (await searchProfiles(serverUrl, searched.toLowerCase(), { allow_inactive: false })).data
      }
      selectedIds={selectedIds}
      term={term}
      testID="integration_selector.user_list"
      tutorialWatched
    />
  );
}

/**
 * Sorts users into two groups by a side effect: one whose name begins with the term is pushed to
 * `exactMatches` and refused by the filter, so it isn't listed twice. With the term "cat",
 * "catfish" is pushed and gives false, while "bobcat" gives true and stays where it was.
 */
const putFirstWhoBeginWith = (exactMatches: ApiUser[], term: string) => (user: ApiUser) => {
  if (!user.username.startsWith(term)) return true;
  exactMatches.push(user);
  return false;
};

/**
 * The default for `teamId` applies only if the field names no team. The result of `useChannels` is
 * spread after the other props, so its items and loading state are the ones that count.
 */
function Channels({ currentTeamId, teamId = currentTeamId, term, ...props }: ListProps) {
  const loadingText = useIntl().formatMessage(LOADING_CHANNELS);
  return <ItemList {...props} {...useChannels(teamId, term)} loadingText={loadingText} saysNothing />;
}

/**
 * An empty list says that nothing was found only once there is a term. Before that, a field
 * without options just stays blank.
 */
function Options({ getDynamicOptions, options, term, ...props }: ListProps) {
  const loadingText = useIntl().formatMessage(LOADING_OPTIONS);
  const list = useOptions(options, getDynamicOptions, term);
  return <ItemList {...props} {...list} loadingText={loadingText} saysNothing={term !== ''} />;
}

const LOADING_CHANNELS = {
  id: t('mobile.integration_selector.loading_channels'),
  defaultMessage: 'Loading channels...',
};
const LOADING_OPTIONS = { id: t('mobile.integration_selector.loading_options'), defaultMessage: 'Loading options...' };

const DONE = 'submit-integration-selector-multiselect';

/**
 * Called on every render, even for a single pick, because a hook can't be skipped. `isShown`
 * decides whether there is a button.
 */
function useDoneButton(componentId: string, onPress: () => void, { isShown }: { isShown: boolean }) {
  const text = useIntl().formatMessage({ id: t('integration_selector.multiselect.submit'), defaultMessage: 'Done' });
  const testID = 'integration_selector.multiselect.submit.button';
  useTopBarAction(componentId, { id: DONE, testID, text, isShown, onPress });
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  screen: { backgroundColor: centerChannelBg, flex: 1 },
  searchBar: { marginHorizontal: 12, marginVertical: 12 },
}));

/**
 * Adds the ids of the current team and user from the database, so whoever opens the screen passes
 * only the other props.
 */
export const IntegrationSelector = withObservables([], ({ database }) => ({
  currentTeamId: observeCurrentTeamId(database),
  currentUserId: observeCurrentUserId(database),
}))(IntegrationSelectorView);
