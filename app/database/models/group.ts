/*
 * Describes a group and finds the channels, teams and users that belong to it. None of these hold
 * the group's id; separate link tables do, so the three getters share one query that goes through
 * the matching link table.
 */
import { VL_TABLES } from '@/constants/database';
import { on, where } from '@/database/objects/conditions';
import { type Associations, hasMany, type Model } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { GroupSchema } from '@/database/schema/server';
import type { ChannelModel } from './channel';
import type { TeamModel } from './team';
import type { UserModel } from './user';

const { CHANNEL, GROUP_CHANNEL, GROUP_MEMBERSHIP, GROUP_TEAM, TEAM, USER } = VL_TABLES.SERVER;

export class GroupModel extends modelOf(GroupSchema, {
  displayName: 'display_name',
  name: 'name',
  description: 'description',
  source: 'source',
  remoteId: 'remote_id',
  createdAt: 'created_at',
  updatedAt: 'updated_at',
  deletedAt: 'deleted_at',
  memberCount: 'member_count',
}) {
  /**
   * These are the link tables, whose rows carry `group_id`, and not the tables that the getters
   * return.
   */
  static override associations: Associations = {
    [GROUP_CHANNEL]: hasMany('group_id'),
    [GROUP_MEMBERSHIP]: hasMany('group_id'),
    [GROUP_TEAM]: hasMany('group_id'),
  };

  get channels() {
    return this.#linked<ChannelModel>(CHANNEL, GROUP_CHANNEL);
  }

  get teams() {
    return this.#linked<TeamModel>(TEAM, GROUP_TEAM);
  }

  get members() {
    return this.#linked<UserModel>(USER, GROUP_MEMBERSHIP);
  }

  /**
   * Queries `table` for the rows that have a row in `link` with this group's id. With a link from
   * g1 to c1, `channels` of g1 gives c1 and leaves out an unlinked c2.
   */
  #linked<T extends Model>(table: string, link: string) {
    return this.lazy(table, () => this.database.get<T>(table).query(on(link, where('group_id', this.id))));
  }
}
