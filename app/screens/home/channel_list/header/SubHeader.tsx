/*
 * Lays out the row above the channel list and follows the user's preference for grouping unread
 * channels. When that preference is on, the filter is folded away and the search field takes its
 * room.
 */
import { View } from 'react-native';
import { map } from 'rxjs';
import { Preferences } from '@/constants';
import { HOME_PADDING } from '@/constants/view';
import { querySidebarPreferences } from '@/database/queries/preference';
import { withObservables } from '@/hooks/with_observables';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { getSidebarPreferenceAsBool } from '@/utils/user/preference';
import { SearchField } from './SearchField';
import { UnreadFilter } from './UnreadFilter';

const { CHANNEL_SIDEBAR_GROUP_UNREADS } = Preferences;

/** The search field above the channels and, unless unread channels are on top anyway, the unread filter. */
export const SubHeader = withObservables([], ({ database }) => ({
  unreadsOnTop: querySidebarPreferences(database, CHANNEL_SIDEBAR_GROUP_UNREADS)
    .observeWithColumns(['value'])
    .pipe(map((preferences) => getSidebarPreferenceAsBool(preferences, CHANNEL_SIDEBAR_GROUP_UNREADS))),
}))(SubHeaderView);

/**
 * The filter stays mounted while hidden so that its width can animate. `inert` keeps it from being
 * pressed or focused in the meantime, which zero width and opacity alone would not do.
 */
function SubHeaderView({ unreadsOnTop }: { unreadsOnTop: boolean }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.row}>
      <View inert={unreadsOnTop} style={[styles.filter, unreadsOnTop && styles.withoutFilter]}>
        <UnreadFilter />
      </View>
      <SearchField />
    </View>
  );
}

/**
 * Folding takes the filter from 40 wide with a margin of 8 to nothing, which gives the search
 * field 48 more. `overflow` has to be hidden, or the button inside would stick out as its box
 * narrows.
 */
const getStyleSheet = makeStyleSheetFromTheme(() => ({
  row: { ...HOME_PADDING, alignItems: 'center', flexDirection: 'row', marginVertical: 12 },
  filter: {
    marginRight: 8,
    overflow: 'hidden',
    transitionDuration: '300ms',
    transitionProperty: 'margin-right, width, opacity',
    width: 40,
  },
  withoutFilter: { marginRight: 0, opacity: 0, width: 0 },
}));
