import { isOpenedByEnter } from '@platform/react_native/key_focus';
import { useEffect, useMemo, useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet, View } from 'react-native';
import { BehaviorSubject, distinctUntilChanged, map, type Observable } from 'rxjs';
import { searchAllChannels } from '@/actions/remote/load_channels';
import { searchProfiles } from '@/actions/remote/user_list';
import { Loading } from '@/components/Loading';
import { ServerLoadError } from '@/components/ServerLoadError';
import { FoundCount } from '@/components/search/FoundCount';
import { NoResultsWithTerm } from '@/components/search/NoResultsWithTerm';
import { General } from '@/constants';
import type { Database } from '@/database/objects/database';
import { observeConfigBooleanValue, observeConfigValue } from '@/database/queries/config';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { observeCurrentTeamId } from '@/database/queries/system';
import { observeTeammateNameDisplay } from '@/database/queries/user';
import { useServerUrl } from '@/hooks/server_context';
import { useDelayedSearch } from '@/hooks/use_delayed_search';
import { useReconnection } from '@/hooks/use_reconnection';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import type { ApiChannel } from '@/types/channel';
import { type Found, MAX_RESULTS, observeFound, observeTeamNames } from './found';
import { ResultList } from './ResultList';
import { resultRows } from './result_rows';
import { useOpenRow } from './use_open_row';

interface Props {
  term: string;
  /** Whether Enter was pressed for this term: the first result then opens, as soon as there is one. */
  isEntered: boolean;
  onEnterDone: () => void;
  close: () => Promise<void>;
  keyboardOverlap: number;
  /** Called when a request to the server begins or ends. */
  onLoading: (isLoading: boolean) => void;
}

/**
 * The results for the term: those from the store first, then those from the server. That is always asked for people, and
 * for channels if there are too few, or none with that name.
 */
export function FilteredList(props: Props) {
  const { term } = props;
  const [terms] = useState(() => new BehaviorSubject(term));
  useEffect(() => terms.next(term), [terms, term]);
  return <ObservingList {...props} terms={terms} />;
}

interface ViewProps extends Props {
  found: Found;
  currentTeamId: string;
  isCRTEnabled: boolean;
  restrictDirectMessage: boolean;
  showsArchived: boolean;
  /** The names of all teams that the user belongs to, by id. */
  teamNames: ReadonlyMap<string, string>;
  teammateNameDisplay: string;
}

function FilteredListView({ term, close, keyboardOverlap, onLoading, found, ...props }: ViewProps) {
  const { currentTeamId, isCRTEnabled, isEntered, onEnterDone, showsArchived, teamNames, teammateNameDisplay } = props;
  const { formatMessage, locale } = useIntl();
  const { fromServer, error, isSearching, retry } = useServerSearch(term, found, props);
  const [isOpening, setOpening] = useState(false);
  const onPress = useOpenRow({ close, teammateNameDisplay, onWaiting: setOpening });

  const isLoading = isSearching || isOpening;
  useEffect(() => {
    onLoading(isLoading);
    return () => onLoading(false);
  }, [onLoading, isLoading]);

  const threads = isCRTEnabled ? formatMessage({ id: t('threads'), defaultMessage: 'Threads' }) : undefined;
  const teamIds = new Set(teamNames.keys());
  const view = { term, threads, teamIds, currentTeamId, showsArchived, locale, teammateNameDisplay };
  const rows = resultRows(found, fromServer, view);
  const first = found.term === term ? rows[0] : undefined; // the store may still be searching for an earlier term
  useEffect(() => {
    if (!isEntered || !first) return;
    onEnterDone();
    if (isOpenedByEnter()) onPress(first); // that of a soft keyboard only closes it
  });
  if (!rows.length) {
    const outcome = error ? (
      <ServerLoadError isOnCenterBg error={error} onRetry={retry} />
    ) : (
      <NoResultsWithTerm term={term} />
    );
    return (
      <View style={[styles.empty, { paddingBottom: keyboardOverlap }]}>
        {isSearching ? <Loading size="large" themeColor="buttonBg" /> : outcome}
      </View>
    );
  }
  return (
    <>
      <FoundCount count={rows.length} />
      <ResultList
        keyboardOverlap={keyboardOverlap}
        onPress={onPress}
        rows={rows}
        term={term}
        testID="find_channels.filtered_list"
      />
    </>
  );
}

type Settings = Pick<ViewProps, 'currentTeamId' | 'restrictDirectMessage'>;

/** Searches on the server. Users that it finds are stored, so they appear among the results from the store. */
function useServerSearch(term: string, found: Found, { currentTeamId, restrictDirectMessage }: Settings) {
  const serverUrl = useServerUrl();
  const [tries, setTries] = useState(0);
  const query = useMemo(() => ({ newest: term, tries }), [term, tries]);
  const { result, isSearching } = useDelayedSearch(query, async ({ newest }) => {
    const isForPeople = newest.startsWith('@');
    const name = newest.slice(isForPeople ? 1 : 0).toLowerCase();
    const channelsCount = found.channelsMatchStart.length + found.channelsMatch.length;
    // One letter stands in most names: on a big server, the answer would hold thousands of channels.
    const isSpecific = found.channelsNamed.length > 0 || name.length === 1;
    const hasEnough = isSpecific && channelsCount + found.usersMatchStart.length >= MAX_RESULTS;

    const options = { allow_inactive: true, ...(restrictDirectMessage && { team_id: currentTeamId }) };
    const [channels, people] = await Promise.all([
      !isForPeople && !hasEnough ? searchAllChannels(serverUrl, name, { archivedOnly: true }) : undefined,
      name ? searchProfiles(serverUrl, name, { ...options }) : undefined,
    ]);
    return { fromServer: channels?.channels, error: channels?.error ?? people?.error };
  });
  const retry = () => setTries(tries + 1);
  useReconnection(() => result?.error && retry()); // also when the store had matches, so that no error shows
  return { fromServer: result?.fromServer ?? NONE, error: result?.error, isSearching, retry };
}

const NONE: readonly ApiChannel[] = [];

const styles = StyleSheet.create({ empty: { flex: 1, justifyContent: 'center' } });

const ObservingList = withObservables(
  ['terms'],
  ({ database, terms }: { database: Database; terms: Observable<string> }) => ({
    found: observeFound(database, terms),
    currentTeamId: observeCurrentTeamId(database).pipe(distinctUntilChanged()),
    isCRTEnabled: observeIsCRTEnabled(database),
    restrictDirectMessage: observeConfigValue(database, 'RestrictDirectMessage').pipe(
      map((value) => value !== General.RESTRICT_DIRECT_MESSAGE_ANY),
      distinctUntilChanged(),
    ),
    showsArchived: observeConfigBooleanValue(database, 'ExperimentalViewArchivedChannels'),
    teamNames: observeTeamNames(database),
    teammateNameDisplay: observeTeammateNameDisplay(database),
  }),
)(FilteredListView);
