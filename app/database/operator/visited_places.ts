/**
 * Remembers the last visited channels of each team, and the last visited teams. The threads screen counts as a channel.
 */
import { Screens } from '@/constants';
import { SYSTEM_IDENTIFIERS as KEYS } from '@/constants/database';
import type { TeamChannelHistoryModel } from '@/database/models/team_channel_history';
import { getMyChannel } from '@/database/queries/channel';
import { getTeamHistory } from '@/database/queries/system';
import { getTeamChannelHistory } from '@/database/queries/team';
import { logError } from '@/utils/log';
import type { ServerDataOperator } from './server_operator';

/** How many visited channels are kept for each team. The list of visited teams is only cut when a team is removed. */
const HISTORY_LENGTH = 5;

export async function addChannelToTeamHistory(
  operator: ServerDataOperator,
  teamId: string,
  { channelId, prepareRecordsOnly }: { channelId: string; prepareRecordsOnly: boolean },
): Promise<TeamChannelHistoryModel[]> {
  const { database } = operator;
  const [isMember, visited] = await Promise.all([
    channelId === Screens.GLOBAL_THREADS || getMyChannel(database, channelId),
    getTeamChannelHistory(database, teamId),
  ]);
  if (!isMember) return [];
  const history = moveToFront(visited, channelId).slice(0, HISTORY_LENGTH);
  const teamChannelHistories = [{ id: teamId, channel_ids: history }];
  return operator.handleTeamChannelHistory({ teamChannelHistories, prepareRecordsOnly });
}

const moveToFront = (ids: string[], id: string) => [id, ...ids.filter((other) => other !== id)];

export async function removeChannelFromTeamHistory(
  operator: ServerDataOperator,
  teamId: string,
  channelId: string,
): Promise<TeamChannelHistoryModel[]> {
  try {
    const history = await getTeamChannelHistory(operator.database, teamId);
    if (!history.includes(channelId)) return [];
    const teamChannelHistories = [{ id: teamId, channel_ids: history.filter((id) => id !== channelId) }];
    return await operator.handleTeamChannelHistory({ teamChannelHistories, prepareRecordsOnly: false });
  } catch (error) {
    logError('error on removeChannelFromTeamHistory', error);
    return [];
  }
}

export async function addTeamToTeamHistory(
  operator: ServerDataOperator,
  teamId: string,
  { prepareRecordsOnly }: { prepareRecordsOnly: boolean },
) {
  const history = moveToFront(await getTeamHistory(operator.database), teamId);
  return patchTeamHistory(operator, history, { prepareRecordsOnly });
}

/** Does nothing when the team isn't in the history. */
export async function removeTeamFromTeamHistory(
  operator: ServerDataOperator,
  teamId: string,
  { prepareRecordsOnly }: { prepareRecordsOnly: boolean },
) {
  const history = await getTeamHistory(operator.database);
  if (!history.includes(teamId)) return undefined;
  const rest = history.filter((id) => id !== teamId).slice(0, HISTORY_LENGTH);
  return patchTeamHistory(operator, rest, { prepareRecordsOnly });
}

export const patchTeamHistory = (
  operator: ServerDataOperator,
  teamIds: string[],
  { prepareRecordsOnly }: { prepareRecordsOnly: boolean },
) =>
  operator.handleSystem({
    systems: [{ id: KEYS.TEAM_HISTORY, value: JSON.stringify(teamIds) }],
    prepareRecordsOnly,
  });
