/*
 * Loads the time zones that the server supports and lets the user search them and pick one. The
 * outer component owns the search term and makes sure that a single result is reported before the
 * screen closes. The inner one goes from loading to an error with a retry, to no matches or to the
 * list. The list renders a window of rows at computed positions, which lets it open at a zone far
 * down.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { FlatList, StyleSheet, View } from 'react-native';
import { getAllSupportedTimezones } from '@/actions/remote/profile';
import { Loading } from '@/components/Loading';
import { ServerLoadError } from '@/components/ServerLoadError';
import { NoResultsWithTerm } from '@/components/search/NoResultsWithTerm';
import { SearchBar } from '@/components/search/SearchBar';
import { useSafeAreaInsets, useTextScale } from '@/hooks/device';
import { useAndroidHardwareBackHandler } from '@/hooks/navigation';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';
import { getKeyboardAppearanceFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { searchForm } from '@/utils/text/latinise';
import { getTimezoneRegion } from '@/utils/user/user';
import { ROW_HEIGHT, TimezoneRow } from './TimezoneRow';

interface Props {
  componentId: string;
  currentTimezone: string;
  /** Called once with the selected time zone. The device's back button selects the current one. */
  onBack: (timezone: string) => void;
}

export function SelectTimezones({ componentId, currentTimezone, onBack }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const { left, right } = useSafeAreaInsets();
  // The search bar keeps the text as typed, while the list gets it trimmed, so spaces alone do not
  // count as a search.
  const [term, setTerm] = useState('');
  // A ref and not state, because it has to change at once: a second press may come before the next
  // render.
  const hasPicked = useRef(false);
  const pick = (timezone: string) => {
    if (hasPicked.current) return;
    hasPicked.current = true;
    onBack(timezone);
    void popTopScreen(componentId);
  };
  // Takes the same path as a press on a row, so after a pick it does nothing more.
  useAndroidHardwareBackHandler(componentId, () => pick(currentTimezone));
  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={[styles.screen, { paddingLeft: left, paddingRight: right }]}
    >
      <SearchBar
        autoCapitalize="none"
        containerStyle={styles.search}
        keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
        onChangeText={setTerm}
        placeholder={formatMessage({ id: t('search_bar.search.placeholder'), defaultMessage: 'Search timezone' })}
        value={term}
      />
      <Timezones currentTimezone={currentTimezone} onPick={pick} term={term.trim()} />
    </View>
  );
}

interface ListProps {
  currentTimezone: string;
  term: string;
  onPick: (timezone: string) => void;
}

function Timezones({ currentTimezone, term, onPick }: ListProps) {
  const { bottom } = useSafeAreaInsets();
  // Has to equal the real height of a row, since positions are calculated from it and not
  // measured: the row at index 300 is taken to begin at 300 times this. Larger text makes the rows
  // taller, hence the scale.
  const length = ROW_HEIGHT * useTextScale();
  const { timezones, load } = useSupportedTimezones();
  if (!timezones) return <Loading containerStyle={styles.loading} size="large" />;
  // Every server has time zones, so an empty list means that the request has failed.
  if (!timezones.length) return <ServerLoadError isOnCenterBg onRetry={load} />;
  // An empty term is contained in every name, so the full list remains when nothing is searched.
  const found = timezones.filter((timezone) => matches(timezone, searchForm(term)));
  if (!found.length) return <NoResultsWithTerm term={term} />;
  // `initialScrollIndex` counts only on mounting, which is another reason for the key. A current
  // zone that is not in the list has index -1, and `Math.max` turns that into the top. Taps
  // persist so that a row can be picked while the keyboard is open.
  return (
    <FlatList
      key={term} // each search begins at the top
      contentContainerStyle={{ paddingBottom: bottom }}
      data={found}
      getItemLayout={(_, index) => ({ index, length, offset: length * index })}
      initialNumToRender={20}
      initialScrollIndex={term ? 0 : Math.max(0, found.indexOf(currentTimezone))}
      keyboardDismissMode="on-drag"
      keyboardShouldPersistTaps="always"
      keyExtractor={(timezone) => timezone}
      renderItem={({ item }) => (
        <TimezoneRow isSelected={item === currentTimezone} onPressTimezone={onPick} timezone={item} />
      )}
      role="radiogroup"
      windowSize={5}
    />
  );
}

/**
 * Compares the full name and the region, both in the same search form as the term, so that
 * 'America' as well as 'new york' finds America/New_York.
 */
const matches = (timezone: string, term: string) =>
  [timezone, getTimezoneRegion(timezone)].some((name) => searchForm(name).includes(term));

/** Undefined while the list is loading; empty if that has failed. */
function useSupportedTimezones() {
  const serverUrl = useServerUrl();
  const [timezones, setTimezones] = useState<string[]>();
  const load = useCallback(async () => {
    // Clears an earlier failure, so that a retry shows the loading view instead of the old error.
    setTimezones(undefined);
    setTimezones(await getAllSupportedTimezones(serverUrl));
  }, [serverUrl]);
  // Runs on mounting and when the server changes, as `load` is a new function only then.
  useEffect(() => void load(), [load]);
  return { timezones, load };
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  search: { marginBottom: 8, marginHorizontal: 20, marginTop: 20 },
  loading: { alignItems: 'center', flex: 1, justifyContent: 'center' },
});
