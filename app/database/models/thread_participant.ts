/*
 * Ties a user to a thread in which the user takes part. The row has nothing but the two ids, and
 * the getters lead to their records.
 */
import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { ThreadParticipantSchema } from '@/database/schema/server';
import type { ThreadModel } from './thread';
import type { UserModel } from './user';

const { THREAD, USER } = VL_TABLES.SERVER;

export class ThreadParticipantModel extends modelOf(ThreadParticipantSchema, {
  threadId: 'thread_id',
  userId: 'user_id',
}) {
  /**
   * `ThreadModel.participants` and `UserModel.threadParticipations` search by these columns from
   * either side.
   */
  static override associations: Associations = {
    [THREAD]: belongsTo('thread_id'),
    [USER]: belongsTo('user_id'),
  };

  get thread() {
    return this.relation<ThreadModel>(THREAD, 'thread_id');
  }

  get user() {
    return this.relation<UserModel>(USER, 'user_id');
  }
}
