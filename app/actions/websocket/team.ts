/** Handles events about teams. */
import { attempt } from '@/actions/attempt';
import { removeUserFromTeam } from '@/actions/local/team';
import {
  fetchAndStoreJoinedTeamInfo,
  fetchMyTeam,
  handleKickFromTeam,
  updateCanJoinTeams,
} from '@/actions/remote/team';
import { updateUsersNoLongerVisible } from '@/actions/remote/user';
import type { UserModel } from '@/database/models/user';
import { getMyTeamById } from '@/database/queries/team';
import { getCurrentUser } from '@/database/queries/user';
import type { ApiTeam } from '@/types/team';
import type { WebsocketEventMessage } from '@/types/websocket';
import { ensureString, safeParseJSON } from '@/utils/values';

/** Another user, or another device of this user, has added the user to a team. */
export const handleUserAddedToTeamEvent = (serverUrl: string, { data }: WebsocketEventMessage) =>
  attempt('could not handle user added to team websocket event', serverUrl, async ({ database, operator }) => {
    const teamId = ensureString(data.team_id);
    // A team that is already stored needs nothing more, so a repeated event, or one about a team
    // joined on this device, costs no requests.
    if (await getMyTeamById(database, teamId)) return {};
    // `fetchOnly` keeps the team out of the database for now; the next step stores it together
    // with the rest of its data.
    const { error, teams, memberships } = await fetchMyTeam(serverUrl, teamId, { fetchOnly: true });
    // Thrown so that `attempt` deals with it like any other failure, and nothing is stored.
    if (error) throw error;
    await fetchAndStoreJoinedTeamInfo(serverUrl, operator, { teamId, teams, memberships });
    void updateCanJoinTeams(serverUrl);
    return {};
  });

export const handleLeaveTeamEvent = (serverUrl: string, { data }: WebsocketEventMessage) =>
  attempt('cannot handle leave team websocket event', serverUrl, async ({ database }) => {
    const user = await getCurrentUser(database);
    // The event may also tell that another member has left, which changes nothing here.
    if (!user || user.id !== data.user_id) return {};
    await forgetTeam(serverUrl, ensureString(data.team_id), user);
    void updateCanJoinTeams(serverUrl);
    return {};
  });

/**
 * Closes and deletes a team. Then deletes users whom a guest can no longer see, since guests only see members of their
 * own channels.
 */
async function forgetTeam(serverUrl: string, teamId: string, user: UserModel | undefined) {
  // The order matters: the team is closed while its rows still exist, and deleted only then. The
  // other way round, the user would be looking at a team whose data is gone.
  await handleKickFromTeam(serverUrl, teamId);
  await removeUserFromTeam(serverUrl, teamId);
  // Comes after the removal, so that the channels of this team no longer count when deciding whom
  // the guest can see.
  if (user?.isGuest) void updateUsersNoLongerVisible(serverUrl);
}

/**
 * Only the team's own data is written; the user's membership stays as it is. An unreadable team
 * changes nothing.
 */
export const handleUpdateTeamEvent = (serverUrl: string, { data }: WebsocketEventMessage) =>
  attempt('cannot handle update team websocket event', serverUrl, async ({ operator }) => {
    const team = readTeam(data.team);
    if (team) await operator.handleTeam({ teams: [team], prepareRecordsOnly: false });
    return {};
  });

export const handleTeamArchived = (serverUrl: string, { data }: WebsocketEventMessage) =>
  attempt('cannot handle archive team websocket event', serverUrl, async ({ database }) => {
    const { id } = readTeam(data.team) ?? {};
    if (!id) return {};
    // The event may be about a team that the user isn't in, and then there is nothing to close or
    // delete.
    if (await getMyTeamById(database, id)) await forgetTeam(serverUrl, id, await getCurrentUser(database));
    // Done even if the user wasn't a member, since an archived team may have been the last one
    // left to join.
    void updateCanJoinTeams(serverUrl);
    return {};
  });

export const handleTeamRestored = (serverUrl: string, { data }: WebsocketEventMessage) =>
  attempt('cannot handle restore team websocket event', serverUrl, async ({ client, operator }) => {
    const team = readTeam(data.team);
    if (!team) return {};
    // The event doesn't tell whether this user belongs to the team, and the stored membership was
    // deleted when the team was archived, so the server is asked.
    const membership = await client.getTeamMember(team.id, 'me');
    // A membership that has ended has `delete_at` set. The team then stays unstored, but it may
    // have become one that the user can join, so the update below still runs.
    if (!membership.delete_at)
      await fetchAndStoreJoinedTeamInfo(serverUrl, operator, {
        teamId: team.id,
        teams: [team],
        memberships: [membership],
      });
    void updateCanJoinTeams(serverUrl);
    return {};
  });

/**
 * Gives undefined for text that can't be parsed as well as for a value without the keys of a team,
 * so callers have one case to handle.
 */
function readTeam(text: unknown): ApiTeam | undefined {
  const value = safeParseJSON(text);
  return isTeam(value) ? value : undefined;
}

const isTeam = (value: unknown): value is ApiTeam =>
  typeof value === 'object' && value !== null && 'id' in value && 'display_name' in value;
