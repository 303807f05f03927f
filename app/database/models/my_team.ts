/*
 * Holds the user's roles in a team. The row shares its id with the team, so the `id` column serves
 * as the link as well.
 */
import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { MyTeamSchema } from '@/database/schema/server';
import type { TeamModel } from './team';

const { TEAM } = VL_TABLES.SERVER;

export class MyTeamModel extends modelOf(MyTeamSchema, {
  roles: 'roles',
}) {
  /**
   * A row saved under another id than the team's would lead nowhere.
   */
  static override associations: Associations = {
    [TEAM]: belongsTo('id'),
  };

  get team() {
    return this.relation<TeamModel>(TEAM, 'id');
  }
}
