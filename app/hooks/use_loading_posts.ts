import { useSyncExternalStore } from 'react';
import { DeviceEventEmitter } from 'react-native';
import { Events } from '@/constants';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { subject } from '@/state/fetching_thread';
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
  const listener = DeviceEventEmitter.addListener(Events.LOADING_CHANNEL_POSTS, () => queueMicrotask(look));
  return () => listener.remove();
}

/** Whether the server is being asked for posts of the thread. */
export const useFetchingThreadState = (rootId: string): boolean =>
  useSyncExternalStore(followThreads, () => subject.value[rootId] ?? false);

function followThreads(look: () => void) {
  const subscription = subject.subscribe(look);
  return () => subscription.unsubscribe();
}
