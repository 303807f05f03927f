import { VL_TABLES } from '@/constants/database';
import { sortBy } from '@/database/objects/conditions';
import { type Associations, belongsTo, hasMany } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { CategorySchema } from '@/database/schema/server';
import type { ApiCategory } from '@/types/category';
import type { CategoryChannelModel } from './category_channel';
import type { TeamModel } from './team';

const { CATEGORY_CHANNEL, TEAM } = VL_TABLES.SERVER;

export class CategoryModel extends modelOf(CategorySchema, {
  /** Only this device knows it; the server isn't told. */
  collapsed: 'collapsed',
  displayName: 'display_name',
  muted: 'muted',
  /** A tenth of the server's `sort_order`. */
  sortOrder: 'sort_order',
  sorting: 'sorting',
  teamId: 'team_id',
  type: 'type',
}) {
  declare type: ApiCategory['type'];
  declare sorting: NonNullable<ApiCategory['sorting']>;

  static override associations: Associations = {
    [CATEGORY_CHANNEL]: hasMany('category_id'),
    [TEAM]: belongsTo('team_id'),
  };

  get team() {
    return this.relation<TeamModel>(TEAM, 'team_id');
  }

  /** The places of the category's channels, also of channels that the user has left. */
  get categoryChannels() {
    return this.children<CategoryChannelModel>(CATEGORY_CHANNEL);
  }

  /** The category as its server knows it. */
  async toCategoryWithChannels(): Promise<ApiCategory> {
    const places = await this.categoryChannels.extend(sortBy('sort_order')).fetch();
    return {
      id: this.id,
      team_id: this.teamId,
      type: this.type,
      display_name: this.displayName,
      sorting: this.sorting,
      sort_order: Math.round(this.sortOrder * 10),
      muted: this.muted,
      collapsed: this.collapsed,
      channel_ids: places.map(({ channelId }) => channelId),
    };
  }
}
