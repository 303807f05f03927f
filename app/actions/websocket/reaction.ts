/** Handles events about reactions. Stores the emoji names as the server sends them. */

import { queryReaction } from '@/database/queries/reaction';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiReaction } from '@/types/reaction';
import type { WebSocketMessage } from '@/types/websocket';
import { safeParseJSON } from '@/utils/values';
import { handleInPostTurn } from './handle';

export const handleReactionAddedToPostEvent = (serverUrl: string, { data }: WebSocketMessage) =>
  handleInPostTurn('handleReactionAddedToPostEvent', serverUrl, async ({ operator }) => {
    const reaction = safeParseJSON(data.reaction);
    if (!isReaction(reaction)) return;
    EphemeralStoreSingleton.addPostChange(serverUrl, reaction.post_id);
    const postsReactions = [{ post_id: reaction.post_id, reactions: [reaction] }];
    await operator.handleReactions({ postsReactions, prepareRecordsOnly: false, skipSync: true });
  });

export const handleReactionRemovedFromPostEvent = (serverUrl: string, { data }: WebSocketMessage) =>
  handleInPostTurn('handleReactionRemovedFromPostEvent', serverUrl, async ({ database, operator }) => {
    const reaction = safeParseJSON(data.reaction);
    if (!isReaction(reaction)) return;
    const { emoji_name, post_id, user_id } = reaction;
    EphemeralStoreSingleton.addPostChange(serverUrl, post_id);
    const stored = await queryReaction(database, emoji_name, { postId: post_id, userId: user_id }).fetch();
    await operator.batchRecords(
      stored.map((row) => row.prepareDestroyPermanently()),
      'handleReactionRemovedFromPostEvent',
    );
  });

const isReaction = (value: unknown): value is ApiReaction =>
  typeof value === 'object' && value !== null && 'emoji_name' in value && 'post_id' in value && 'user_id' in value;
