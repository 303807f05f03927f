import { removePost } from '@/actions/local/post';
import { fetchPosts, fetchPostThread } from '@/actions/remote/post';
import { Screens } from '@/constants';
import { PostTypes } from '@/constants/post';
import type { PostModel } from '@/database/models/post';

interface List {
  location: string;
  channelId: string;
  rootId?: string;
  /** Sorted from oldest to newest. */
  posts: readonly PostModel[];
}

/** Is called when the list is pulled: fetches the newest posts, and removes messages that only this user can see. */
export async function refreshPosts(serverUrl: string, { location, channelId, rootId, posts }: List): Promise<void> {
  if (location === Screens.CHANNEL) await fetchPosts(serverUrl, channelId);
  if (location === Screens.THREAD && rootId) await fetchPostThread(serverUrl, rootId);
  await Promise.all(
    posts.filter(({ type }) => type === PostTypes.EPHEMERAL).map((post) => removePost(serverUrl, post)),
  );
}
