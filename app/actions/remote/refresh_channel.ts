/** What is unread in a channel, where events can't tell. */
import { attempt } from '@/actions/attempt';
import { markChannelAsUnread, markChannelAsViewed, storeMyChannelsForTeam } from '@/actions/local/channel';
import { about, storeLatestAnswer } from '@/actions/order';
import { orResync } from '@/actions/resync';
import type { GroupLabel } from '@/client/rest/metrics';
import type { MyChannelModel } from '@/database/models/my_channel';
import { getMyChannel } from '@/database/queries/channel';
import type { ApiPost } from '@/types/post';
import { inNextTurn } from '@/utils/async/in_turn';
import { isErrorWithStatusCode } from '@/utils/server/client_error';
import { fetchMyChannel } from './load_channels';

/** Asks how a stored channel stands, and tells whether the user is no longer in it. Who asks while others wait joins them. */
export const refreshChannel = (serverUrl: string, channelId: string, groupLabel?: GroupLabel) =>
  inNextTurn(`refresh ${serverUrl} ${channelId}`, () => orResync(serverUrl, refresh(serverUrl, channelId, groupLabel)));

const refresh = (serverUrl: string, channelId: string, groupLabel?: GroupLabel) =>
  attempt('error on refreshChannel', serverUrl, async ({ database }) => {
    const { error } = await storeLatestAnswer(serverUrl, about.channel(channelId), {
      ask: () => fetchMyChannel(serverUrl, channelId, { fetchOnly: true, groupLabel }),
      store: async ({ channels, memberships }) => {
        if (!channels || !(await getMyChannel(database, channelId))) return;
        await storeMyChannelsForTeam(serverUrl, channels, { memberships });
      },
    });
    if (error && !isGone(error)) throw error;
    return { isGone: isGone(error) };
  });

/** The server says that there is no such thing for this user. */
export const isGone = (error: unknown): boolean =>
  isErrorWithStatusCode(error) && (error.status_code === 403 || error.status_code === 404);

/** By hand, from a post of that time on. The counts stay until the channel is refreshed. */
export const markUnreadFrom = (serverUrl: string, { id, messageCount, mentionsCount }: MyChannelModel, time: number) =>
  markChannelAsUnread(serverUrl, id, { messageCount, mentionsCount, lastViewedAt: time });

/**
 * Who writes in a channel has read it, unless it is unread by hand. That may have been done or undone while this device
 * didn't listen, and no answer tells of it: so the server is asked about a channel that was unread.
 */
export async function prepareReadByWriting(
  serverUrl: string,
  channel: MyChannelModel,
  { post, keepViewTimes }: { post: ApiPost; keepViewTimes: boolean },
): Promise<MyChannelModel[]> {
  if (channel.isUnread) void refreshChannel(serverUrl, channel.id);
  if (channel.manuallyUnread || channel.lastPostAt > post.create_at) return [];
  const { member } = await markChannelAsViewed(serverUrl, channel.id, { keepViewTimes, prepareRecordsOnly: true });
  return member ? [member] : [];
}
