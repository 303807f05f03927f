import { View } from 'react-native';
import { distinctUntilChanged, map } from 'rxjs';
import { ChannelBookmarks } from '@/components/bookmark/ChannelBookmarks';
import { BOOKMARKS_BAR_HEIGHT } from '@/constants/view';
import { observeCanAddBookmarks, queryBookmarks } from '@/database/queries/bookmark';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { withObservables } from '@/hooks/with_observables';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  channelId: string;
  canAddBookmarks: boolean;
  hasBookmarks: boolean;
  isBookmarksEnabled: boolean;
}

function ChannelHeaderBookmarksView({ channelId, canAddBookmarks, hasBookmarks, isBookmarksEnabled }: Props) {
  const styles = getStyleSheet(useTheme());
  if (!isBookmarksEnabled || !hasBookmarks) return null;
  return (
    <View style={styles.bar}>
      <ChannelBookmarks {...{ channelId, canAddBookmarks }} showInInfo={false} separator={false} />
    </View>
  );
}

/** The bookmarks bar between the header and the posts. It is shown when the channel has bookmarks. */
export const ChannelHeaderBookmarks = withObservables(['channelId'], ({ database, channelId }) => ({
  canAddBookmarks: observeCanAddBookmarks(database, channelId),
  hasBookmarks: queryBookmarks(database, channelId).observeCount().pipe(map(Boolean), distinctUntilChanged()),
  isBookmarksEnabled: observeConfigBooleanValue(database, 'FeatureFlagChannelBookmarks'),
}))(ChannelHeaderBookmarksView);

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  // The bar has its final height before its bookmarks are loaded, so that the posts below it move only once.
  bar: {
    borderBottomColor: changeOpacity(centerChannelColor, 0.08),
    borderBottomWidth: 1,
    height: BOOKMARKS_BAR_HEIGHT + 1,
    paddingLeft: 10,
  },
}));
