/*
 * Brings the stored reactions of posts in line with received lists. The rows of all the posts are
 * read with one query and split by post; then each post's rows are compared with its list by user
 * and emoji, which yields rows to create and rows to delete. The models of all posts are written
 * in one batch or returned prepared.
 */
import { VL_TABLES } from '@/constants/database';
import type { ReactionModel } from '@/database/models/reaction';
import type { ApiReaction } from '@/types/reaction';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { getRawRecordPairs, retrieveRecords, transformerOf } from './records';

export interface PostReactions {
  post_id: string;
  reactions: ApiReaction[];
}

interface HandleReactions {
  postsReactions: PostReactions[] | undefined;
  prepareRecordsOnly: boolean;
  /** Only add reactions. Otherwise stored reactions that the list lacks are deleted. */
  skipSync?: boolean;
}

export async function handleReactions(
  operator: BaseDataOperator,
  { postsReactions, prepareRecordsOnly, skipSync = false }: HandleReactions,
): Promise<ReactionModel[]> {
  if (isEmptyInput(postsReactions, 'postsReactions', 'handleReactions method')) return [];
  const stored = await retrieveRecords<ReactionModel>(operator.database, VL_TABLES.SERVER.REACTION, {
    column: 'post_id',
    values: postsReactions.map(({ post_id }) => post_id),
  });
  // Every received post starts with an empty list, so the loop below finds a place for each row.
  const storedByPost = new Map<string, ReactionModel[]>(postsReactions.map(({ post_id }) => [post_id, []]));
  for (const reaction of stored) storedByPost.get(reaction.postId)?.push(reaction);
  const models = postsReactions.flatMap(({ post_id, reactions }) => {
    // A post whose received list is empty still gets here, and without `skipSync` loses all its
    // stored reactions.
    const { createReactions, deleteReactions } = sanitizeReactions(storedByPost.get(post_id) ?? [], reactions);
    return operator.prepareRecords({
      createRaws: getRawRecordPairs(createReactions),
      deleteRaws: skipSync ? [] : deleteReactions,
      transformer: transformReactionRecord,
    });
  });
  if (!prepareRecordsOnly) await operator.batchRecords(models, 'handleReactions');
  return models;
}

/** Finds the reactions to create, and the stored ones to delete because they are gone or stored twice. */
export function sanitizeReactions(stored: ReactionModel[], raws: ApiReaction[]) {
  // The key has no post id, so both arguments must belong to the same post. Of rows stored twice,
  // the last one stays in the map.
  const storedByKey = new Map(stored.map((record) => [`${record.userId}-${record.emojiName}`, record]));
  const rawsByKey = new Map(raws.map((raw) => [`${raw.user_id}-${raw.emoji_name}`, raw]));
  // Holds the one row to keep for each received key. If rows A and B both stand for the same user
  // and emoji, the map has B, so A is deleted and nothing is created. New keys add undefined,
  // which matches no stored row.
  const present = new Set([...rawsByKey.keys()].map((key) => storedByKey.get(key)));
  return {
    createReactions: [...rawsByKey].filter(([key]) => !storedByKey.has(key)).map(([, raw]) => raw),
    deleteReactions: stored.filter((record) => !present.has(record)),
  };
}

export const transformReactionRecord = transformerOf<ReactionModel, ApiReaction>(
  VL_TABLES.SERVER.REACTION,
  (reaction, raw) => {
    reaction.userId = raw.user_id;
    reaction.postId = raw.post_id;
    reaction.emojiName = raw.emoji_name;
    reaction.createAt = raw.create_at;
  },
);
