/*
 * Keeps an `earliest` and a `latest` bound for the posts of a thread and leads to the post that
 * the thread hangs on.
 */
import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { PostInThreadSchema } from '@/database/schema/server';
import type { PostModel } from './post';

const { POST } = VL_TABLES.SERVER;

export class PostsInThreadModel extends modelOf(PostInThreadSchema, {
  earliest: 'earliest',
  latest: 'latest',
  rootId: 'root_id',
}) {
  static override associations: Associations = {
    [POST]: belongsTo('root_id'),
  };

  /**
   * Gives the one post that `root_id` names, not the replies.
   */
  get post() {
    return this.relation<PostModel>(POST, 'root_id');
  }
}
