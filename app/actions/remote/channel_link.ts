import type { IntlShape } from 'react-intl';
import { attempt } from '@/actions/attempt';
import { notePlace } from '@/actions/local/place';
import { DeepLink, General } from '@/constants';
import type { Database } from '@/database/objects/database';
import { getChannelByName, getMyChannel } from '@/database/queries/channel';
import { getCurrentTeamId } from '@/database/queries/system';
import { getMyTeamById, getTeamByName } from '@/database/queries/team';
import { privateChannelJoinPrompt } from '@/navigation/permalink';
import { logInfo } from '@/utils/log';
import { joinChannel } from './channel_membership';
import { switchToChannelById } from './channel_switch';
import { fetchChannelByName, fetchMyChannel } from './load_channels';
import { removeCurrentUserFromTeam } from './team';
import { enterLinkedTeam } from './team_link';

/** The user refused to join, which needs no error alert. */
const REFUSED = new Error('Refused to join Private channel');

interface SwitchToChannelByNameOptions {
  teamName: string;
  errorHandler: (intl: IntlShape, error: Error) => void;
  intl: IntlShape;
}

/**
 * Opens the channel that a link names, and first joins it and its team if needed. If that fails, leaves a team that was
 * joined for it. If the user has gone elsewhere meanwhile, doesn't open the channel.
 */
export async function switchToChannelByName(
  serverUrl: string,
  channelName: string,
  { teamName, errorHandler, intl }: SwitchToChannelByNameOptions,
) {
  let joinedTeamId: string | undefined;
  const result = await attempt('error on switchToChannelByName', serverUrl, async ({ database }) => {
    const isStillThere = await notePlace(database);
    let teamId = await findMyTeam(database, teamName);
    if (!teamId) {
      const { error, team, hasJoined } = await enterLinkedTeam(serverUrl, teamName);
      if (!team) throw error;
      teamId = team.id;
      if (hasJoined) joinedTeamId = team.id;
    }
    const channelId =
      (await findMyChannel(database, teamId, channelName)) ??
      (await askAndJoin(serverUrl, teamId, { channelName, intl }));
    if (await isStillThere()) await switchToChannelById(serverUrl, channelId, { teamId });
    return {};
  });
  if (result.error) {
    if (result.error !== REFUSED) errorHandler(intl, result.error);
    if (joinedTeamId) await removeCurrentUserFromTeam(serverUrl, joinedTeamId);
  }
  return result;
}

async function findMyTeam(database: Database, teamName: string): Promise<string | undefined> {
  if (teamName === DeepLink.Redirect) return getCurrentTeamId(database);
  const team = await getTeamByName(database, teamName);
  return team && (await getMyTeamById(database, team.id))?.id;
}

async function findMyChannel(database: Database, teamId: string, channelName: string): Promise<string | undefined> {
  const channel = await getChannelByName(database, teamId, channelName);
  return channel && (await getMyChannel(database, channel.id))?.id;
}

/** Joins a channel. Asks the user first if it is private, unless they are in it already. */
async function askAndJoin(
  serverUrl: string,
  teamId: string,
  { channelName, intl }: { channelName: string; intl: IntlShape },
): Promise<string> {
  const { error, channel } = await fetchChannelByName(serverUrl, teamId, { channelName, fetchOnly: true });
  if (!channel) throw error ?? new Error('cannot fetch channel');
  const { id, display_name: displayName, type } = channel;
  if (type === General.PRIVATE_CHANNEL) {
    // Somebody may have added the user while the app was closed, and the load hasn't brought the channel yet.
    if ((await fetchMyChannel(serverUrl, id)).memberships) return id;
    if (!(await privateChannelJoinPrompt(displayName, intl)).join) throw REFUSED;
  }
  logInfo('joining channel', id);
  const joined = await joinChannel(serverUrl, teamId, { channelName });
  if (!joined.channel) throw joined.error ?? new Error('no channel returned from join');
  return id;
}
