import { map } from 'rxjs';
import { observeCurrentTeam } from '@/database/queries/team';
import { observeCurrentUserRoles, observeTeammateNameDisplay } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { isSystemAdmin } from '@/utils/user/user';
import { InviteView } from './InviteView';

export const Invite = withObservables([], ({ database }) => {
  const team = observeCurrentTeam(database);
  return {
    teamId: team.pipe(map((one) => one?.id ?? '')),
    teamDisplayName: team.pipe(map((one) => one?.displayName ?? '')),
    teamLastIconUpdate: team.pipe(map((one) => one?.lastTeamIconUpdatedAt ?? 0)),
    teamInviteId: team.pipe(map((one) => one?.inviteId ?? '')),
    teammateNameDisplay: observeTeammateNameDisplay(database),
    isAdmin: observeCurrentUserRoles(database).pipe(map((roles) => isSystemAdmin(roles ?? ''))),
  };
})(InviteView);
