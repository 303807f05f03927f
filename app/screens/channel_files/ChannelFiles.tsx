/*
 * Lists the files of one channel, with a search field and a filter by file type. Both controls
 * change one query, kept in `useFileSearch`, and each change starts a search whose result decides
 * between the spinner, the list and an error with a retry. The channel, the clock and the download
 * settings are observed in the database, so the screen follows their changes while it is open. If
 * the channel is missing there, the screen removes itself.
 */
import { useEffect, useMemo, useState } from 'react';
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { searchFiles } from '@/actions/remote/search';
import { FileFilterButton, FilterData } from '@/components/file/results/FileFilterButton';
import { FileResults } from '@/components/file/results/FileResults';
import { FormattedText } from '@/components/formatted/FormattedText';
import { Loading } from '@/components/Loading';
import { ServerLoadError } from '@/components/ServerLoadError';
import { SearchBar } from '@/components/search/SearchBar';
import type { ChannelModel } from '@/database/models/channel';
import { observeChannel } from '@/database/queries/channel';
import { observeCanDownloadFiles, observeConfigBooleanValue } from '@/database/queries/config';
import { observeClock } from '@/database/queries/user';
import { useSafeAreaInsets } from '@/hooks/device';
import { useServerUrl } from '@/hooks/server_context';
import { useChannelSubtitle } from '@/hooks/use_channel_subtitle';
import { useDelayedSearch } from '@/hooks/use_delayed_search';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { type FileFilter, FileFilters, filterFileExtensions } from '@/utils/file/file';
import { changeOpacity } from '@/utils/theme/color';
import type { Clock } from '@/utils/time/time_text';

const RECENT = { id: t('screen.channel_files.header.recent_files'), defaultMessage: 'Recent Files' };
const FILTER = { id: t('screen.channel_files.results.filter.title'), defaultMessage: 'Filter by file type' };

interface Props {
  componentId: string;
  channel?: ChannelModel;
  clock: Clock;
  canDownloadFiles: boolean;
  publicLinkEnabled: boolean;
}

/**
 * `reader` gathers the clock and the two settings, which the view hands on to the results
 * untouched.
 */
function ChannelFilesView({ componentId, channel, ...reader }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const { bottom, left, right } = useSafeAreaInsets();
  const { query, change, result, isLoading } = useFileSearch(channel);
  // Memoized so that the results get the same array at each render until the channel changes.
  const fileChannels = useMemo(() => (channel ? [channel] : []), [channel]);
  // Besides the heading, this affects the empty list, which has a different text when a filter is
  // on.
  const isFilterEnabled = query.filter !== FileFilters.ALL;
  useChannelSubtitle(componentId, channel?.id);

  useEffect(() => {
    // There is nothing to list without the channel's record, for instance when it vanishes while
    // the screen is open.
    if (!channel) void popTopScreen(componentId);
  }, [channel, componentId]);

  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={{ flex: 1, marginBottom: bottom, marginLeft: left, marginRight: right }}
    >
      <SearchBar
        autoCapitalize="none"
        containerStyle={styles.searchBar}
        onCancel={() => change({ isQuiet: true })}
        onChangeText={(text) => text !== query.text && change({ text })}
        placeholderTextColor={changeOpacity(theme.centerChannelColor, 0.5)}
        value={query.text}
      />
      <View style={styles.header}>
        <FormattedText
          {...(isFilterEnabled ? FilterData[query.filter] : RECENT)}
          role="heading"
          aria-level={2}
          style={styles.title}
        />
        <FileFilterButton
          title={formatMessage(FILTER)}
          selectedFilter={query.filter}
          onFilterChanged={(filter) => change({ filter })}
        />
      </View>
      {isLoading || !result ? (
        <Loading containerStyle={styles.loading} size="large" />
      ) : result.files ? (
        <FileResults
          {...reader}
          {...{ fileChannels, isFilterEnabled }}
          fileInfos={result.files}
          isChannelFiles
          searchValue={result.text}
        />
      ) : (
        <ServerLoadError isOnCenterBg onRetry={() => change({})} />
      )}
    </View>
  );
}

/**
 * The caller gives only the ids of the channel and of the screen; the other props come from these
 * observables.
 */
export const ChannelFiles = withObservables(['channelId'], ({ database, channelId }) => ({
  channel: observeChannel(database, channelId),
  clock: observeClock(database),
  canDownloadFiles: observeCanDownloadFiles(database),
  publicLinkEnabled: observeConfigBooleanValue(database, 'EnablePublicLink'),
}))(ChannelFilesView);

/**
 * Text and filter live in one object, so a change of either searches with the current value of the
 * other.
 */
interface Query {
  text: string;
  filter: FileFilter;
  /** Whether the current files stay on screen until the new ones are there. */
  isQuiet?: boolean;
}

/** Searches again whenever `query` is set, even to equal values. A result without `files` is a failure. */
function useFileSearch(channel?: ChannelModel) {
  const serverUrl = useServerUrl();
  // This first query already runs a search, so the recent files load without any input.
  const [query, setQuery] = useState<Query>({ text: '', filter: FileFilters.ALL });
  const { result, isSearching } = useDelayedSearch(query, async ({ text, filter }) => {
    // Empty parts are dropped, so no stray spaces remain. In channel c1 the text "plan" with the
    // filter for presentations gives "channel:c1 plan ext:ppt ext:pptx ext:odp".
    const terms = [`channel:${channel?.id}`, text, filterFileExtensions(filter)].filter(Boolean).join(' ');
    // The text is returned with the files because the field may have moved on by then, and the
    // list must be given the text it was found with. Without a channel no request is sent and
    // `files` stays undefined.
    return { text, files: channel && (await searchFiles(serverUrl, channel.teamId, { terms, channel })).files };
  });
  // `isQuiet` is reset before the changes are applied, so it holds for a single change only. An
  // empty change still creates a new object, which is how the retry searches again with the same
  // text and filter.
  const change = (changes: Partial<Query>) => setQuery((old) => ({ ...old, isQuiet: false, ...changes }));
  // A quiet search hides the spinner only when there is something to show: the view also displays
  // it while there is no result at all.
  return { query, change, result, isLoading: isSearching && !query.isQuiet };
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  searchBar: { marginHorizontal: 20, marginTop: 20 },
  header: { alignItems: 'center', flexDirection: 'row', paddingHorizontal: 20, paddingTop: 20 },
  title: { ...typography('Heading', 400), color: centerChannelColor, flex: 1 },
  loading: { flex: 1, justifyContent: 'center' },
}));
