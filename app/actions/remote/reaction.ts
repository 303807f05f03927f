/** The current user's reactions to posts. All names of one emoji count as the same reaction. */

import { attemptLocally } from '@/actions/attempt';
import { addRecentReaction } from '@/actions/local/reaction';
import { wish } from '@/actions/wish/wish';
import { where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getRecentPostsInChannel, getRecentPostsInThread } from '@/database/queries/post';
import { queryReactionsForPost } from '@/database/queries/reaction';
import { getCurrentChannelId, getCurrentUserId } from '@/database/queries/system';
import { isOnServer } from '@/utils/post/post';

export const addReaction = (serverUrl: string, postId: string, emojiName: string) =>
  react(serverUrl, postId, { emojiName, choose: () => true });

export const removeReaction = (serverUrl: string, postId: string, emojiName: string) =>
  react(serverUrl, postId, { emojiName, choose: () => false });

export const toggleReaction = (serverUrl: string, postId: string, emojiName: string) =>
  react(serverUrl, postId, { emojiName, choose: (isThere) => !isThere });

/** Whether the current user has reacted to the post with this emoji. @public */
export async function getIsReactionAlreadyAddedToPost(
  serverUrl: string,
  postId: string,
  emojiName: string,
): Promise<boolean | { error: Error }> {
  const { error, storedNames } = await attemptLocally(
    'error on getIsReactionAlreadyAddedToPost',
    serverUrl,
    ({ database }) => findOwnReactions(database, postId, emojiName),
  );
  return error ? { error } : storedNames.length > 0;
}

interface Choice {
  emojiName: string;
  /** Gets whether the user has reacted with this emoji, and returns whether the reaction should be there. */
  choose: (isThere: boolean) => boolean;
  onRefused?: () => Promise<void>;
}

const react = (serverUrl: string, postId: string, { emojiName, choose, onRefused }: Choice) =>
  attemptLocally('error on react', serverUrl, async ({ database }) => {
    const { alias, storedNames } = await findOwnReactions(database, postId, emojiName);
    const isThere = storedNames.length > 0;
    const isWanted = choose(isThere);
    if (isWanted && isThere) return {};
    const value = Object.fromEntries((isThere ? storedNames : [alias]).map((name) => [name, isWanted]));
    const { error } = await wish(serverUrl, { kind: 'reaction', subject: `${postId} ${alias}`, value, onRefused });
    if (error) return { error };
    if (isWanted) await addRecentReaction(serverUrl, [emojiName]);
    return {};
  });

interface ToLatest {
  add: boolean;
  rootId?: string;
  channelId?: string;
  /** Is called when the server refuses the reaction, which may be long after it was stored. */
  onRefused?: () => Promise<void>;
}

/** Reacts to the newest post of a thread (`rootId`) or else of a channel, by default the current one. */
export const handleReactionToLatestPost = (
  serverUrl: string,
  emojiName: string,
  { add, rootId, channelId, onRefused }: ToLatest,
) =>
  attemptLocally('Failed handleReactionToLatestPost', serverUrl, async ({ database }) => {
    const posts = rootId
      ? await getRecentPostsInThread(database, rootId)
      : await getRecentPostsInChannel(database, channelId || (await getCurrentChannelId(database)));
    const hidesReplies = !rootId && (await getIsCRTEnabled(database));
    const post = posts.find((one) => isOnServer(one) && !(hidesReplies && one.rootId));
    if (!post) throw new Error('There is no post to react to');
    return react(serverUrl, post.id, { emojiName, choose: () => add, onRefused });
  });

/** `alias` is the emoji's first name; what is stored may have another. */
async function findOwnReactions(database: Database, postId: string, emojiName: string) {
  const { getEmojiFirstAlias } = await import('@/utils/emoji/emoji');
  const alias = getEmojiFirstAlias(emojiName);
  const userId = await getCurrentUserId(database);
  const own = await queryReactionsForPost(database, postId).extend(where('user_id', userId)).fetch();
  const names = own.map((reaction) => reaction.emojiName);
  return { alias, storedNames: names.filter((name) => getEmojiFirstAlias(name) === alias) };
}
