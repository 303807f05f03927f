import { removePost } from '@/actions/local/post';
import { fetchPosts, fetchPostThread } from '@/actions/remote/post';
import { Screens } from '@/constants';
import { PostTypes } from '@/constants/post';
import type { PostModel } from '@/database/models/post';
import { isOnServer } from '@/utils/post/post';

interface List {
  location: string;
  channelId: string;
  rootId?: string;
  /** Oldest first. */
  posts: readonly PostModel[];
}

/** After a pull: asks for the newest posts, and takes away the notes that only this user sees. */
export async function refreshPosts(serverUrl: string, { location, channelId, rootId, posts }: List): Promise<void> {
  if (location === Screens.CHANNEL) await fetchPosts(serverUrl, channelId);
  if (location === Screens.THREAD && rootId) {
    const last = posts.findLast(isOnServer);
    await fetchPostThread(serverUrl, rootId, {
      ...(last && { fromCreateAt: last.createAt, fromPost: last.id, direction: 'down' }),
    });
  }
  await Promise.all(
    posts.filter(({ type }) => type === PostTypes.EPHEMERAL).map((post) => removePost(serverUrl, post)),
  );
}
