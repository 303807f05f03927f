import { useSyncExternalStore } from 'react';
import { merge } from 'rxjs';
import { Events } from '@/constants';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { failedThreads, subject } from '@/state/fetching_thread';
import { DeviceEvents } from '@/utils/device_events';
import { useServerUrl } from './server_context';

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

/** Whether a request for the thread's posts is under way. */
export const useFetchingThreadState = (rootId: string): boolean =>
  useSyncExternalStore(followThreads, () => subject.value[rootId] ?? false);

/** Whether the last request for the thread's newest replies has failed. */
export const useHasThreadFetchFailed = (rootId: string): boolean =>
  useSyncExternalStore(followThreads, () => failedThreads.value[rootId] ?? false);

function followThreads(look: () => void) {
  const subscription = merge(subject, failedThreads).subscribe(look);
  return () => subscription.unsubscribe();
}
