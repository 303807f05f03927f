/*
 * Shows the teams that the user isn't in yet and lets them join one. The user's memberships are
 * observed in the database and become a set of ids, which the hook for joinable teams takes. A
 * press on a team starts joining; once that reports a team id, the app switches to the team and
 * the modal closes.
 */
import { useCallback } from 'react';
import { StyleSheet, View } from 'react-native';
import { map } from 'rxjs';
import { handleTeamChange } from '@/actions/remote/team';
import { Loading } from '@/components/Loading';
import { ServerLoadError } from '@/components/ServerLoadError';
import { TeamList } from '@/components/team/TeamList';
import { useJoinableTeams, useJoiningTeam } from '@/components/team/use_joinable_teams';
import { queryMyTeams } from '@/database/queries/team';
import { useServerUrl } from '@/hooks/server_context';
import { useModalClosing } from '@/hooks/use_modal_closing';
import { withObservables } from '@/hooks/with_observables';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissModal } from '@/navigation/navigation';
import { membershipsToIdSet } from '@/utils/values';
import { NoOtherTeams } from './NoOtherTeams';

interface Props {
  componentId: string;
  closeButtonId: string;
  /** The ids of the teams that the user is in. */
  joinedIds: ReadonlySet<string>;
}

function JoinTeamView({ componentId, closeButtonId, joinedIds }: Props) {
  const serverUrl = useServerUrl();
  // Memoised so that the closing hook gets the same function until `componentId` changes.
  const close = useCallback(() => void dismissModal({ componentId }), [componentId]);
  useModalClosing({ componentId, closeButtonId }, close);

  // The switch to the team is started but not awaited, so the modal closes without waiting for it.
  const { isJoining, join } = useJoiningTeam((teamId) => {
    void handleTeamChange(serverUrl, teamId);
    close();
  });
  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)} style={styles.screen}>
      <Teams isJoining={isJoining} join={join} joinedIds={joinedIds} />
    </View>
  );
}

/**
 * Taking the type from the hook keeps these props in step with what `useJoiningTeam` returns.
 */
interface TeamsProps extends Pick<Props, 'joinedIds'>, ReturnType<typeof useJoiningTeam> {}

function Teams({ isJoining, join, joinedIds }: TeamsProps) {
  const { teams, isLoading, hasFailed, loadMore, retry } = useJoinableTeams(joinedIds);
  // Joining hides the list, so no second team can be pressed meanwhile. Loading does so only
  // before the first teams arrive; later pages load under a list that stays visible.
  if (isJoining || (isLoading && !teams.length)) return <Loading containerStyle={styles.loading} size="large" />;
  // The error fills the screen if there are no teams, and otherwise follows those already loaded
  // as a footer. It must be tried before `NoOtherTeams`, or a failed request would look like an
  // empty answer.
  const failure = hasFailed ? <ServerLoadError isOnCenterBg onRetry={retry} /> : undefined;
  if (!teams.length) return failure ?? <NoOtherTeams />;
  return <TeamList teams={teams} onPress={join} onEndReached={loadMore} loading={isLoading} footer={failure} />;
}

const styles = StyleSheet.create({
  screen: { flex: 1, paddingHorizontal: 10, paddingVertical: 5 },
  loading: { alignItems: 'center', flex: 1, justifyContent: 'center' },
});

/** Lists the teams that the user can still join. */
export const JoinTeam = withObservables([], ({ database }) => ({
  joinedIds: queryMyTeams(database).observe().pipe(map(membershipsToIdSet)),
}))(JoinTeamView);
