import { firstValueFrom, type Observable } from 'rxjs';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { prepareAllMyChannels } from '@/database/operator/channel_preparation';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { ids, openTestOperator, settle } from '@/database/testing/test_database';
import { apiChannel, apiMember } from '@/database/testing/test_records';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import {
  getChannelById,
  getChannelByName,
  getCurrentChannel,
  getCurrentChannelInfo,
  getDefaultChannelForTeam,
  getMembersCountByChannelsId,
  getMyChannel,
  observeAllMyChannelNotifyProps,
  observeChannel,
  observeChannelsByLastPostAt,
  observeCurrentChannel,
  observeIsMutedSetting,
  observeMutedNotifyProps,
  observeMyChannelMentionCount,
  queryAllMyChannelsForTeam,
  queryAllUnreadDMsAndGMsIds,
  queryMyChannelsByTeam,
  queryMyChannelUnreads,
  queryMyRecentChannels,
  queryUserChannelsByTypes,
} from './channel';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

type Joined = [id: string, channel?: Partial<ApiChannel>, member?: Partial<ApiChannelMembership>];

/** Stores channels with the current user as a member. */
async function join(...joined: Joined[]) {
  const channels = joined.map(([id, channel]) => apiChannel(id, channel));
  const members = joined.map(([id, , member]) => apiMember(id, member));
  const models = await Promise.all(
    await prepareAllMyChannels(operator, channels, { channelMembers: members, isCRTEnabled: false }),
  );
  await operator.batchRecords(models.flat(), 'join');
}

function collect<T>(stream: Observable<T>): T[] {
  const seen: T[] = [];
  stream.subscribe((value) => seen.push(value));
  return seen;
}

const muted = { notify_props: { mark_unread: 'mention' } } as const;
const dm = { type: 'D', team_id: '' } as const;

test('a channel is followed before, while and after it is stored', async () => {
  const seen = collect(observeChannel(database, 'c1'));
  const current = collect(observeCurrentChannel(database));
  await settle();
  expect([await getCurrentChannel(database), await getCurrentChannelInfo(database)]).toEqual([undefined, undefined]);
  await join(['c1'], ['c2']);
  await setCurrentChannelId(operator, 'c2');
  await settle();
  expect([(await getCurrentChannel(database))?.id, (await getCurrentChannelInfo(database))?.id]).toEqual(['c2', 'c2']);
  const channel = await getChannelById(database, 'c1');
  await database.write(async () => channel?.destroyPermanently(), 'delete');
  await settle();
  expect(seen.map((value) => value?.id)).toEqual([undefined, 'c1', undefined]);
  expect(current.map((value) => value?.id)).toEqual([undefined, 'c2']);
});

test('a channel is found by its name, on request in one team only', async () => {
  await join(['c1', { name: 'sales' }], ['c2', { name: 'sales', team_id: 't2' }]);
  await database.write(() => database.get('Team').create((team) => Object.assign(team, { id: 't2' })), 'team');
  expect(await getChannelByName(database, 't2', 'sales')).toMatchObject({ id: 'c2' });
  expect(await getChannelByName(database, 't1', 'sales')).toBeUndefined();
  expect(await getChannelByName(database, '', 'sales')).toMatchObject({ name: 'sales' });
});

describe("a team's default channel", () => {
  const square: Joined = ['square', { name: 'town-square', display_name: 'Z' }];
  const others: Joined[] = [
    ['b', { display_name: 'B' }],
    ['a', { display_name: 'A' }],
    ['private', { type: 'P', display_name: '0' }],
    ['archived', { delete_at: 1, display_name: '0' }],
    ['elsewhere', { team_id: 't2', display_name: '0' }],
  ];

  test.each<[string, boolean, boolean, string | undefined, string | undefined]>([
    ['the one that all are in', true, true, undefined, 'square'],
    ['else the first one', false, false, undefined, 'a'],
    ['but nothing for whoever may join the default one', false, true, undefined, undefined],
    ['never the one that the user leaves', true, false, 'square', 'a'],
  ])('is %s', async (_name, inSquare, mayJoin, ignoreId, expected) => {
    await join(...others, ...(inSquare ? [square] : []));
    const permissions = mayJoin ? ['join_public_channels'] : [];
    await operator.handleRole({ roles: [{ id: 'r', name: 'team_user', permissions }], prepareRecordsOnly: false });
    expect((await getDefaultChannelForTeam(database, 't1', ignoreId))?.id).toBe(expected);
  });

  test('is a private one for a guest who is in no other', async () => {
    await join(['private', { type: 'P' }], ['elsewhere', { team_id: 't2' }]);
    expect((await getDefaultChannelForTeam(database, 't1'))?.id).toBe('private');
  });
});

test("the user's channels are listed by team, by view and by what is unread", async () => {
  await join(
    ['read', { last_post_at: 1 }, { last_viewed_at: 30 }],
    ['unread', { last_post_at: 2, total_msg_count: 1 }, { last_viewed_at: 10 }],
    ['archived', { delete_at: 5, total_msg_count: 1 }, { last_viewed_at: 90 }],
    ['direct', { ...dm, last_post_at: 3 }, { mention_count: 1, last_viewed_at: 20 }],
    ['elsewhere', { team_id: 't2', total_msg_count: 1 }, { last_viewed_at: 40 }],
  );
  expect(ids(await queryMyRecentChannels(database, 0).fetch())).toBe('elsewhere read direct unread');
  expect(ids(await queryMyRecentChannels(database, 2).fetch())).toBe('elsewhere read');
  expect(await queryAllMyChannelsForTeam(database, 't1').fetchCount()).toBe(4);
  expect(await queryAllUnreadDMsAndGMsIds(database).fetchIds()).toEqual(['direct']);
  expect(await queryUserChannelsByTypes(database, 'me', ['D', 'G']).fetchIds()).toEqual(['direct']);
  expect(await queryUserChannelsByTypes(database, 'other', ['D', 'G']).fetchIds()).toEqual([]);

  // `messageCount` keeps its value when the channel is read.
  const read = { isUnread: false, mentionsCount: 0, messageCount: 3 };
  const direct = await getMyChannel(database, 'direct');
  await database.write(async () => direct?.update((row) => Object.assign(row, read)), 'read');
  expect(await queryAllUnreadDMsAndGMsIds(database).fetchIds()).toEqual([]);
});

test('unread channels stand by their last post, and mentions count unless they are muted', async () => {
  await join(
    ['late', { last_post_at: 9 }, { mention_count: 1 }],
    ['early', { last_post_at: 3, total_msg_count: 1 }],
    ['empty', { create_at: 5 }],
    ['muted', { last_post_at: 4 }, { mention_count: 10, ...muted }],
    ['archived', { last_post_at: 8, delete_at: 5 }, { mention_count: 100 }],
    ['direct', { ...dm, last_post_at: 6 }, { mention_count: 1000 }],
    ['elsewhere', { team_id: 't2', last_post_at: 7 }, { mention_count: 10_000 }],
  );
  expect(ids(await queryMyChannelUnreads(database, 't1').fetch())).toBe('late direct muted early');
  expect(await queryMyChannelsByTeam(database, 't1').fetchCount()).toBe(4);
  expect(await queryMyChannelsByTeam(database, 't1', { includeArchived: true }).fetchCount()).toBe(5);
  const some = ['early', 'empty', 'late', 'unknown'].map((id) => ({ id }));
  expect(ids(await firstValueFrom(observeChannelsByLastPostAt(database, some)))).toBe('late empty early');
  expect(await firstValueFrom(observeChannelsByLastPostAt(database, []))).toEqual([]);

  const mentions = [undefined, 't1'].map((teamId) => collect(observeMyChannelMentionCount(database, teamId)));
  await settle();
  await join(['muted', { last_post_at: 4 }, { mention_count: 10 }]);
  await settle();
  expect(mentions).toEqual([
    [11_001, 11_011],
    [1, 11],
  ]);
});

test('notification settings are followed, for one channel and for the muted ones', async () => {
  const isMuted = collect(observeIsMutedSetting(database, 'c1'));
  const ofMuted = collect(observeMutedNotifyProps(database));
  const ofAll = collect(observeAllMyChannelNotifyProps(database));
  await settle();
  await join(['c1'], ['c2']);
  await settle();
  await join(['c1', {}, muted]);
  await settle();
  expect(isMuted).toEqual([false, true]);
  expect(ofMuted.at(0)).toEqual({});
  expect(ofMuted.at(-1)).toEqual({ c1: muted.notify_props });
  expect(ofAll).toEqual([{}, { c1: { mark_unread: 'all' }, c2: { mark_unread: 'all' } }, expect.anything()]);
  expect(ofAll.at(-1)).toMatchObject({ c1: muted.notify_props });
});

test('members are counted for each channel, even for one without any', async () => {
  const channelMemberships = ['u1', 'u2'].map((user_id) => ({ channel_id: 'c1', user_id }));
  await operator.handleChannelMembership({ channelMemberships, prepareRecordsOnly: false });
  expect(await getMembersCountByChannelsId(database, ['c1', 'c2'])).toEqual({ c1: 2, c2: 0 });
});
