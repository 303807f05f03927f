/*
 * Composes the first tab: banners on top, then the sidebar of teams, the channel column and, on a
 * tablet, the pane beside it. The observed values are reduced to counts and booleans, so the view
 * renders again when a condition changes and not with each record. Next to the layout, hooks lead
 * the user away when a team or the terms of service come first, fetch a missing user, and report
 * the first show of each server.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { distinctUntilChanged, map, of, switchMap } from 'rxjs';
import { refetchCurrentUser } from '@/actions/remote/user';
import { FloatingCallContainer } from '@/calls/views';
import { ConnectionBanner } from '@/components/banner/ConnectionBanner';
import { Servers } from '@/components/server_list/Servers';
import { useHasServerList } from '@/components/server_list/use_has_server_list';
import { queryAllMyChannelsForTeam } from '@/database/queries/channel';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { observeCurrentTeamId, observeCurrentUserId, observeIsSynced } from '@/database/queries/system';
import { queryMyTeams } from '@/database/queries/team';
import { observeShowToS } from '@/database/queries/terms';
import { observeCurrentUser } from '@/database/queries/user';
import { useIsTablet, useSafeAreaInsets } from '@/hooks/device';
import { useServerUrl, withServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { addSentryContext } from '@/managers/crash_reports';
import { PerformanceMetricsManagerSingleton } from '@/managers/performance_metrics';
import type { LaunchOptions } from '@/navigation/launch_options';
import { openToS } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { resetToTeams } from '@/navigation/roots';
import { useTabMove } from '@/screens/home/use_tab_move';
import { useTheme } from '@/theme/theme_context';
import { AdditionalTabletView } from './AdditionalTabletView';
import { AnnouncementBanner } from './AnnouncementBanner';
import { tryRunAppReview } from './app_review';
import { CategoriesList } from './CategoriesList';
import { NotificationOffer } from './NotificationOffer';
import { TeamSidebar } from './team_sidebar/TeamSidebar';
import { useChannelAhead } from './use_channel_ahead';
import { useExitOnBack } from './use_exit_on_back';
import { useIsLow } from './use_is_low';

/**
 * The launch options are handed in by whoever opens the screen; the fields below are observed in
 * the database of the active server.
 */
interface Props extends Pick<LaunchOptions, 'launchType' | 'coldStart'> {
  isCRTEnabled: boolean;
  teamCount: number;
  /** Whether the first sync has succeeded. Before that, no teams doesn't mean that the user is in none. */
  isSynced: boolean;
  /** Whether the current team has any channels, including direct and group messages. */
  hasChannels: boolean;
  /**
   * Read together with `NavigationStoreSingleton.isToSOpen()`, since it can be true while the
   * terms are already open.
   */
  showToS: boolean;
  currentUserId: string;
  /**
   * Tells whether the user's record is stored, which the id alone doesn't show.
   */
  hasCurrentUser: boolean;
}

/**
 * Without a current team the channel count is taken as 0, so `hasChannels` is false. A change from
 * 3 to 4 channels gives true both times and is filtered out before it gets here.
 */
function ChannelListView({ isCRTEnabled, teamCount, isSynced, hasChannels, ...props }: Props) {
  const { sidebarBg } = useTheme();
  const { top, left, right } = useSafeAreaInsets();
  // Also decides who draws the floating call: this view on a phone, `AdditionalTabletView` on a
  // tablet.
  const isTablet = useIsTablet();
  const hasServers = useHasServerList();
  const hasMoreThanOneTeam = teamCount > 1;
  // In a low window the server button moves into the column to scroll away with the header. With
  // several teams it stays out here, because the column then gets no `iconPad`.
  const isServersInColumn = useIsLow() && !hasMoreThanOneTeam;
  useExitOnBack();
  // Called before `useFirstShow`, since effects run in the order of their hooks: on the first show
  // the terms are asked to open before the app review checks whether they are. Zero teams count
  // only after a sync: `isSynced` false with 0 teams gives false, true with 0 gives true.
  useChecks({ ...props, isInNoTeam: isSynced && !teamCount });
  useFirstShow(props);
  useChannelAhead(hasChannels);
  return (
    <View style={[styles.all, { backgroundColor: sidebarBg, paddingLeft: left, paddingRight: right, paddingTop: top }]}>
      <ConnectionBanner />
      <AnnouncementBanner />
      <NotificationOffer />
      <View style={styles.all}>
        {hasServers && !isServersInColumn && <Servers />}
        <View style={[styles.row, useTabMove()]}>
          <TeamSidebar iconPad={hasServers} hasMoreThanOneTeam={hasMoreThanOneTeam} />
          <CategoriesList
            iconPad={hasServers && !hasMoreThanOneTeam}
            isCRTEnabled={isCRTEnabled}
            moreThanOneTeam={hasMoreThanOneTeam}
            hasChannels={hasChannels}
          />
          {isTablet && hasChannels && <AdditionalTabletView />}
        </View>
        {!isTablet && <FloatingCallContainer />}
      </View>
    </View>
  );
}

/** The first tab: the teams and channels of the active server. */
export const ChannelList = withServerUrl(
  withObservables(['serverUrl'], ({ database, serverUrl }) => ({
    isCRTEnabled: observeIsCRTEnabled(database),
    teamCount: queryMyTeams(database).observeCount(),
    isSynced: observeIsSynced(database).pipe(distinctUntilChanged()),
    hasChannels: observeCurrentTeamId(database).pipe(
      distinctUntilChanged(),
      switchMap((teamId) => (teamId ? queryAllMyChannelsForTeam(database, teamId).observeCount() : of(0))),
      map(Boolean),
      distinctUntilChanged(),
    ),
    showToS: observeShowToS(database, serverUrl),
    currentUserId: observeCurrentUserId(database).pipe(distinctUntilChanged()),
    hasCurrentUser: observeCurrentUser(database).pipe(map(Boolean), distinctUntilChanged()),
  }))(ChannelListView),
);

/** Opens the selection of teams or the terms of service if they must come first, and fetches a missing user. */
function useChecks(props: Pick<Props, 'currentUserId' | 'hasCurrentUser' | 'showToS'> & { isInNoTeam: boolean }) {
  const { currentUserId, hasCurrentUser, isInNoTeam, showToS } = props;
  const serverUrl = useServerUrl();
  // Also runs when the last team goes while the list is on screen, as `isInNoTeam` then turns
  // true.
  useEffect(() => {
    if (isInNoTeam) void resetToTeams();
  }, [isInNoTeam]);
  // The list can be mounted again while the terms are open. Asking the store keeps a second copy
  // from being opened on top.
  useEffect(() => {
    if (showToS && !NavigationStoreSingleton.isToSOpen()) void openToS();
  }, [showToS]);
  // A missing id or a missing record is enough to fetch, so the id passed on may be empty. A
  // failed fetch isn't repeated from here until one of the dependencies changes.
  useEffect(() => {
    if (!currentUserId || !hasCurrentUser) void refetchCurrentUser(serverUrl, currentUserId);
  }, [currentUserId, hasCurrentUser, serverUrl]);
}

/** Outside the component, since the list is mounted again for another server. */
let reviewTried = false;

/**
 * The context and the metrics are handled for each server, the app review once for as long as the
 * module stays loaded.
 */
function useFirstShow({ launchType, coldStart }: Pick<Props, 'launchType' | 'coldStart'>) {
  const serverUrl = useServerUrl();

  // biome-ignore lint/correctness/useExhaustiveDependencies: runs once for each server.
  useEffect(() => {
    void addSentryContext(serverUrl);
    PerformanceMetricsManagerSingleton.finishLoad('HOME', serverUrl);
    PerformanceMetricsManagerSingleton.measureTimeToInteraction();
    if (reviewTried) return;
    // Set before the terms are checked, so a start with open terms uses up the one attempt, and a
    // later change of server doesn't bring up a review.
    reviewTried = true;
    if (!NavigationStoreSingleton.isToSOpen()) void tryRunAppReview(launchType, { coldStart });
  }, [serverUrl]);
}

/**
 * `all` serves twice: the outer view fills the screen, the inner one takes the height that the
 * banners leave.
 */
const styles = StyleSheet.create({
  all: { flex: 1 },
  row: { flex: 1, flexDirection: 'row' },
});
