/*
 * Records that a user reacted to a post with an emoji. The row holds the emoji's name and the ids
 * of both, and the getters turn the ids into records.
 */
import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { ReactionSchema } from '@/database/schema/server';
import type { PostModel } from './post';
import type { UserModel } from './user';

const { POST, USER } = VL_TABLES.SERVER;

export class ReactionModel extends modelOf(ReactionSchema, {
  createAt: 'create_at',
  emojiName: 'emoji_name',
  postId: 'post_id',
  userId: 'user_id',
}) {
  /**
   * `UserModel` has the opposite link for `user_id`, so the column name has to match there too.
   */
  static override associations: Associations = {
    [POST]: belongsTo('post_id'),
    [USER]: belongsTo('user_id'),
  };

  get user() {
    return this.relation<UserModel>(USER, 'user_id');
  }

  get post() {
    return this.relation<PostModel>(POST, 'post_id');
  }
}
