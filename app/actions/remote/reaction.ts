/** The current user's reactions to posts. All names of one emoji count as the same reaction. */

import { attempt, attemptLocally } from '@/actions/attempt';
import { addRecentReaction } from '@/actions/local/reaction';
import { aboutPost, storeAnswer } from '@/actions/order';
import type { ReactionModel } from '@/database/models/reaction';
import { where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getRecentPostsInChannel, getRecentPostsInThread } from '@/database/queries/post';
import { queryReactionsForPost } from '@/database/queries/reaction';
import { getCurrentChannelId, getCurrentUserId } from '@/database/queries/system';
import { isOnServer } from '@/utils/post/post';

export const addReaction = (serverUrl: string, postId: string, emojiName: string) =>
  attempt('error on addReaction', serverUrl, async ({ client, database, operator }) => {
    const { alias, stored, userId } = await findOwnReactions(database, postId, emojiName);
    if (stored.length) {
      return { reaction: { user_id: userId, post_id: postId, emoji_name: alias, create_at: 0 } };
    }
    const reaction = await storeAnswer(serverUrl, await aboutPost(database, postId), {
      ask: () => client.addReaction(userId, postId, alias),
      store: (added) =>
        operator.handleReactions({ postsReactions: [{ post_id: postId, reactions: [added] }], skipSync: true }),
    });
    await addRecentReaction(serverUrl, [emojiName]);
    return { reaction };
  });

/** Gives the stored reactions that it has removed. */
export const removeReaction = (serverUrl: string, postId: string, emojiName: string) =>
  attempt('error on removeReaction', serverUrl, async ({ client, database, operator }) => {
    const { alias, stored, userId } = await findOwnReactions(database, postId, emojiName);
    const names = stored.length ? stored.map((reaction) => reaction.emojiName) : [alias];
    await storeAnswer(serverUrl, await aboutPost(database, postId), {
      ask: () => Promise.all(names.map((name) => client.removeReaction(userId, postId, name))),
      store: () =>
        operator.batchRecords(
          stored.map((reaction) => reaction.prepareDestroyPermanently()),
          'removeReaction',
        ),
    });
    return { reaction: stored };
  });

export async function toggleReaction(serverUrl: string, postId: string, emojiName: string) {
  const isAdded = await getIsReactionAlreadyAddedToPost(serverUrl, postId, emojiName);
  if (typeof isAdded !== 'boolean') return isAdded;
  return isAdded ? removeReaction(serverUrl, postId, emojiName) : addReaction(serverUrl, postId, emojiName);
}

export async function getIsReactionAlreadyAddedToPost(
  serverUrl: string,
  postId: string,
  emojiName: string,
): Promise<boolean | { error: Error }> {
  const { error, stored } = await attemptLocally(
    'error on getIsReactionAlreadyAddedToPost',
    serverUrl,
    ({ database }) => findOwnReactions(database, postId, emojiName),
  );
  return error ? { error } : stored.length > 0;
}

/** Reacts to the newest post of a thread (`rootId`) or else of a channel, by default the current one. */
export const handleReactionToLatestPost = (
  serverUrl: string,
  emojiName: string,
  { add, rootId, channelId }: { add: boolean; rootId?: string; channelId?: string },
) =>
  attemptLocally('Failed handleReactionToLatestPost', serverUrl, async ({ database }) => {
    const posts = rootId
      ? await getRecentPostsInThread(database, rootId)
      : await getRecentPostsInChannel(database, channelId || (await getCurrentChannelId(database)));
    const hidesReplies = !rootId && (await getIsCRTEnabled(database));
    const post = posts.find((one) => isOnServer(one) && !(hidesReplies && one.rootId));
    if (!post) throw new Error('There is no post to react to');
    return add ? addReaction(serverUrl, post.id, emojiName) : removeReaction(serverUrl, post.id, emojiName);
  });

async function findOwnReactions(database: Database, postId: string, emojiName: string) {
  const { getEmojiFirstAlias } = await import('@/utils/emoji/emoji');
  const alias = getEmojiFirstAlias(emojiName);
  const userId = await getCurrentUserId(database);
  const own: ReactionModel[] = await queryReactionsForPost(database, postId).extend(where('user_id', userId)).fetch();
  return { alias, userId, stored: own.filter((reaction) => getEmojiFirstAlias(reaction.emojiName) === alias) };
}
