import { attemptLocally } from '@/actions/attempt';
import { markChannelAsViewed } from '@/actions/local/channel';
import { isChannelOpen, isChannelWatched } from '@/actions/local/main_pane';
import { fetchChannelBookmarks } from '@/actions/remote/bookmark';
import { markChannelAsRead } from '@/actions/remote/channel_switch';
import { fetchChannelStats } from '@/actions/remote/load_channels';
import { fetchPostsForChannel, fetchPostThread } from '@/actions/remote/post';
import { orResync, patiently } from '@/actions/resync';
import type { GroupLabel } from '@/client/rest/metrics';
import { Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getMyChannel } from '@/database/queries/channel';
import { getCurrentChannelId } from '@/database/queries/system';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';

/** Fetches what the open thread and channel have missed. */
export const fetchPostDataIfNeeded = (serverUrl: string, groupLabel?: GroupLabel) =>
  attemptLocally('could not fetch needed post after WS reconnect', serverUrl, async ({ database }) => {
    if ((await DatabaseManagerSingleton.getActiveServerUrl()) !== serverUrl) return {};
    const screens = NavigationStoreSingleton.getScreensInStack();
    const threadId = EphemeralStoreSingleton.getCurrentThreadId();
    if (threadId && screens.includes(Screens.THREAD)) {
      void fetchPostThread(serverUrl, threadId, { groupLabel }); // nothing waits for it: a long thread takes many requests
    }
    const channelId = await getCurrentChannelId(database);
    if (channelId && isChannelOpen()) {
      // The channel's header shows its counts and bookmarks. `switchToChannelById` usually fetches them, but a tablet
      // opens its first channel without it.
      void fetchChannelStats(serverUrl, channelId, { groupLabel });
      void fetchChannelBookmarks(serverUrl, channelId, { groupLabel });
      const fetch = () => fetchPostsForChannel(serverUrl, channelId, { groupLabel });
      const { error } = await orResync(serverUrl, patiently(serverUrl, fetch));
      if (error) return { error }; // without its posts, the user can't have read the channel
      const isOnScreen = isChannelWatched() && (await getCurrentChannelId(database)) === channelId;
      if (!isOnScreen) return {}; // the list of posts marks the channel as read when the user looks at it
      void markChannelAsRead(serverUrl, channelId, { isLoaded: true });
      if (!EphemeralStoreSingleton.wasNotificationTapped()) {
        // A line marks where new messages begin. Messages that came while the user was away belong below it. Messages
        // that came while the user was reading don't move it.
        const { isUnread, lastViewedAt = 0, manuallyUnread } = (await getMyChannel(database, channelId)) ?? {};
        const keepViewTimes = !isUnread || !EphemeralStoreSingleton.isFromBeforeLook(serverUrl, lastViewedAt);
        if (!manuallyUnread) void markChannelAsViewed(serverUrl, channelId, { keepViewTimes });
      }
      EphemeralStoreSingleton.setNotificationTapped(false);
    }
    return {};
  });
