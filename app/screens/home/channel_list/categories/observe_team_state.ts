import { combineLatest, distinctUntilChanged, map, type Observable, switchMap } from 'rxjs';
import { General } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { CategoryModel } from '@/database/models/category';
import type { CategoryChannelModel } from '@/database/models/category_channel';
import type { ChannelModel } from '@/database/models/channel';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { UserModel } from '@/database/models/user';
import { on, oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { queryCategoriesByTeamIds } from '@/database/queries/category';
import {
  type NotifyPropsByChannel,
  observeMutedNotifyProps,
  queryAllMyChannelsForTeam,
} from '@/database/queries/channel';
import { observeCurrentTeamId, observeCurrentUserId } from '@/database/queries/system';
import { observeUnreadsAndMentionsInTeam, type ThreadUnreads } from '@/database/queries/thread';
import { queryUsersById } from '@/database/queries/user';
import { getUserIdFromChannelName } from '@/utils/user/user';
import { settled } from './settled';

const { CATEGORY, CATEGORY_CHANNEL, CHANNEL, MY_CHANNEL } = VL_TABLES.SERVER;

/** What the channel list shows of the current team. Its channels include direct and group messages. */
export interface TeamState {
  teamId: string;
  categories: CategoryModel[];
  /** The category of each channel, and its position there. */
  places: CategoryChannelModel[];
  channels: ChannelModel[];
  myChannels: ReadonlyMap<string, MyChannelModel>;
  /** The settings of the muted channels only. */
  notifyProps: NotifyPropsByChannel;
  threads: ThreadUnreads;
  /** The other users of direct messages, by their ids. */
  partners: Record<string, UserModel>;
}

/**
 * Uses a few streams for whole tables, however many channels there are. During a sync with the server `settled` holds
 * back what changes in the channels. What the user changes in the categories shows at once.
 */
export const observeTeamState = (database: Database, isCatchingUp: Observable<boolean>): Observable<TeamState> =>
  observeCurrentTeamId(database).pipe(
    distinctUntilChanged(),
    switchMap((teamId) => {
      const channels = observeChannels(database, teamId);
      const contents = combineLatest({
        channels,
        myChannels: queryAllMyChannelsForTeam(database, teamId)
          .observeWithColumns(['is_unread', 'last_post_at', 'last_viewed_at', 'mentions_count'])
          .pipe(map((rows) => new Map(rows.map((row) => [row.id, row])))),
        notifyProps: observeMutedNotifyProps(database),
        places: database
          .get<CategoryChannelModel>(CATEGORY_CHANNEL)
          .query(on(CATEGORY, where('team_id', teamId)))
          .observeWithColumns(['category_id', 'sort_order']),
      });
      return combineLatest({
        categories: queryCategoriesByTeamIds(database, [teamId]).observeWithColumns([
          'collapsed',
          'display_name',
          'muted',
          'sort_order',
          'sorting',
        ]),
        contents: contents.pipe(settled(isCatchingUp)),
        partners: observePartners(database, channels),
        threads: observeUnreadsAndMentionsInTeam(database, { teamId, includeDmGm: true }),
      }).pipe(map(({ contents, ...others }) => ({ teamId, ...contents, ...others })));
    }),
  );

const observeChannels = (database: Database, teamId: string) =>
  database
    .get<ChannelModel>(CHANNEL)
    .query(where('team_id', oneOf([teamId, ''])), on(MY_CHANNEL))
    .observeWithColumns(['create_at', 'delete_at', 'display_name', 'name', 'shared', 'type']);

/** The other users of direct messages. Emits when anything changes that a row shows of them. */
const observePartners = (database: Database, channels: Observable<ChannelModel[]>) =>
  combineLatest([channels, observeCurrentUserId(database).pipe(distinctUntilChanged())]).pipe(
    map(([all, userId]) =>
      all.flatMap(({ name, type }) => (type === General.DM_CHANNEL ? getUserIdFromChannelName(userId, name) : [])),
    ),
    distinctUntilChanged((last, next) => last.length === next.length && last.every((id, at) => id === next[at])),
    switchMap((ids) =>
      queryUsersById(database, ids).observeWithColumns([
        'delete_at',
        'is_bot',
        'last_picture_update',
        'props',
        'status',
      ]),
    ),
    map((users) => Object.fromEntries(users.map((user) => [user.id, user]))),
  );
