import type { Model } from '@/database/objects/model';
import { prepareMyChannelsForTeam } from '@/database/operator/channel_preparation';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import { prepareInDefaultCategory } from './category';

/** Prepares the records of a channel that the user has just joined, with its place in the channel list. */
export async function prepareNewChannel(
  operator: ServerDataOperator,
  { channel, membership }: { channel: ApiChannel; membership: ApiChannelMembership },
): Promise<Model[]> {
  const pending = await prepareMyChannelsForTeam(operator, [channel], { channelMembers: [membership] });
  const rows = (await Promise.all(pending)).flat();
  return [...rows, ...(await prepareInDefaultCategory(operator, channel))];
}
