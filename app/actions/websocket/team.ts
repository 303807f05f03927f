/** What a server tells of teams. The events of one team are handled in turn: someone may come and go at once. */
import { attempt } from '@/actions/attempt';
import { removeUserFromTeam } from '@/actions/local/team';
import {
  fetchAndStoreJoinedTeamInfo,
  fetchMyTeam,
  handleKickFromTeam,
  updateCanJoinTeams,
  whileAddingToTeam,
} from '@/actions/remote/team';
import { updateUsersNoLongerVisible } from '@/actions/remote/user';
import type { UserModel } from '@/database/models/user';
import { getMyTeamById } from '@/database/queries/team';
import { getCurrentUser } from '@/database/queries/user';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiTeam } from '@/types/team';
import type { WebSocketMessage } from '@/types/websocket';
import { inTurn } from '@/utils/in_turn';
import { ensureString, safeParseJSON } from '@/utils/values';

type Handle = Parameters<typeof attempt<object>>[2];

async function handle(message: string, serverUrl: string, teamId: string, work: Handle): Promise<void> {
  await inTurn(`team ${serverUrl} ${teamId}`, () => attempt(message, serverUrl, work));
}

/** Someone else has added the user, or another device of theirs has. */
export async function handleUserAddedToTeamEvent(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  const teamId = ensureString(data.team_id);
  await handle('could not handle user added to team websocket event', serverUrl, teamId, async ({ operator }) => {
    if (EphemeralStoreSingleton.isAddingToTeam(teamId)) return {};
    await whileAddingToTeam(teamId, async () => {
      const { error, teams, memberships } = await fetchMyTeam(serverUrl, teamId, true);
      if (error) throw error;
      await fetchAndStoreJoinedTeamInfo(serverUrl, operator, teamId, teams, memberships);
    });
    void updateCanJoinTeams(serverUrl);
    return {};
  });
}

export async function handleLeaveTeamEvent(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  const teamId = ensureString(data.team_id);
  await handle('cannot handle leave team websocket event', serverUrl, teamId, async ({ database }) => {
    const user = await getCurrentUser(database);
    if (!user || user.id !== data.user_id) return {};
    await forgetTeam(serverUrl, teamId, user);
    void updateCanJoinTeams(serverUrl);
    return {};
  });
}

/** Guests see nobody but those whom they share a channel with. */
async function forgetTeam(serverUrl: string, teamId: string, user: UserModel | undefined) {
  await handleKickFromTeam(serverUrl, teamId);
  await removeUserFromTeam(serverUrl, teamId);
  if (user?.isGuest) void updateUsersNoLongerVisible(serverUrl);
}

export async function handleUpdateTeamEvent(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  const team = readTeam(data.team);
  if (!team) return;
  await handle('cannot handle update team websocket event', serverUrl, team.id, async ({ operator }) => {
    await operator.handleTeam({ teams: [team], prepareRecordsOnly: false });
    return {};
  });
}

export async function handleTeamArchived(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  const { id } = readTeam(data.team) ?? {};
  if (!id) return;
  await handle('cannot handle archive team websocket event', serverUrl, id, async ({ database }) => {
    if (await getMyTeamById(database, id)) await forgetTeam(serverUrl, id, await getCurrentUser(database));
    void updateCanJoinTeams(serverUrl);
    return {};
  });
}

export async function handleTeamRestored(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  const team = readTeam(data.team);
  if (!team) return;
  const { id } = team;
  await handle('cannot handle restore team websocket event', serverUrl, id, async ({ client, operator }) => {
    const membership = await client.getTeamMember(id, 'me');
    if (!membership.delete_at) {
      if (EphemeralStoreSingleton.isAddingToTeam(id)) return {};
      await whileAddingToTeam(id, () => fetchAndStoreJoinedTeamInfo(serverUrl, operator, id, [team], [membership]));
    }
    void updateCanJoinTeams(serverUrl);
    return {};
  });
}

function readTeam(text: unknown): ApiTeam | undefined {
  const value = safeParseJSON(text);
  return isTeam(value) ? value : undefined;
}

const isTeam = (value: unknown): value is ApiTeam =>
  typeof value === 'object' && value !== null && 'id' in value && 'display_name' in value;
