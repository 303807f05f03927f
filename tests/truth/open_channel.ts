/** The channel that somebody has before them on a device without screens. */
import { Navigation } from '@platform/navigation/navigation';
import { distinctUntilChanged, firstValueFrom, map, Observable, switchMap } from 'rxjs';
import { markChannelAsRead } from '@/actions/remote/channel_switch';
import { observeChannelHistory } from '@/components/post_list/channel_history';
import { openChannelList } from '@/components/testing/open_channel';
import { Screens } from '@/constants';
import { getCurrentChannelId, observeCurrentChannelId } from '@/database/queries/system';
import type { Stretch } from './picture';
import { readPosts, storeOf } from './stored';

/** More posts than any channel of a voyage has. */
const ALL = 10_000;

/** Keeps the list of the current channel open from now on. */
export function keepChannelOpen(url: string): void {
  observeCurrentChannelId(storeOf(url))
    .pipe(switchMap((id) => new Observable(() => (id ? openScreen(url, id) : undefined))))
    .subscribe();
}

function openScreen(url: string, channelId: string) {
  void Navigation.setRoot({ name: Screens.CHANNEL });
  const list = openChannelList(url, channelId);
  list.add(Navigation.reset);
  list.add(readWhatArrives(url, channelId));
  return list;
}

/** Whoever has a channel before them has read it. Its counts rely on that. */
const readWhatArrives = (url: string, channelId: string) =>
  observeChannelHistory(storeOf(url), channelId)
    .pipe(
      map(({ content }) => content.posts.at(-1)?.id),
      distinctUntilChanged(),
    )
    .subscribe(() => void markChannelAsRead(url, channelId));

/** What shows in the open channel when one scrolls up as far as the device has its posts. */
export async function readOpenChannel(url: string): Promise<Stretch | undefined> {
  const database = storeOf(url);
  const channelId = await getCurrentChannelId(database);
  if (!channelId) return undefined;
  const history = observeChannelHistory(database, channelId);
  (await firstValueFrom(history)).postWindow.growBeyond(ALL);
  const { posts } = (await firstValueFrom(history)).content;
  const [newest] = await database.select<{ earliest: number }>(
    'select earliest from PostsInChannel where channel_id = ? order by latest desc limit 1',
    [channelId],
  );
  return {
    channelId,
    earliest: newest?.earliest ?? 0,
    posts: await readPosts(
      url,
      posts.map(({ id }) => id),
    ),
  };
}
