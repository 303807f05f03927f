/**
 * Notes which channel the user is leaving, so that they aren't told that somebody has removed them. The note is stored,
 * since the app may be closed before the server answers: then only the next load finds the channel gone.
 */
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { setLeavingChannelId } from '@/database/operator/system_values';
import { getLeavingChannelId } from '@/database/queries/system';

/** For work by which the user leaves or archives a channel. */
export async function whileLeaving<T>(operator: ServerDataOperator, channelId: string, leave: () => Promise<T>) {
  await setLeavingChannelId(operator, channelId);
  try {
    return await leave();
  } finally {
    await endLeaving(operator, channelId);
  }
}

/** Forgets that the user was leaving the channel, and resolves to whether they were. */
export async function endLeaving(operator: ServerDataOperator, channelId: string): Promise<boolean> {
  const isLeaving = (await getLeavingChannelId(operator.database)) === channelId;
  if (isLeaving) await setLeavingChannelId(operator, '');
  return isLeaving;
}
