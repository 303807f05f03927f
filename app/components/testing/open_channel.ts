/*
 * Combines a channel's stored posts with its loading state and calls `loadNewestPage` when the
 * channel is idle, has less than a page of posts and hasn't been asked for yet. Loading goes on
 * until the caller unsubscribes from the returned subscription.
 */
import { combineLatest, Observable, type Subscription } from 'rxjs';
import { loadNewestPage } from '@/actions/remote/channel_pages';
import { PER_PAGE_DEFAULT } from '@/client/rest/constants';
import { observeChannelHistory } from '@/components/post_list/channel_history';
import { Events } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { DeviceEvents } from '@/utils/device_events';
import { isOnServer } from '@/utils/post/post';

/** Asks the server for a channel's newest page whenever `ChannelPostList` does, without drawing anything. */
export function openChannelList(serverUrl: string, channelId: string): Subscription {
  const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
  let hasAsked = false;
  let wasEmpty = false;
  let asking: Promise<unknown> = Promise.resolve();
  return combineLatest([observeChannelHistory(database, channelId), observeIsBusy(serverUrl, channelId)]).subscribe(
    ([{ content }, isBusy]) => {
      const { posts } = content;
      // A channel that has just become empty may be asked for again; one that stays empty may not,
      // or each emission would start another load.
      if (!posts.length && !wasEmpty) hasAsked = false;
      wasEmpty = !posts.length;
      if (isBusy || posts.length >= PER_PAGE_DEFAULT || hasAsked) return;
      hasAsked = true;
      if (!posts.some(isOnServer) && EphemeralStoreSingleton.haveMessagesFailedForChannel(serverUrl, channelId)) return;
      // Chained, so that a second load starts only after the first has ended.
      asking = asking.then(() => loadNewestPage(serverUrl, database, channelId));
    },
  );
}

const observeIsBusy = (serverUrl: string, channelId: string) =>
  new Observable<boolean>((subscriber) => {
    // Runs once at the start because `combineLatest` emits nothing until both sources have a
    // value.
    const look = () => subscriber.next(EphemeralStoreSingleton.isLoadingMessagesForChannel(serverUrl, channelId));
    look();
    const listener = DeviceEvents.addListener(Events.LOADING_CHANNEL_POSTS, () => queueMicrotask(look));
    return () => listener.remove();
  });
