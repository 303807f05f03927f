import { useSyncExternalStore } from 'react';
import { merge } from 'rxjs';
import { Events } from '@/constants';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { failedThreads, subject } from '@/state/fetching_thread';
import { DeviceEvents } from '@/utils/device_events';
import { useServerUrl } from './server_context';

/** Whether the server is being asked for posts of the channel. */
export function useIsLoadingPosts(channelId: string): boolean {
  const serverUrl = useServerUrl();
  return useSyncExternalStore(followChannels, () =>
    EphemeralStoreSingleton.isLoadingMessagesForChannel(serverUrl, channelId),
  );
}

function followChannels(look: () => void) {
  // The event comes just before the flag changes.
  const listener = DeviceEvents.addListener(Events.LOADING_CHANNEL_POSTS, () => queueMicrotask(look));
  return () => listener.remove();
}

/** Whether the server is being asked for posts of the thread. */
export const useFetchingThreadState = (rootId: string): boolean =>
  useSyncExternalStore(followThreads, () => subject.value[rootId] ?? false);

/** Whether the server was asked for the newest replies of the thread in vain. */
export const useHasThreadFetchFailed = (rootId: string): boolean =>
  useSyncExternalStore(followThreads, () => failedThreads.value[rootId] ?? false);

function followThreads(look: () => void) {
  const subscription = merge(subject, failedThreads).subscribe(look);
  return () => subscription.unsubscribe();
}
