/** Handles events about reactions. Stores the emoji names as the server sends them. */

import { WebsocketEvents } from '@/constants/websocket_events';
import type { ServerDatabase } from '@/database/manager/database_manager';
import { queryReaction } from '@/database/queries/reaction';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiReaction } from '@/types/reaction';
import type { WebsocketEventMessage } from '@/types/websocket';
import { groupBy, safeParseJSON } from '@/utils/values';

/** Stores reactions that were added, and deletes those that were removed. The last event about each counts. */
export async function storeReactions(
  serverUrl: string,
  { database, operator }: ServerDatabase,
  messages: WebsocketEventMessage[],
) {
  // Holds one entry per user, post and emoji. If the same reaction is added, removed and added
  // again, one entry with `isAdded` true is left, and the database is written once.
  const last = new Map<string, { reaction: ApiReaction; isAdded: boolean }>();
  for (const { event, data } of messages) {
    const reaction = safeParseJSON(data.reaction);
    if (!isReaction(reaction)) continue;
    const { emoji_name, post_id, user_id } = reaction;
    EphemeralStoreSingleton.addPostChange(serverUrl, post_id);
    // The three parts together identify a reaction, as in `p1,u1,smile`. Setting the key again
    // overwrites the earlier event, so the messages must be in the order in which they came.
    last.set([post_id, user_id, emoji_name].join(), { reaction, isAdded: event === WebsocketEvents.REACTION_ADDED });
  }
  const reactionsThat = (isAdded: boolean) =>
    [...last.values()].flatMap((one) => (one.isAdded === isAdded ? one.reaction : []));
  // The groups hold only the reactions from these events, not the full set of a post.
  const added = groupBy(reactionsThat(true), ({ post_id }) => post_id);
  // The queries start here and are awaited below. A removed reaction that isn't stored yields no
  // rows, so nothing is deleted for it.
  const removed = reactionsThat(false).map(({ emoji_name, post_id, user_id }) =>
    queryReaction(database, emoji_name, { postId: post_id, userId: user_id }).fetch(),
  );
  const postsReactions = [...added].map(([post_id, reactions]) => ({ post_id, reactions }));
  // Both halves are only prepared here. Additions and deletions then reach the database in one
  // batch.
  const models = [
    ...(added.size ? await operator.handleReactions({ postsReactions, prepareRecordsOnly: true, skipSync: true }) : []),
    ...(await Promise.all(removed)).flat().map((row) => row.prepareDestroyPermanently()),
  ];
  await operator.batchRecords(models, 'storeReactions');
}

/**
 * Requires just the three fields that form the key above.
 */
const isReaction = (value: unknown): value is ApiReaction =>
  typeof value === 'object' && value !== null && 'emoji_name' in value && 'post_id' in value && 'user_id' in value;
