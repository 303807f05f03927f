import { useEffect, useRef } from 'react';
import { View } from 'react-native';
import { combineLatest, distinctUntilChanged, map } from 'rxjs';
import { handleTeamChange } from '@/actions/remote/team';
import { FloatingCallContainer } from '@/calls/views';
import { Loading } from '@/components/Loading';
import { ServerLoadError } from '@/components/ServerLoadError';
import { useJoinableTeams, useJoiningTeam } from '@/components/team/use_joinable_teams';
import { observeCurrentTeamId } from '@/database/queries/system';
import { queryMyTeams } from '@/database/queries/team';
import { useSafeAreaInsets } from '@/hooks/device';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { resetToHome } from '@/navigation/roots';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { Header } from './Header';
import { NoTeams } from './NoTeams';
import { TeamPanel } from './TeamPanel';

interface Props {
  componentId: string;
  /** The id of the team that the home screen would show; "" while the user is in no team. */
  teamToOpen: string;
}

function SelectTeamView({ componentId, teamToOpen }: Props) {
  const styles = getStyleSheet(useTheme());
  const { top, left, right } = useSafeAreaInsets();
  useWayHome(teamToOpen);
  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={[styles.screen, { paddingLeft: left, paddingRight: right, paddingTop: top }]}
    >
      <Header />
      <FloatingCallContainer />
      <Body />
    </View>
  );
}

function Body() {
  const styles = getStyleSheet(useTheme());
  const { teams, isLoading, hasFailed, loadMore, retry } = useJoinableTeams();
  const { isJoining, join } = useJoiningTeam();
  if (isJoining || (isLoading && !teams.length)) {
    return <Loading containerStyle={styles.loading} size="large" themeColor="sidebarText" />;
  }
  const failure = hasFailed ? <ServerLoadError isWholeServer onRetry={retry} /> : undefined;
  if (!teams.length) return failure ?? <NoTeams />;
  return <TeamPanel teams={teams} onPress={join} onEndReached={loadMore} loading={isLoading} footer={failure} />;
}

/** Opens the home screen when the user is in a team: after joining one here, or after being added by somebody else. */
function useWayHome(teamId: string) {
  const serverUrl = useServerUrl();
  const isLeaving = useRef(false);
  useEffect(() => {
    if (!teamId || isLeaving.current) return;
    isLeaving.current = true;
    void handleTeamChange(serverUrl, teamId).then(() => resetToHome());
  }, [serverUrl, teamId]);
}

const getStyleSheet = makeStyleSheetFromTheme(({ sidebarBg }) => ({
  screen: { backgroundColor: sidebarBg, flex: 1 },
  loading: { alignItems: 'center', flex: 1, justifyContent: 'center' },
}));

/** Offers the server's teams to a user who isn't in any. */
export const SelectTeam = withObservables([], ({ database }) => ({
  teamToOpen: combineLatest([queryMyTeams(database).observe(), observeCurrentTeamId(database)]).pipe(
    map(([teams, currentId]) => (teams.find(({ id }) => id === currentId) ?? teams[0])?.id ?? ''),
    distinctUntilChanged(),
  ),
}))(SelectTeamView);
