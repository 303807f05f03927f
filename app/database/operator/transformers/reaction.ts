/*
 * Fills the row for one user's reaction to a post with one emoji.
 */
import { VL_TABLES } from '@/constants/database';
import type { ReactionModel } from '@/database/models/reaction';
import { prepareBaseRecord, type TransformerArgs } from '@/database/operator/records';
import type { ApiReaction } from '@/types/reaction';

export const transformReactionRecord = ({
  database,
  value,
}: TransformerArgs<ReactionModel, ApiReaction>): ReactionModel =>
  prepareBaseRecord({
    database,
    tableName: VL_TABLES.SERVER.REACTION,
    value,
    // The emoji is kept by name, not by the id of a custom emoji's row. The reaction's own id
    // isn't set here.
    fieldsMapper: (reaction) => {
      reaction.userId = value.raw.user_id;
      reaction.postId = value.raw.post_id;
      reaction.emojiName = value.raw.emoji_name;
      reaction.createAt = value.raw.create_at;
    },
  });
