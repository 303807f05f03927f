import { attempt } from '@/actions/attempt';
import { markChannelAsUnread } from '@/actions/local/channel';
import { inPostTurn } from '@/actions/local/post_turn';
import type { GroupLabel } from '@/client/rest/metrics';
import { VL_TABLES } from '@/constants/database';
import { getMyChannel } from '@/database/queries/channel';
import { isErrorWithStatusCode } from '@/utils/client_error';
import { inNextTurn } from '@/utils/in_turn';
import { storeLatestAnswer } from './latest_answer';
import { fetchMyChannel } from './load_channels';

/**
 * Asks how much is unread in a channel, if the user is still in it. For when events can't tell, since some of them are
 * older than what is stored. Who asks while others wait joins them.
 */
export const refreshChannel = (serverUrl: string, channelId: string, groupLabel?: GroupLabel) =>
  inNextTurn(`refresh ${serverUrl} ${channelId}`, () =>
    attempt('error on refreshChannel', serverUrl, async ({ database, operator }) => {
      const answer = await storeLatestAnswer(database, {
        table: VL_TABLES.SERVER.MY_CHANNEL,
        id: channelId,
        ask: () => fetchMyChannel(serverUrl, '', channelId, true, groupLabel),
        inTurn: (store) => inPostTurn(serverUrl, store),
        async store({ error, channels, memberships }) {
          if (isGone(error) || !(await getMyChannel(database, channelId))) return;
          if (error) throw error;
          await operator.handleMyChannel({ channels, myChannels: memberships, prepareRecordsOnly: false });
        },
      });
      return { isGone: isGone(answer.error) };
    }),
  );

/** After the user has marked it as unread by hand, from a post of that time on. */
export const refreshUnreadChannel = (serverUrl: string, channelId: string, unreadFrom: number) =>
  attempt('error on refreshUnreadChannel', serverUrl, async ({ database }) => {
    const { error } = await refreshChannel(serverUrl, channelId);
    if (error) throw error;
    return inPostTurn(serverUrl, async () => {
      const { messageCount = 0, mentionsCount = 0 } = (await getMyChannel(database, channelId)) ?? {};
      return markChannelAsUnread(serverUrl, channelId, messageCount, mentionsCount, unreadFrom);
    });
  });

const isGone = (error: unknown) =>
  isErrorWithStatusCode(error) && (error.status_code === 403 || error.status_code === 404);
