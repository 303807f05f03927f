/** What people do to posts that a server has. */

import { attempt } from '@/actions/attempt';
import { removePost } from '@/actions/local/post';
import { isMissing, orFoundDone } from '@/actions/lost_answer';
import { about, storeAnswer } from '@/actions/order';
import { wish } from '@/actions/wish/wish';
import { getMyChannel } from '@/database/queries/channel';
import { getPostById } from '@/database/queries/post';
import { getCurrentUserId } from '@/database/queries/system';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { serverNow } from '@/state/server_clock';
import type { ApiPost } from '@/types/post';
import { getPostIdsForCombinedUserActivityPost, isCombinedPost } from '@/utils/post/post_list';
import { markUnreadFrom, refreshChannel } from './refresh_channel';

// `editPost`, `togglePinPost` and `markPostAsUnread` do nothing when the post isn't stored, and resolve to an undefined
// `post`.

/** Also resolves to an undefined `post` when somebody has deleted it meanwhile. */
export const editPost = (serverUrl: string, postId: string, message: string) =>
  attempt('error on editPost', serverUrl, async ({ client, database, operator }) => {
    const post = await getPostById(database, postId);
    if (!post || post.deleteAt) return { post: undefined };
    const none: ApiPost[] = [];
    const posts = await storeAnswer(serverUrl, about.channel(post.channelId), {
      ask: () =>
        orFoundDone(
          async () => [await client.patchPost({ message, id: postId })],
          async () => (await isMissing(client.getPost(postId))) && none,
        ),
      store: (edited) => operator.handlePosts({ actionType: '', posts: edited, prepareRecordsOnly: false }),
    });
    return { post: posts.length ? post : undefined };
  });

/** Pins or unpins a post. Pass `wasPinned`, the state that the user saw, if the stored one may have changed since. */
export const togglePinPost = (serverUrl: string, postId: string, { wasPinned }: { wasPinned?: boolean } = {}) =>
  attempt('error on togglePinPost', serverUrl, async ({ client, database, operator }) => {
    const post = await getPostById(database, postId);
    if (!post) return { post };
    const isPinned = wasPinned ?? post.isPinned;
    await storeAnswer(serverUrl, about.channel(post.channelId), {
      ask: () =>
        orFoundDone(
          () => (isPinned ? client.unpinPost(postId) : client.pinPost(postId)),
          async () => (await client.getPost(postId)).is_pinned !== isPinned,
        ),
      store: () => {
        post.prepareUpdate((row) => {
          row.isPinned = !isPinned;
        });
        return operator.batchRecords([post], 'togglePinPost');
      },
    });
    return { post };
  });

/** Marks this post and all later ones of its channel as unread. */
export const markPostAsUnread = (serverUrl: string, postId: string) =>
  attempt('error on markPostAsUnread', serverUrl, async ({ client, database }) => {
    const [userId, post] = await Promise.all([getCurrentUserId(database), getPostById(database, postId)]);
    if (!userId || !post) return { post };
    const { channelId, createAt } = post;
    await (await wish(serverUrl, { kind: 'channel_reading', subject: channelId, value: { until: null } })).sent;
    await storeAnswer(serverUrl, about.channel(channelId), {
      ask: () =>
        orFoundDone(
          () => client.markPostAsUnread(userId, postId),
          async () => (await client.getMyChannelMember(channelId)).last_viewed_at < createAt,
        ),
      store: async () => {
        const channel = await getMyChannel(database, channelId);
        if (channel) await markUnreadFrom(serverUrl, channel, createAt);
      },
    });
    await refreshChannel(serverUrl, channelId);
    return { post };
  });

interface Deletable {
  id: string;
  type: string;
  props?: Record<string, unknown> | null;
}

/** Deletes a post. For a row that combines several posts about people joining and leaving, deletes all of them. */
export const deletePost = (serverUrl: string, post: Deletable) =>
  attempt('error on deletePost', serverUrl, async ({ client }) => {
    const ids = isCombinedPost(post) ? getPostIdsForCombinedUserActivityPost(post.id) : [post.id];
    const remove = async (id: string) => {
      await orFoundDone(
        () => client.deletePost(id),
        () => isMissing(client.getPost(id)),
      );
      // An answer from before the deletion may still be on its way, and mustn't bring the post back.
      EphemeralStoreSingleton.addPostChange(serverUrl, id, { deleted: true });
    };
    await Promise.all(ids.map(remove));
    return { post: await removePost(serverUrl, post) };
  });

export const acknowledgePost = (serverUrl: string, postId: string) =>
  acknowledge(serverUrl, postId, serverNow(serverUrl));

export const unacknowledgePost = (serverUrl: string, postId: string) => acknowledge(serverUrl, postId, null);

const acknowledge = (serverUrl: string, postId: string, acknowledged_at: number | null) =>
  wish(serverUrl, { kind: 'acknowledgement', subject: postId, value: { acknowledged_at } });
