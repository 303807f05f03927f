import { combineLatest, Observable, Subscription } from 'rxjs';
import { loadNewestPage } from '@/actions/remote/channel_pages';
import { PER_PAGE_DEFAULT } from '@/client/rest/constants';
import { observeChannelHistory } from '@/components/post_list/channel_history';
import { Events } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { DeviceEvents } from '@/utils/device_events';

/** After how many milliseconds somebody presses "Retry". */
const RETRY = 500;

/**
 * Asks the server for a channel's newest page whenever `ChannelPostList` does, without drawing anything, and tries again
 * as long as that fails.
 */
export function openChannelList(serverUrl: string, channelId: string): Subscription {
  const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
  let hasAsked = false;
  let wasEmpty = false;
  let asking = Promise.resolve();
  const ask = async () => {
    while (!list.closed && (await loadNewestPage(serverUrl, database, channelId)).error) await pause();
  };
  const list = new Subscription();
  list.add(
    combineLatest([observeChannelHistory(database, channelId), observeIsBusy(serverUrl, channelId)]).subscribe(
      ([{ content }, isBusy]) => {
        const { posts } = content;
        if (!posts.length && !wasEmpty) hasAsked = false;
        wasEmpty = !posts.length;
        if (isBusy || posts.length >= PER_PAGE_DEFAULT || hasAsked) return;
        hasAsked = true;
        asking = asking.then(ask);
      },
    ),
  );
  return list;
}

const pause = () => new Promise((resolve) => setTimeout(resolve, RETRY));

const observeIsBusy = (serverUrl: string, channelId: string) =>
  new Observable<boolean>((subscriber) => {
    const look = () => subscriber.next(EphemeralStoreSingleton.isLoadingMessagesForChannel(serverUrl, channelId));
    look();
    const listener = DeviceEvents.addListener(Events.LOADING_CHANNEL_POSTS, () => queueMicrotask(look));
    return () => listener.remove();
  });
