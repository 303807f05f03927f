import { attemptLocally } from '@/actions/attempt';
import { ephemeralPost, storeEphemeralPosts } from '@/actions/local/post';
import { Post } from '@/constants';
import { getCurrentUserId } from '@/database/queries/system';
import { fetchPostAuthors } from './post_author';

/** Shows a message in a channel that only this user sees. Its author is the current user, unless `userId` is given. */
export const sendEphemeralPost = (
  serverUrl: string,
  message: string,
  { channelId, rootId = '', userId }: { channelId: string; rootId?: string; userId?: string },
) =>
  attemptLocally('Failed sendEphemeralPost', serverUrl, async ({ database }) => {
    if (!channelId) throw new Error('channel Id not defined');
    const user_id = userId || (await getCurrentUserId(database));
    const post = ephemeralPost({
      user_id,
      channel_id: channelId,
      root_id: rootId,
      message,
      type: Post.POST_TYPES.EPHEMERAL,
    });
    await fetchPostAuthors(serverUrl, [post]);
    const [stored] = await storeEphemeralPosts(serverUrl, [post]);
    return { post: stored };
  });
