import { keepPressed } from '@platform/navigation/keep_pressed';
import { type RefObject, useCallback, useEffect, useMemo, useState } from 'react';
import { useIntl } from 'react-intl';
import type { ViewInstance } from 'react-native';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { fetchDirectChannelsInfo } from '@/actions/remote/direct_channel';
import type { ChannelItemViewProps } from '@/components/channel/ChannelItemView';
import { Loading } from '@/components/Loading';
import { Events, Preferences, Screens } from '@/constants';
import type { PreferenceModel } from '@/database/models/preference';
import type { Database } from '@/database/objects/database';
import { useIsTablet } from '@/hooks/device';
import { withServerUrl } from '@/hooks/server_context';
import { useReconnection } from '@/hooks/use_reconnection';
import { useTeamSwitch } from '@/hooks/use_switch';
import { withObservables } from '@/hooks/with_observables';
import { PerformanceMetricsManagerSingleton } from '@/managers/performance_metrics';
import { useLastOpened } from '@/screens/home/channel_list/use_last_opened';
import { isDMorGM } from '@/utils/channel/channel';
import { DeviceEvents } from '@/utils/device_events';
import { getSidebarPreferenceAsBool } from '@/utils/user/preference';
import { CategoryHeader, UnreadsHeader } from './CategoryHeader';
import { ChannelRow, type RowState, rowValues } from './ChannelRow';
import { EmptyUnreads } from './EmptyUnreads';
import { LoadCategoriesError } from './LoadCategoriesError';
import { observeList } from './observe_list';
import type { TeamState } from './observe_team_state';
import { SectionList } from './SectionList';
import { categorySections, type ListView, type Section, sortByName, unreadSection } from './sections';

interface Props extends Omit<RowState, 'activeChannelId'>, Omit<ListView, 'isTablet' | 'locale'> {
  serverUrl: string;
  team: TeamState;
  preferences: PreferenceModel[];
  /** Whether the unread filter is on. It has no effect while `unreadsOnTop`. */
  onlyUnreads: boolean;
  unreadsOnTop: boolean;
  /** See `SectionList`. */
  column?: RefObject<ViewInstance | null>;
}

/** The channels of the current team, sorted into its categories. */
export const Categories = withServerUrl(
  withObservables(['serverUrl'], ({ database, serverUrl }: { database: Database; serverUrl: string }) =>
    observeList(database, serverUrl),
  )(CategoriesView),
);

function CategoriesView(props: Props) {
  const { serverUrl, team } = props;
  const isSwitching = useLongTeamSwitch(serverUrl);
  if (isSwitching) return <Loading containerStyle={LOADING} size="large" themeColor="sidebarText" />;
  if (!team.categories.length) return <LoadCategoriesError key={team.teamId} />;
  const isFiltered = props.onlyUnreads && !props.unreadsOnTop;
  return <ChannelLists key={`${team.teamId} ${isFiltered}`} {...props} isFiltered={isFiltered} />;
}

const LOADING = { alignItems: 'center', flex: 1, justifyContent: 'center' } as const;

/** The old team's channels stay on screen for this time, so that a quick switch shows no spinner. */
const SHORT_MS = 250;

function useLongTeamSwitch(serverUrl: string): boolean {
  const isSwitching = useTeamSwitch();
  const [isLong, setLong] = useState(false);
  useEffect(() => {
    if (!isSwitching) return PerformanceMetricsManagerSingleton.endMetric('mobile_team_switch', serverUrl);
    const timer = setTimeout(() => setLong(true), SHORT_MS);
    return () => {
      clearTimeout(timer);
      setLong(false);
    };
  }, [isSwitching, serverUrl]);
  return isLong;
}

function ChannelLists({ isFiltered, ...props }: Props & { isFiltered: boolean }) {
  const { serverUrl, team } = props;
  const isTablet = useIsTablet();
  const sections = useSections(props, { isFiltered });
  useMissingNames(serverUrl, sections);
  const isChannelActive = useLastOpened() === Screens.CHANNEL;
  const openChannel = useCallback<ChannelItemViewProps['onPress']>(
    ({ id }) => {
      DeviceEvents.emit(Events.ACTIVE_SCREEN, Screens.CHANNEL);
      PerformanceMetricsManagerSingleton.startMetric('mobile_channel_switch');
      void keepPressed(switchToChannelById(serverUrl, id));
    },
    [serverUrl],
  );

  const rowState = { ...props, activeChannelId: isChannelActive ? props.currentChannelId : '' };
  const hasNothing = isFiltered && !sections.length;
  return (
    <SectionList
      column={props.column}
      sections={sections}
      renderHeader={({ category }) => (category ? <CategoryHeader category={category} /> : <UnreadsHeader />)}
      renderRow={(channel) => <ChannelRow {...rowValues(channel, team, rowState)} onPress={openChannel} />}
    >
      {hasNothing && !isTablet && <EmptyUnreads />}
    </SectionList>
  );
}

function useSections(props: Props, { isFiltered }: { isFiltered: boolean }): Section[] {
  const { locale } = useIntl();
  const isTablet = useIsTablet();
  const { currentChannelId, currentUserId, lastUnreadChannelId, preferences, showsArchived } = props;
  const { unreadsOnTop, unsent } = props;
  const channels = useMemo(() => sortByName(props.team.channels, locale), [props.team.channels, locale]);
  return useMemo(() => {
    const team = { ...props.team, channels };
    const view = {
      currentChannelId,
      currentUserId,
      isTablet,
      lastUnreadChannelId,
      locale,
      preferences,
      showsArchived,
      unsent,
    };
    const groupsUnreads = getSidebarPreferenceAsBool(preferences, Preferences.CHANNEL_SIDEBAR_GROUP_UNREADS);
    const unread = unreadSection(team, view, { isWanted: groupsUnreads || isFiltered, isAlone: isFiltered });
    const { mentions, unreads } = team.threads;
    const hasUnreads = unread.channels.length > 0 || (!isFiltered && (unreads || mentions > 0));
    return [
      ...((unreadsOnTop || isFiltered) && hasUnreads ? [unread] : []),
      ...(isFiltered ? [] : categorySections(team, view)),
    ];
  }, [
    props.team,
    channels,
    currentChannelId,
    currentUserId,
    isFiltered,
    isTablet,
    lastUnreadChannelId,
    locale,
    preferences,
    showsArchived,
    unreadsOnTop,
    unsent,
  ]);
}

/**
 * Direct and group messages are named after their members. For those without a name, this fetches the members. If that
 * fails, it tries again when the number of channels changes or the connection returns.
 */
function useMissingNames(serverUrl: string, sections: readonly Section[]) {
  const nameless = useMemo(
    () => sections.flatMap(({ channels }) => channels.filter((channel) => !channel.displayName && isDMorGM(channel))),
    [sections],
  );
  const ids = nameless.map(({ id }) => id).join();
  const sizes = sections.map(({ channels, urgent }) => `${channels.length} ${urgent.length}`).join();
  function fetchNames() {
    if (nameless.length) void fetchDirectChannelsInfo(serverUrl, nameless);
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: not for each change in the same channels.
  useEffect(fetchNames, [serverUrl, ids, sizes]);
  useReconnection(fetchNames);
}
