import { attempt } from '@/actions/attempt';
import { about, inOrder } from '@/actions/order';
import type { Client } from '@/client/rest/client';
import { getCurrentUserId } from '@/database/queries/system';
import { isErrorWithStatusCode } from '@/utils/server/client_error';
import { addCurrentUserToTeam, fetchAndStoreJoinedTeamInfo, fetchTeamByName } from './team';

/**
 * Stores the team that a link names. Joins it first, unless the server says that the user is a member: they may have
 * joined on another device. If `hasJoined` is true, the caller may remove the user again.
 */
export const enterLinkedTeam = (serverUrl: string, teamName: string) =>
  attempt('error on enterLinkedTeam', serverUrl, async ({ client, database, operator }) => {
    const { error: unknownTeam, team } = await fetchTeamByName(serverUrl, teamName, { fetchOnly: true });
    if (!team) throw unknownTeam;
    const member = await fetchMembership(client, team.id, await getCurrentUserId(database));
    if (member && !member.delete_at) {
      const store = () =>
        fetchAndStoreJoinedTeamInfo(serverUrl, operator, { teamId: team.id, teams: [team], memberships: [member] });
      await inOrder(serverUrl, [about.team(team.id)], store);
      return { team, hasJoined: false };
    }
    const { error } = await addCurrentUserToTeam(serverUrl, team.id);
    if (error) throw error;
    return { team, hasJoined: true };
  });

/** The user's membership, or undefined if there is none. Rejects if the server doesn't tell. */
async function fetchMembership(client: Client, teamId: string, userId: string) {
  try {
    return await client.getTeamMember(teamId, userId);
  } catch (error) {
    const status = isErrorWithStatusCode(error) ? error.status_code : 0;
    if (status === 404) return undefined;
    // The server may hide a team's members from others, but never the user's own memberships.
    if (status === 403) return (await client.getMyTeamMembers()).find(({ team_id }) => team_id === teamId);
    throw error;
  }
}
