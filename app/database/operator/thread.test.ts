import { beforeEach, expect, test, vi } from 'vitest';
import { openTestOperator } from '@/database/testing/test_database';
import type { ApiThread } from '@/types/thread';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

const thread: ApiThread = {
  id: 't1',
  reply_count: 2,
  last_reply_at: 200,
  last_viewed_at: 150,
  is_following: true,
  unread_replies: 1,
  unread_mentions: 1,
  participants: [{ id: 'a' }, { id: 'b' }],
  lastFetchedAt: 200,
};
const people = async () =>
  (await database.select('select id from ThreadParticipant order by id')).map(({ id }) => String(id));

test.each<[string, Partial<ApiThread>, object | undefined]>([
  ['that says nothing new changes nothing', {}, undefined],
  ['with an older fetch time changes nothing', { lastFetchedAt: 100 }, undefined],
  ['with a newer fetch time is stored', { lastFetchedAt: 300 }, { lastFetchedAt: 300, lastReplyAt: 200 }],
  ['without further replies keeps the time of the last', { last_reply_at: 0, reply_count: 0 }, { lastReplyAt: 200 }],
  ['that was read is read', { unread_replies: 0, last_viewed_at: 0 }, { unreadReplies: 0, lastViewedAt: 0 }],
  [
    'that lacks what is the reader’s keeps it',
    {
      ...Object.fromEntries(['last_viewed_at', 'is_following', 'unread_replies', 'unread_mentions'].map((k) => [k])),
      reply_count: 3,
    },
    { replyCount: 3, lastViewedAt: 150, isFollowing: true, unreadReplies: 1, unreadMentions: 1 },
  ],
])('a thread %s', async (_name, change, expected) => {
  await operator.handleThreads({ threads: [thread], prepareRecordsOnly: false });
  const models = await operator.handleThreads({ threads: [{ ...thread, ...change }], prepareRecordsOnly: true });
  expect(models).toEqual(expected ? [expect.objectContaining(expected)] : []);
});

test('a new thread has the time of its first post until it is answered', async () => {
  const post = { create_at: 50 } as ApiThread['post'];
  await operator.handleThreads({
    threads: [{ id: 't2', reply_count: 0, last_reply_at: 0, post }],
    prepareRecordsOnly: false,
  });
  expect(await database.select('select last_reply_at, is_following, viewed_at from Thread')).toEqual([
    { last_reply_at: 50, is_following: 0, viewed_at: 0 },
  ]);
});

test('participants become those that are given, or are only added', async () => {
  await operator.handleThreads({ threads: [thread, thread], prepareRecordsOnly: false });
  await operator.handleThreads({
    threads: [{ ...thread, participants: [{ id: 'b' }, { id: 'c' }, { id: 'c' }] }],
    prepareRecordsOnly: false,
  });
  expect(await people()).toEqual(['t1-b', 't1-c']);
  await operator.handleThreads({ threads: [{ ...thread, participants: undefined }], prepareRecordsOnly: false });
  const participants = [{ id: 'd', thread_id: 't1' }];
  await operator.handleThreadParticipants({
    threadsParticipants: [{ thread_id: 't1', participants }],
    skipSync: true,
    prepareRecordsOnly: false,
  });
  expect(await people()).toEqual(['t1-b', 't1-c', 't1-d']);
});

test('a deleted thread goes at once, with its participants and its links to teams', async () => {
  for (const teamId of ['team1', 'team2', 'team1']) {
    await operator.handleThreads({ threads: [thread, { ...thread, id: 't2' }], teamId, prepareRecordsOnly: false });
  }
  expect(await database.get('ThreadsInTeam').query().fetchCount()).toBe(4);
  const deleted = ['t1', 'unknown'].map((id) => ({ ...thread, id, delete_at: 5 }));
  expect(await operator.handleThreads({ threads: deleted, teamId: 'team1', prepareRecordsOnly: true })).toEqual([]);
  expect(await database.get('Thread').query().fetchIds()).toEqual(['t2']);
  expect(await people()).toEqual(['t2-a', 't2-b']);
  expect(await database.select('select thread_id, team_id from ThreadsInTeam order by team_id')).toEqual([
    { thread_id: 't2', team_id: 'team1' },
    { thread_id: 't2', team_id: 'team2' },
  ]);
});

test('a team’s synced stretch moves one end at a time, in the caller’s batch', async () => {
  const sync = async (data: { id: string; earliest?: number; latest?: number }) => {
    const models = await operator.handleTeamThreadsSync({ data: [data], prepareRecordsOnly: true });
    const before = await database.select('select * from TeamThreadsSync');
    await operator.batchRecords(models, 'test');
    return [before, await database.select('select * from TeamThreadsSync')];
  };
  const first = { id: 'team1', earliest: 100, latest: 200 };
  expect(await sync(first)).toEqual([[], [first]]);
  expect(await sync({ id: 'team1', latest: 300 })).toEqual([[first], [{ ...first, latest: 300 }]]);
  expect((await sync({ id: 'team1', earliest: 50 }))[1]).toEqual([{ id: 'team1', earliest: 50, latest: 300 }]);
});
