import { Platform } from '@platform/react_native/platform';
import { useIntl } from 'react-intl';
import { FlatList, Text, View } from 'react-native';
import { Loading } from '@/components/Loading';
import { ServerLoadError } from '@/components/ServerLoadError';
import { NoResultsWithTerm } from '@/components/search/NoResultsWithTerm';
import { COLUMN } from '@/constants/view';
import { useKeyboardHeight } from '@/hooks/keyboard';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiChannel } from '@/types/channel';
import { changeOpacity } from '@/utils/theme/color';
import { ChannelListRow } from './ChannelListRow';

interface Props {
  channels: readonly ApiChannel[];
  onSelectChannel: (channel: ApiChannel) => void;
  /** Called when the user scrolls near the end of the list. */
  loadMore?: () => void;
  isLoading: boolean;
  /** Whether the last request has failed. */
  hasFailed: boolean;
  retry: () => void;
  /** The text of the search that the channels are results of. */
  term: string;
}

export function ChannelList({ channels, onSelectChannel, loadMore, isLoading, hasFailed, retry, term }: Props) {
  const styles = getStyleSheet(useTheme());
  const keyboardHeight = useKeyboardHeight();
  const failure = hasFailed && <ServerLoadError isOnCenterBg onRetry={retry} />;
  const loading = isLoading && <Loading containerStyle={styles.loading} size="large" themeColor="buttonBg" />;
  if (!channels.length) {
    return (
      <View style={[styles.empty, Platform.OS === 'ios' && { paddingBottom: keyboardHeight }]}>
        {loading || failure || <NothingThere term={term} />}
      </View>
    );
  }
  return (
    <FlatList
      contentContainerStyle={styles.content}
      data={channels}
      ItemSeparatorComponent={Line}
      keyboardDismissMode={Platform.select({ android: 'on-drag', default: 'interactive' })}
      keyboardShouldPersistTaps="handled"
      keyExtractor={({ id }) => id}
      ListFooterComponent={loading || failure || undefined}
      onEndReached={loadMore}
      renderItem={({ item }) => <ChannelListRow channel={item} onPress={onSelectChannel} />}
      style={styles.list}
      testID="browse_channels.channel_list.flat_list"
    />
  );
}

function Line() {
  return <View style={getStyleSheet(useTheme()).line} />;
}

function NothingThere({ term }: { term: string }) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  if (term) return <NoResultsWithTerm term={term} />;
  return (
    <Text style={styles.noMore}>
      {formatMessage({ id: t('browse_channels.noMore'), defaultMessage: 'No more channels to join' })}
    </Text>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  list: { flex: 1 },
  content: { ...COLUMN, paddingBottom: 20 },
  line: { backgroundColor: changeOpacity(centerChannelColor, 0.08), height: 1, marginHorizontal: 20 },
  loading: { paddingVertical: 20 },
  empty: { flex: 1, justifyContent: 'center', paddingHorizontal: 20 },
  noMore: { ...typography('Body', 600, 'Regular'), color: changeOpacity(centerChannelColor, 0.5), textAlign: 'center' },
}));
