/*
 * Lays out the column of the current team: header, search, the buttons for threads and drafts, and
 * the categories or an error with a retry. `useIsLow` decides which element scrolls. Normally the
 * header stays and the categories scroll in the room that is left; in a low window the column
 * itself scrolls, and `Categories` is handed a ref to it.
 */
import { useRef } from 'react';
import { useIntl } from 'react-intl';
import { View, type ViewInstance } from 'react-native';
import { distinctUntilChanged, switchMap } from 'rxjs';
import { ThreadsButton } from '@/components/channel/ThreadsButton';
import { Servers } from '@/components/server_list/Servers';
import { Screens } from '@/constants';
import { DRAFT } from '@/constants/screens';
import { TABLET_SIDEBAR_WIDTH, TEAM_SIDEBAR_WIDTH } from '@/constants/view';
import { observeDraftCount } from '@/database/queries/draft';
import { observeCurrentTeamId } from '@/database/queries/system';
import { useIsTablet, useWindowDimensions } from '@/hooks/device';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized } from '@/theme/typography';
import { Categories } from './categories/Categories';
import { LoadChannelsError } from './categories/LoadChannelsError';
import { DraftsButton } from './DraftsButton';
import { ChannelListHeader } from './header/ChannelListHeader';
import { SubHeader } from './header/SubHeader';
import { useIsLow } from './use_is_low';
import { useLastOpened } from './use_last_opened';

interface Props {
  /** Whether to leave room for the button that opens the server list. */
  iconPad: boolean;
  isCRTEnabled: boolean;
  moreThanOneTeam: boolean;
  /**
   * False hides the sub-header and both buttons as well, and puts the error in place of the
   * categories.
   */
  hasChannels: boolean;
  /**
   * Observed here for the current team, while the other props come from the parent. After a change
   * of team, `switchMap` drops the count of the former one.
   */
  draftsCount: number;
}

function CategoriesListView({ iconPad, isCRTEnabled, moreThanOneTeam, hasChannels, draftsCount }: Props) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const { width } = useWindowDimensions();
  // With more than one team, the sidebar of teams stands beside this column, so its width is taken
  // off the width meant for both.
  const tabletWidth = TABLET_SIDEBAR_WIDTH - (moreThanOneTeam ? TEAM_SIDEBAR_WIDTH : 0);
  const lastOpened = useLastOpened();
  const isLow = useIsLow();
  // Still null while the children render for the first time, so `Categories` can use it only after
  // the commit.
  const column = useRef<ViewInstance>(null);
  // `Servers` is drawn here exactly when `ChannelList` leaves it out: in a low window, with a
  // server list and no more than one team. The two conditions must stay opposites, or the button
  // appears twice or not at all.
  return (
    <View
      ref={column}
      role="navigation"
      aria-label={formatMessage({ id: t('channel_list.channels_category'), defaultMessage: 'Channels' })}
      style={[styles.column, { maxWidth: useIsTablet() ? tabletWidth : width }, isLow && styles.scrolling]}
    >
      {isLow && iconPad && <Servers />}
      <View style={styles.header}>
        <ChannelListHeader iconPad={iconPad} />
      </View>
      {hasChannels && (
        <>
          <View style={styles.subHeader}>
            <SubHeader />
          </View>
          {isCRTEnabled && <ThreadsButton isOnHome shouldHighlightActive={lastOpened === Screens.THREAD} />}
          {draftsCount > 0 && <DraftsButton draftsCount={draftsCount} shouldHighlightActive={lastOpened === DRAFT} />}
        </>
      )}
      <View style={isLow ? styles.whole : styles.rest}>
        {hasChannels ? <Categories column={isLow ? column : undefined} /> : <LoadChannelsError />}
      </View>
    </View>
  );
}

/**
 * The column with the channels of the current team and the header above them. In a low window it scrolls as a whole, so
 * that the header leaves its room to the channels.
 */
export const CategoriesList = withObservables([], ({ database }) => ({
  draftsCount: observeCurrentTeamId(database).pipe(
    distinctUntilChanged(),
    switchMap((teamId) => observeDraftCount(database, teamId)),
  ),
}))(CategoriesListView);

/**
 * `rest` is limited to the height that is left, so its content has to scroll inside it. `whole`
 * grows with its content and doesn't shrink, so it overflows the column, which `scrolling` then
 * lets scroll. Only `max-width` is animated, the value that changes when the sidebar of teams
 * comes or goes.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ sidebarBg }) => ({
  column: {
    backgroundColor: sidebarBg,
    flex: 1,
    paddingTop: 10,
    transitionDuration: '350ms',
    transitionProperty: 'max-width',
  },
  scrolling: { overflowY: 'auto', scrollbarWidth: 'none' },
  // These have their height before their data is loaded, so that nothing below them moves.
  header: { minHeight: textSized(52) },
  subHeader: { minHeight: 64 },
  rest: { flex: 1 },
  whole: { flexGrow: 1, flexShrink: 0 },
}));
