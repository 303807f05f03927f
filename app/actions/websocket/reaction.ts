/** What a server tells of reactions. Their names are taken as they come. */
import { attemptLocally } from '@/actions/attempt';
import { queryReaction } from '@/database/queries/reaction';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiReaction } from '@/types/reaction';
import type { WebSocketMessage } from '@/types/websocket';
import { safeParseJSON } from '@/utils/values';

export async function handleReactionAddedToPostEvent(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  const reaction = safeParseJSON(data.reaction);
  if (!isReaction(reaction)) return;
  EphemeralStoreSingleton.addPostChange(serverUrl, reaction.post_id);
  await attemptLocally('Failed handleReactionAddedToPostEvent', serverUrl, async ({ operator }) => {
    const postsReactions = [{ post_id: reaction.post_id, reactions: [reaction] }];
    await operator.handleReactions({ postsReactions, prepareRecordsOnly: false, skipSync: true });
    return {};
  });
}

export async function handleReactionRemovedFromPostEvent(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  const reaction = safeParseJSON(data.reaction);
  if (!isReaction(reaction)) return;
  EphemeralStoreSingleton.addPostChange(serverUrl, reaction.post_id);
  await attemptLocally('Failed handleReactionRemovedFromPostEvent', serverUrl, async ({ database, operator }) => {
    const { emoji_name, post_id, user_id } = reaction;
    const stored = await queryReaction(database, emoji_name, post_id, user_id).fetch();
    await operator.batchRecords(
      stored.map((row) => row.prepareDestroyPermanently()),
      'handleReactionRemovedFromPostEvent',
    );
    return {};
  });
}

const isReaction = (value: unknown): value is ApiReaction =>
  typeof value === 'object' && value !== null && 'emoji_name' in value && 'post_id' in value && 'user_id' in value;
