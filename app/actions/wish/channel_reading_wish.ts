import { markChannelAsViewed } from '@/actions/local/channel';
import { isChannelWatched } from '@/actions/local/main_pane';
import { about, storeAnswer } from '@/actions/order';
import { getMyChannel } from '@/database/queries/channel';
import { getCurrentChannelId } from '@/database/queries/system';
import type { WishKind } from './kind';

/** The server can only be told that all of a channel is read. */
export const channelReadingWish: WishKind = {
  // The store follows the server, since reading can be undone by hand and on other devices.
  read: async () => ({}),
  ask: async () => ({}),
  show: async () => [],

  waitsForLoad: true,
  title: null,

  /**
   * A wish that is sent late must not mark messages as read that nobody has seen, or a channel that was marked as
   * unread since.
   */
  async stillHolds({ database }, channelId, { until }) {
    const channel = await getMyChannel(database, channelId);
    return channel !== undefined && channel.lastPostAt <= Number(until) && !channel.manuallyUnread;
  },

  async send({ client, database, serverUrl }, channelId, { until }) {
    if (until === null) return;
    await storeAnswer(serverUrl, about.channel(channelId), {
      ask: () => client.viewMyChannel(channelId),
      store: async ({ last_viewed_at_times }) => {
        const { lastPostAt = 0 } = (await getMyChannel(database, channelId)) ?? {};
        const readAt = last_viewed_at_times?.[channelId] ?? lastPostAt;
        if (lastPostAt <= readAt) await markChannelAsViewed(serverUrl, channelId, { keepViewTimes: true });
      },
    });
    // The server now takes this channel for the one on screen, and would send no notifications about it.
    const isOnScreen = isChannelWatched() && (await getCurrentChannelId(database)) === channelId;
    if (!isOnScreen) await client.viewMyChannel('');
  },
};
