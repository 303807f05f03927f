/*
 * Ties a thread to a team in which it is listed. The row has nothing but the two ids, and the
 * getters lead to their records.
 */
import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { ThreadInTeamSchema } from '@/database/schema/server';
import type { TeamModel } from './team';
import type { ThreadModel } from './thread';

const { TEAM, THREAD } = VL_TABLES.SERVER;

export class ThreadInTeamModel extends modelOf(ThreadInTeamSchema, {
  teamId: 'team_id',
  threadId: 'thread_id',
}) {
  /**
   * `TeamModel` and `ThreadModel` name the same columns in their `hasMany` links, so a rename
   * concerns all three classes.
   */
  static override associations: Associations = {
    [TEAM]: belongsTo('team_id'),
    [THREAD]: belongsTo('thread_id'),
  };

  get thread() {
    return this.relation<ThreadModel>(THREAD, 'thread_id');
  }

  get team() {
    return this.relation<TeamModel>(TEAM, 'team_id');
  }
}
