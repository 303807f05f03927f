/** Finds out what is unread in a channel, where events don't tell. */
import { attempt } from '@/actions/attempt';
import { markChannelAsUnread, prepareAsViewed, storeMyChannelsForTeam } from '@/actions/local/channel';
import { isForbiddenOrNotFound } from '@/actions/lost_answer';
import { about, storeLatestAnswer } from '@/actions/order';
import { orAgain } from '@/actions/resync';
import type { GroupLabel } from '@/client/rest/metrics';
import { toMilliseconds } from '@/constants/duration';
import type { MyChannelModel } from '@/database/models/my_channel';
import { getMyChannel } from '@/database/queries/channel';
import { PushNotificationsSingleton } from '@/managers/push_notifications';
import type { ApiPost } from '@/types/post';
import { inNextTurn, inTurn } from '@/utils/async/in_turn';
import { fetchMyChannel } from './load_channels';

/**
 * Fetches the current state of a stored channel. Calls that wait for a running refresh share the next one.
 */
export const refreshChannel = (serverUrl: string, channelId: string, groupLabel?: GroupLabel) =>
  inNextTurn('refresh channel', `${serverUrl} ${channelId}`, () =>
    orAgain(serverUrl, () => refresh(serverUrl, channelId, groupLabel)),
  );

/** Resolves when no refresh of the channel is running, or after `REFRESHED_WITHIN`: in a busy channel it takes long. */
export const whenRefreshed = (serverUrl: string, channelId: string): Promise<void> =>
  Promise.race([
    inTurn('refresh channel', `${serverUrl} ${channelId}`, async () => {}),
    new Promise<void>((resolve) => setTimeout(resolve, REFRESHED_WITHIN)),
  ]);

const REFRESHED_WITHIN = toMilliseconds({ seconds: 3 });

const refresh = (serverUrl: string, channelId: string, groupLabel?: GroupLabel) =>
  attempt('error on refreshChannel', serverUrl, async ({ database }) => {
    const { error } = await storeLatestAnswer(serverUrl, about.channel(channelId), {
      ask: () => fetchMyChannel(serverUrl, channelId, { fetchOnly: true, groupLabel }),
      store: async ({ channels, memberships }) => {
        if (!channels || !(await getMyChannel(database, channelId))) return;
        await storeMyChannelsForTeam(serverUrl, channels, { memberships });
      },
    });
    if (error && !isForbiddenOrNotFound(error)) throw error;
    return { isNoLongerMember: isForbiddenOrNotFound(error) };
  });

/**
 * Marks a channel as unread from the post that was written at `time`. Keeps the counts, which `refreshChannel` has to
 * correct.
 */
export const markUnreadFrom = (serverUrl: string, { id, messageCount, mentionsCount }: MyChannelModel, time: number) =>
  markChannelAsUnread(serverUrl, id, { messageCount, mentionsCount, lastViewedAt: time });

/**
 * Prepares a channel as read because the current user has posted in it, unless the user has marked it as unread. While
 * this device was offline, another one may have marked the channel as unread, or as read again: so if it is unread
 * here, the server is asked for its state. Removes the channel's notifications at once.
 */
export function prepareReadByWriting(
  serverUrl: string,
  channel: MyChannelModel,
  { post, keepViewTimes }: { post: ApiPost; keepViewTimes: boolean },
): MyChannelModel[] {
  if (channel.isUnread) void refreshChannel(serverUrl, channel.id);
  if (channel.manuallyUnread || channel.lastPostAt > post.create_at) return [];
  void PushNotificationsSingleton.removeChannelNotifications(serverUrl, channel.id);
  return [prepareAsViewed(serverUrl, channel, { keepViewTimes })];
}
