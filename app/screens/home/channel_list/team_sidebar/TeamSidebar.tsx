import { ScrollView, View } from 'react-native';
import { TEAM_SIDEBAR_WIDTH } from '@/constants/view';
import type { TeamModel } from '@/database/models/team';
import type { Database } from '@/database/objects/database';
import { withServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { AddTeam } from './AddTeam';
import { observeTeams, type TeamNews } from './observe_teams';
import { TEAM_ITEM_HEIGHT, TeamItem } from './TeamItem';
import { useRowInView } from './use_row_in_view';

interface Props {
  serverUrl: string;
  /** Whether to leave room for the button that opens the server list. */
  iconPad: boolean;
  hasMoreThanOneTeam: boolean;
  canJoinOtherTeams: boolean;
  currentTeamId: string;
  news: ReadonlyMap<string, TeamNews>;
  teams: readonly TeamModel[];
}

/** The column with the user's teams. It is hidden if there is only one. */
export const TeamSidebar = withServerUrl(
  withObservables(['serverUrl'], ({ database, serverUrl }: { database: Database; serverUrl: string }) => ({
    ...observeTeams(database),
    canJoinOtherTeams: EphemeralStoreSingleton.observeCanJoinOtherTeams(serverUrl),
  }))(TeamSidebarView),
);

function TeamSidebarView({ iconPad, hasMoreThanOneTeam, canJoinOtherTeams, currentTeamId, news, teams }: Props) {
  const styles = getStyleSheet(useTheme());
  const list = useRowInView(
    teams.findIndex(({ id }) => id === currentTeamId),
    TEAM_ITEM_HEIGHT,
  );
  return (
    <View
      inert={!hasMoreThanOneTeam}
      style={[styles.column, !hasMoreThanOneTeam && styles.closed]}
      testID="team_sidebar"
    >
      <View style={[styles.panel, iconPad && styles.belowIcon]}>
        <ScrollView
          {...list}
          bounces={false}
          contentContainerStyle={styles.teams}
          showsVerticalScrollIndicator={false}
          style={styles.list}
        >
          {teams.map((team) => (
            <TeamItem key={team.id} team={team} selected={team.id === currentTeamId} {...news.get(team.id)} />
          ))}
        </ScrollView>
        {canJoinOtherTeams && <AddTeam />}
      </View>
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ sidebarBg, sidebarHeaderBg }) => ({
  column: {
    backgroundColor: sidebarBg,
    overflow: 'hidden',
    transitionDuration: '350ms',
    transitionProperty: 'width',
    width: TEAM_SIDEBAR_WIDTH,
  },
  closed: { width: 0 },
  panel: {
    backgroundColor: sidebarHeaderBg,
    borderTopRightRadius: 12,
    flex: 1,
    marginTop: 0,
    paddingTop: 10,
    transitionDuration: '350ms',
    transitionProperty: 'margin-top',
    width: TEAM_SIDEBAR_WIDTH,
  },
  belowIcon: { marginTop: 44 },
  list: { flexGrow: 0 },
  teams: { alignItems: 'center' },
}));
