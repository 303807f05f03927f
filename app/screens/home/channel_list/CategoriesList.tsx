import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { distinctUntilChanged, switchMap } from 'rxjs';
import { ThreadsButton } from '@/components/channel/ThreadsButton';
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
import { useLastOpened } from './use_last_opened';

interface Props {
  /** Whether to leave room for the button that opens the server list. */
  iconPad: boolean;
  isCRTEnabled: boolean;
  moreThanOneTeam: boolean;
  hasChannels: boolean;
  draftsCount: number;
}

function CategoriesListView({ iconPad, isCRTEnabled, moreThanOneTeam, hasChannels, draftsCount }: Props) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const { width } = useWindowDimensions();
  const tabletWidth = TABLET_SIDEBAR_WIDTH - (moreThanOneTeam ? TEAM_SIDEBAR_WIDTH : 0);
  const lastOpened = useLastOpened();
  return (
    <View
      role="navigation"
      aria-label={formatMessage({ id: t('channel_list.channels_category'), defaultMessage: 'Channels' })}
      style={[styles.column, { maxWidth: useIsTablet() ? tabletWidth : width }]}
    >
      <View style={styles.header}>
        <ChannelListHeader iconPad={iconPad} />
      </View>
      {hasChannels ? (
        <>
          <View style={styles.subHeader}>
            <SubHeader />
          </View>
          {isCRTEnabled && <ThreadsButton isOnHome shouldHighlightActive={lastOpened === Screens.THREAD} />}
          {draftsCount > 0 && <DraftsButton draftsCount={draftsCount} shouldHighlightActive={lastOpened === DRAFT} />}
          <Categories />
        </>
      ) : (
        <LoadChannelsError />
      )}
    </View>
  );
}

/** The column with the channels of the current team and the header above them. */
export const CategoriesList = withObservables([], ({ database }) => ({
  draftsCount: observeCurrentTeamId(database).pipe(
    distinctUntilChanged(),
    switchMap((teamId) => observeDraftCount(database, teamId)),
  ),
}))(CategoriesListView);

const getStyleSheet = makeStyleSheetFromTheme(({ sidebarBg }) => ({
  column: {
    backgroundColor: sidebarBg,
    flex: 1,
    paddingTop: 10,
    transitionDuration: '350ms',
    transitionProperty: 'max-width',
  },
  // These have their height before their data is loaded, so that nothing below them moves.
  header: { minHeight: textSized(52) },
  subHeader: { minHeight: 64 },
}));
