import { AppState } from 'react-native';
import { attemptLocally } from '@/actions/attempt';
import { markChannelAsViewed } from '@/actions/local/channel';
import { isChannelOpen } from '@/actions/local/main_pane';
import { fetchChannelBookmarks } from '@/actions/remote/bookmark';
import { markChannelAsRead } from '@/actions/remote/channel_switch';
import { fetchChannelStats } from '@/actions/remote/load_channels';
import { fetchPostsForChannel, fetchPostThread } from '@/actions/remote/post';
import { orResync } from '@/actions/resync';
import type { GroupLabel } from '@/client/rest/metrics';
import { Screens } from '@/constants';
import { getActiveServerUrl } from '@/database/queries/app/servers';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getLastPostInThread } from '@/database/queries/post';
import { getCurrentChannelId } from '@/database/queries/system';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { isTablet } from '@/utils/device';

/**
 * Brings what was written meanwhile in the thread and the channel on screen. Nothing is missing up to `since`; a stored
 * reply from after that may have come over the new connection, with a gap before it.
 */
export const fetchPostDataIfNeeded = (serverUrl: string, since: number, groupLabel?: GroupLabel) =>
  attemptLocally('could not fetch needed post after WS reconnect', serverUrl, async ({ database }) => {
    if ((await getActiveServerUrl()) !== serverUrl) return {};
    const screens = NavigationStoreSingleton.getScreensInStack();
    const threadId = EphemeralStoreSingleton.getCurrentThreadId();
    if (threadId && screens.includes(Screens.THREAD) && (await getIsCRTEnabled(database))) {
      const last = await getLastPostInThread(database, threadId, since);
      const options = { fromCreateAt: last?.createAt, fromPost: last?.id, direction: 'down' } as const;
      await orResync(serverUrl, fetchPostThread(serverUrl, threadId, { ...(last && options), groupLabel }));
    }
    const channelId = await getCurrentChannelId(database);
    if (channelId && isChannelOpen()) {
      // For its header. A tablet shows its first channel without a switch, which would ask for these.
      void fetchChannelStats(serverUrl, channelId, groupLabel);
      void fetchChannelBookmarks(serverUrl, channelId, groupLabel);
      const { error } = await orResync(serverUrl, fetchPostsForChannel(serverUrl, channelId, { groupLabel }));
      if (error) return { error }; // what isn't there hasn't been read
      if (AppState.currentState !== 'active' || isBehindTab()) return {}; // the list marks it once somebody looks
      void markChannelAsRead(serverUrl, channelId);
      if (!EphemeralStoreSingleton.wasNotificationTapped())
        void markChannelAsViewed(serverUrl, channelId, { keepViewTimes: true });
      EphemeralStoreSingleton.setNotificationTapped(false);
    }
    return {};
  });

/** Only a tablet keeps its channel in a tab; on a phone it covers them all. */
const isBehindTab = () => isTablet() && NavigationStoreSingleton.getVisibleTab() !== Screens.HOME;
