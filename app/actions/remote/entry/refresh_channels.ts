import { attempt } from '@/actions/attempt';
import { storeMyChannelsForTeam } from '@/actions/local/channel';
import { inPostTurn } from '@/actions/local/post_turn';
import { fetchMyChannel } from '@/actions/remote/load_channels';
import type { GroupLabel } from '@/client/rest/metrics';
import { VL_TABLES } from '@/constants/database';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getMyChannel } from '@/database/queries/channel';
import { isErrorWithStatusCode } from '@/utils/client_error';
import { ChangedRows } from './changed_rows';

/** In a channel where something happens each time that it is asked for. */
const MOST_TRIES = 5;

/** Asks for the user's view of some channels until the answer is as new as what is stored. */
export const refreshChannels = (serverUrl: string, channelIds: string[], groupLabel?: GroupLabel) =>
  attempt('error on refreshChannels', serverUrl, async () => {
    await Promise.all(channelIds.map((id) => refreshChannel(serverUrl, id, groupLabel)));
    return {};
  });

async function refreshChannel(serverUrl: string, channelId: string, groupLabel?: GroupLabel): Promise<void> {
  const { operator } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
  for (let tries = 0; tries < MOST_TRIES; tries++) {
    const changed = new ChangedRows(operator.database);
    const { error, channels, memberships } = await fetchMyChannel(serverUrl, '', channelId, true, groupLabel);
    changed.stop();
    if (isErrorWithStatusCode(error) && (error.status_code === 403 || error.status_code === 404)) return;
    if (error) throw error;
    if (changed.idsOf(VL_TABLES.SERVER.MY_CHANNEL).has(channelId)) continue;
    await inPostTurn(serverUrl, async () => {
      const stored = await getMyChannel(operator.database, channelId);
      // Counts alone don't make a row news.
      stored?.prepareUpdate((row) => {
        row.lastPostAt = 0;
      });
      await storeMyChannelsForTeam(serverUrl, '', channels, memberships);
    });
    return;
  }
}
