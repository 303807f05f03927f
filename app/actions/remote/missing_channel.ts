import { attemptLocally } from '@/actions/attempt';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { Database } from '@/database/objects/database';
import { getDefaultChannelForTeam } from '@/database/queries/channel';
import { getCommonSystemValues } from '@/database/queries/system';
import { getTeamChannelHistory } from '@/database/queries/team';
import { inTurn } from '@/utils/async/in_turn';
import { switchToChannelById } from './channel_switch';

/**
 * Opens a channel beside the list if none is open there: the one visited last, else the team's default channel. Waits
 * for a channel that is being opened.
 */
export async function openMissingChannel() {
  const serverUrl = await DatabaseManagerSingleton.getActiveServerUrl();
  if (!serverUrl) return;
  const { channelId } = await attemptLocally('error on finding a channel to open', serverUrl, ({ database }) =>
    inTurn('switch', serverUrl, async () => {
      const { currentChannelId, currentTeamId } = await getCommonSystemValues(database);
      const isMissing = currentTeamId !== '' && !currentChannelId;
      return { channelId: isMissing ? await findChannel(database, currentTeamId) : undefined };
    }),
  );
  if (channelId) void switchToChannelById(serverUrl, channelId, { standsIn: true });
}

async function findChannel(database: Database, teamId: string) {
  const [visited] = await getTeamChannelHistory(database, teamId);
  if (visited) return visited;
  return (await getDefaultChannelForTeam(database, teamId))?.id;
}
