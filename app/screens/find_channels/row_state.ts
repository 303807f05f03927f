/*
 * Builds the observables behind the result list, with shared queries for the given ids instead of
 * one for each row. The keys of the returned object become props of `ResultListView`, so a key
 * renamed here must be renamed there too. The queries name the columns they watch, because a
 * change to a value inside a record that still matches would otherwise go unnoticed.
 * `ResultListView` doesn't read `changes`: it is there so that the rows are drawn again when a
 * channel is renamed, archived or otherwise altered.
 */
import { distinctUntilChanged, map } from 'rxjs';
import { observeChannelsWithCalls } from '@/calls/views';
import { hasContent } from '@/components/channel/draft_content';
import { observeUserRowSettings } from '@/components/user/user_row_settings';
import { General } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { DraftModel } from '@/database/models/draft';
import type { MyChannelModel } from '@/database/models/my_channel';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { observeNotifyPropsByChannels, queryChannelsById } from '@/database/queries/channel';
import { observeCurrentUserId } from '@/database/queries/system';
import { observeUnsentChannels } from '@/database/queries/unsent';
import { queryUsersById } from '@/database/queries/user';
import { observeTeamNames } from './found';

/**
 * `CHANNEL` and `CHANNEL_MEMBERSHIP` tell `observeSelect` which tables to watch for the count of
 * members. The SQL itself spells the table names out, so a renamed table has to be changed there
 * as well. Its inner join leaves out a group without stored memberships, so such a group has no
 * count rather than 0.
 */
const { CHANNEL, CHANNEL_MEMBERSHIP, DRAFT, MY_CHANNEL } = VL_TABLES.SERVER;

/** All data that the rows of these channels and people show, so that no row needs to read the store itself. */
export const observeRowState = (
  database: Database,
  serverUrl: string,
  { channelIds, userIds }: { channelIds: readonly string[]; userIds: readonly string[] },
) => ({
  ...observeUserRowSettings(database),
  changes: queryChannelsById(database, channelIds).observeWithColumns(['delete_at', 'display_name', 'shared', 'type']),
  channelsWithCalls: observeChannelsWithCalls(serverUrl),
  currentUserId: observeCurrentUserId(database).pipe(distinctUntilChanged()),
  drafts: database
    .get<DraftModel>(DRAFT)
    .query(where('root_id', ''), where('channel_id', oneOf(channelIds)))
    .observeWithColumns(['files', 'message', 'metadata'])
    .pipe(map((drafts) => new Set(drafts.filter(hasContent).map(({ channelId }) => channelId)))),
  membersCounts: observeMembersCounts(database, channelIds),
  myChannels: database
    .get<MyChannelModel>(MY_CHANNEL)
    .query(where('id', oneOf(channelIds)))
    .observeWithColumns(['is_unread', 'mentions_count'])
    .pipe(map(byId)),
  notifyProps: observeNotifyPropsByChannels(
    database,
    channelIds.map((id) => ({ id })),
  ),
  teamNames: observeTeamNames(database),
  unsent: observeUnsentChannels(database),
  users: queryUsersById(database, userIds)
    .observeWithColumns([
      'delete_at',
      'first_name',
      'is_bot',
      'last_name',
      'last_picture_update',
      'nickname',
      'props',
      'status',
      'username',
    ])
    .pipe(map(byId)),
});

/** The number of members of each group message. */
const observeMembersCounts = (database: Database, channelIds: readonly string[]) =>
  database
    .observeSelect<{ id: string; members: number }>(
      `select c.id, count(*) as members from Channel c join ChannelMembership m on m.channel_id = c.id
       where c.type = ? and c.id in (select value from json_each(?)) group by c.id`,
      [General.GM_CHANNEL, JSON.stringify(channelIds)],
      { [CHANNEL]: ['type'], [CHANNEL_MEMBERSHIP]: ['channel_id'] },
    )
    .pipe(map((counts) => new Map(counts.map(({ id, members }) => [id, members]))));

/**
 * Indexes records so that a row finds its own without searching a list. Each emission gives a new
 * `Map`, so a comparison by reference sees a change even if the records in it are the same
 * objects.
 */
const byId = <Row extends Model>(rows: Row[]): ReadonlyMap<string, Row> => new Map(rows.map((row) => [row.id, row]));
