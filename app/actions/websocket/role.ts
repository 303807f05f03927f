/** Handles events about roles. Only the current user's roles are stored. */

import { attemptLocally } from '@/actions/attempt';
import { fetchRolesIfNeeded } from '@/actions/remote/role';
import { updateCanJoinTeams } from '@/actions/remote/team';
import { orResync } from '@/actions/resync';
import type { Model } from '@/database/objects/model';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getRoleById } from '@/database/queries/role_rows';
import { getCurrentUserId } from '@/database/queries/system';
import { getCurrentUser } from '@/database/queries/user';
import type { ApiRole } from '@/types/role';
import type { ApiTeamMembership } from '@/types/team';
import type { WebsocketEventMessage } from '@/types/websocket';
import { isGuest } from '@/utils/user/user';
import { ensureString, safeParseJSON } from '@/utils/values';

/** Updates a stored role. Ignores others, which the current user doesn't have. */
export async function handleRoleUpdatedEvent(serverUrl: string, { data }: WebsocketEventMessage): Promise<void> {
  const role = safeParseJSON(data.role);
  if (!isRole(role)) return;
  await attemptLocally('Failed handleRoleUpdatedEvent', serverUrl, async ({ database, operator }) => {
    // The role is looked up by id, while `prepareNewRoles` below fetches by name: a role that is
    // new to the user comes in that way, not through this event.
    if (await getRoleById(database, role.id)) await operator.handleRole({ roles: [role], prepareRecordsOnly: false });
    return {};
  });
}

/** A user's system-wide roles have changed. */
export async function handleUserRoleUpdatedEvent(serverUrl: string, { data }: WebsocketEventMessage): Promise<void> {
  await attemptLocally('Failed handleUserRoleUpdatedEvent', serverUrl, async ({ database, operator }) => {
    const user = await getCurrentUser(database);
    // The event may be about another user, whose roles aren't kept here.
    if (!user || data.user_id !== user.id) return {};
    const roles = ensureString(data.roles);
    // Awaited before the user's row is touched, as it may take a request. Nothing is awaited
    // between preparing the row and handing it to the batch.
    const models = await prepareNewRoles(serverUrl, operator, roles);
    user.prepareUpdate((row) => {
      row.roles = roles;
      // `isGuest` is derived from the roles and stored separately, so both must change together.
      // Leaving a team reads it to decide whether users have to be deleted.
      row.isGuest = isGuest(roles);
    });
    // The new roles and the user who has them are written together, so the user doesn't name a
    // role that is about to be stored. If fetching failed, the names are stored all the same and
    // the resync brings the roles.
    await operator.batchRecords([...models, user], 'handleUserRoleUpdatedEvent');
    void updateCanJoinTeams(serverUrl);
    return {};
  });
}

/**
 * Roles that hold within one team. They are kept both in the user's own team row and in the
 * membership, so both are updated.
 */
export async function handleTeamMemberRoleUpdatedEvent(
  serverUrl: string,
  { data }: WebsocketEventMessage,
): Promise<void> {
  const member = safeParseJSON(data.member);
  // A membership with `delete_at` set has ended, so its roles are of no use.
  if (!isTeamMembership(member) || member.delete_at) return;
  await attemptLocally('Failed handleTeamMemberRoleUpdatedEvent', serverUrl, async ({ database, operator }) => {
    if (member.user_id !== (await getCurrentUserId(database))) return {};
    const { roles, team_id: id } = member;
    // Everything is prepared before anything is written: if one of the three fails, none of them
    // is stored.
    const models = await Promise.all([
      prepareNewRoles(serverUrl, operator, roles),
      operator.handleMyTeam({ myTeams: [{ id, roles }], prepareRecordsOnly: true }),
      operator.handleTeamMemberships({ teamMemberships: [member], prepareRecordsOnly: true }),
    ]);
    await operator.batchRecords(models.flat(), 'handleTeamMemberRoleUpdatedEvent');
    return {};
  });
}

/** Fetches roles that aren't stored yet. If that fails, a resync follows. */
export async function prepareNewRoles(
  serverUrl: string,
  operator: ServerDataOperator,
  names: string,
): Promise<Model[]> {
  // The names come as one text: `team_user team_admin` is split into two. `fetchOnly` leaves the
  // storing to the caller. A failed request gives no `roles`, and the empty default lets the
  // caller go on with its other changes.
  const { roles = [] } = await orResync(
    serverUrl,
    fetchRolesIfNeeded(serverUrl, names.split(' '), { fetchOnly: true }),
  );
  // The rows are prepared but not written; the caller must put them in its batch.
  return roles.length ? operator.handleRole({ roles, prepareRecordsOnly: true }) : [];
}

const isRole = (value: unknown): value is ApiRole => typeof value === 'object' && value !== null && 'id' in value;

/**
 * `roles` is required because it is split into names above. A missing `delete_at` passes and
 * counts as a current membership.
 */
const isTeamMembership = (value: unknown): value is ApiTeamMembership =>
  typeof value === 'object' && value !== null && 'team_id' in value && 'user_id' in value && 'roles' in value;
