import { distinctUntilChanged, map, type Observable } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import { on, sortBy, where } from '@/database/objects/conditions';
import { type Associations, belongsTo, hasMany } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { CategorySchema } from '@/database/schema/server';
import type { ApiCategory } from '@/types/category';
import type { CategoryChannelModel } from './category_channel';
import type { ChannelModel } from './channel';
import type { MyChannelModel } from './my_channel';
import type { TeamModel } from './team';

const { CATEGORY_CHANNEL, CHANNEL, MY_CHANNEL, TEAM } = VL_TABLES.SERVER;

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

  /** The places of the channels that the user is in. */
  get categoryChannelsBySortOrder() {
    return this.lazy('categoryChannelsBySortOrder', () =>
      this.categoryChannels.extend(on(MY_CHANNEL), sortBy('sort_order')),
    );
  }

  /** The category's channels that the user is in. */
  get channels() {
    return this.lazy('channels', () =>
      this.database.get<ChannelModel>(CHANNEL).query(this.#holdsChannel, on(MY_CHANNEL)),
    );
  }

  /** The user's view of these channels, the latest post first. */
  get myChannels() {
    return this.lazy('myChannels', () =>
      this.database
        .get<MyChannelModel>(MY_CHANNEL)
        .query(this.#holdsChannel, on(CHANNEL), sortBy('last_post_at', 'desc')),
    );
  }

  get #holdsChannel() {
    return on(CATEGORY_CHANNEL, where('category_id', this.id));
  }

  /** Whether the user is in a channel that isn't archived. With `showArchived`, the current channel counts even so. */
  observeHasChannels(showArchived: boolean, currentChannelId: string): Observable<boolean> {
    return this.channels.observeWithColumns(['delete_at']).pipe(
      map((channels) => channels.some(({ id, deleteAt }) => !deleteAt || (showArchived && id === currentChannelId))),
      distinctUntilChanged(),
    );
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
