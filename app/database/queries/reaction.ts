/*
 * Looks up stored reactions, either those of one user with one emoji on a post or all that a post
 * has, the latter also as a stream.
 */
import type { Observable } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import type { ReactionModel } from '@/database/models/reaction';
import { where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';

const reactionRows = (database: Database) => database.get<ReactionModel>(VL_TABLES.SERVER.REACTION);

/**
 * The conditions apply together, so the same emoji from another user isn't found.
 */
export const queryReaction = (
  database: Database,
  emojiName: string,
  { postId, userId }: { postId: string; userId: string },
) => reactionRows(database).query(where('emoji_name', emojiName), where('post_id', postId), where('user_id', userId));

export const queryReactionsForPost = (database: Database, postId: string) =>
  reactionRows(database).query(where('post_id', postId));

export const observeReactionsForPost = (database: Database, postId: string): Observable<ReactionModel[]> =>
  queryReactionsForPost(database, postId).observe();
