import { switchToChannelById } from '@/actions/remote/channel_switch';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { Database } from '@/database/objects/database';
import { queryTeamDefaultChannel } from '@/database/queries/channel';
import { getCommonSystemValues } from '@/database/queries/system';
import { getTeamChannelHistory } from '@/database/queries/team';

/** Opens a channel beside the list if none is open there: the one visited last, else the team's default channel. */
export async function openMissingChannel() {
  const serverUrl = await DatabaseManagerSingleton.getActiveServerUrl();
  if (!serverUrl) return;
  const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
  const { currentChannelId, currentTeamId } = await getCommonSystemValues(database);
  const channelId = currentTeamId && !currentChannelId && (await findChannel(database, currentTeamId));
  if (channelId) void switchToChannelById(serverUrl, channelId, { keepScreens: true });
}

async function findChannel(database: Database, teamId: string) {
  const [visited] = await getTeamChannelHistory(database, teamId);
  if (visited) return visited;
  const [channel] = await queryTeamDefaultChannel(database, teamId).fetch();
  return channel?.id;
}
