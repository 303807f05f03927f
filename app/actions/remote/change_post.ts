/** What people do to posts that a server has. */
import { attempt } from '@/actions/attempt';
import { addPostAcknowledgement, removePost, removePostAcknowledgement } from '@/actions/local/post';
import { inPostTurn } from '@/actions/local/post_turn';
import { Post } from '@/constants';
import { getPostById } from '@/database/queries/post';
import { getCurrentUserId } from '@/database/queries/system';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { getPostIdsForCombinedUserActivityPost } from '@/utils/post_list';
import { refreshUnreadChannel } from './refresh_channel';

// These leave a post alone that isn't stored, and give none.

export const editPost = (serverUrl: string, postId: string, message: string) =>
  attempt('error on editPost', serverUrl, async ({ client, database, operator }) => {
    const post = await getPostById(database, postId);
    if (post) {
      const edited = await client.patchPost({ message, id: postId });
      await inPostTurn(serverUrl, () => operator.handlePosts({ actionType: '', posts: [edited] }));
    }
    return { post };
  });

export const togglePinPost = (serverUrl: string, postId: string) =>
  attempt('error on togglePinPost', serverUrl, async ({ client, database, operator }) => {
    const post = await getPostById(database, postId);
    if (post) {
      const { isPinned } = post;
      await (isPinned ? client.unpinPost(postId) : client.pinPost(postId));
      post.prepareUpdate((row) => {
        row.isPinned = !isPinned;
      });
      await operator.batchRecords([post], 'togglePinPost');
    }
    return { post };
  });

/** Everything from this post on is to be read another time. */
export const markPostAsUnread = (serverUrl: string, postId: string) =>
  attempt('error on markPostAsUnread', serverUrl, async ({ client, database }) => {
    const [userId, post] = await Promise.all([getCurrentUserId(database), getPostById(database, postId)]);
    if (!userId || !post) return { post };
    const { channelId, createAt } = post;
    await client.markPostAsUnread(userId, postId);
    const { error } = await refreshUnreadChannel(serverUrl, channelId, createAt);
    return error ? { error } : { post };
  });

interface Deletable {
  id: string;
  type: string;
  props?: Record<string, unknown> | null;
}

/** A row that stands for several posts, about people coming and going, takes them along: all of them or none. */
export const deletePost = (serverUrl: string, post: Deletable) =>
  attempt('error on deletePost', serverUrl, async ({ client }) => {
    const isCombined = post.type === Post.POST_TYPES.COMBINED_USER_ACTIVITY && Boolean(post.props?.system_post_ids);
    const ids = isCombined ? getPostIdsForCombinedUserActivityPost(post.id) : [post.id];
    await Promise.all(ids.map((id) => client.deletePost(id)));
    return { post: await removePost(serverUrl, post) };
  });

// While these run, the server's event about them is left to them.

export async function acknowledgePost(serverUrl: string, postId: string) {
  EphemeralStoreSingleton.setAcknowledgingPost(postId);
  const result = await attempt('error on acknowledgePost', serverUrl, async ({ client, database }) => {
    const userId = await getCurrentUserId(database);
    const { acknowledged_at } = await client.acknowledgePost(postId, userId);
    return addPostAcknowledgement(serverUrl, postId, userId, acknowledged_at);
  });
  EphemeralStoreSingleton.unsetAcknowledgingPost(postId);
  return result;
}

export async function unacknowledgePost(serverUrl: string, postId: string) {
  EphemeralStoreSingleton.setUnacknowledgingPost(postId);
  const result = await attempt('error on unacknowledgePost', serverUrl, async ({ client, database }) => {
    const userId = await getCurrentUserId(database);
    await client.unacknowledgePost(postId, userId);
    return removePostAcknowledgement(serverUrl, postId, userId);
  });
  EphemeralStoreSingleton.unsetUnacknowledgingPost(postId);
  return result;
}
