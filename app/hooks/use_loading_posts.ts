import { useSyncExternalStore } from 'react';
import { Events } from '@/constants';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { fetchingThreads, threadKey } from '@/state/fetching_thread';
import { DeviceEvents } from '@/utils/device_events';
import { useServerUrl } from './server_context';
import { useKept } from './use_store';

/** Whether a request for the thread's posts is under way. */
export const useFetchingThreadState = (rootId: string): boolean =>
  useKept(fetchingThreads, threadKey(useServerUrl(), rootId))[0];

/** Whether a request for the channel's posts is under way. */
export function useIsLoadingPosts(channelId: string): boolean {
  const serverUrl = useServerUrl();
  return useSyncExternalStore(followChannels, () =>
    EphemeralStoreSingleton.isLoadingMessagesForChannel(serverUrl, channelId),
  );
}

function followChannels(look: () => void) {
  // `LOADING_CHANNEL_POSTS` is emitted just before the flag in `EphemeralStoreSingleton` changes.
  const listener = DeviceEvents.addListener(Events.LOADING_CHANNEL_POSTS, () => queueMicrotask(look));
  return () => listener.remove();
}
