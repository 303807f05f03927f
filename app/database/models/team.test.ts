import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Database } from '@/database/objects/database';
import { ids, newChannel, newRecord, openTestDatabase, save } from '@/database/testing/test_database';
import type { GroupModel } from './group';
import type { TeamModel } from './team';
import type { ThreadModel } from './thread';
import type { ThreadInTeamModel } from './thread_in_team';

let database: Database;
beforeAll(async () => {
  database = await openTestDatabase();
});
afterAll(() => database.delete());

test('a team lists its followed threads with replies, the latest first', async () => {
  const [team, other] = ['t1', 't2'].map((id) => newRecord<TeamModel>(database, 'Team', { id })) as [
    TeamModel,
    TeamModel,
  ];
  const thread = (id: string, values: Partial<Pick<ThreadModel, 'isFollowing' | 'replyCount' | 'unreadReplies'>>) =>
    newRecord<ThreadModel>(database, 'Thread', {
      id,
      isFollowing: true,
      replyCount: 1,
      lastReplyAt: Number(id),
      ...values,
    });
  const link = (threadId: string, teamId: string) =>
    newRecord<ThreadInTeamModel>(database, 'ThreadsInTeam', { id: `${threadId}-${teamId}`, threadId, teamId });
  await save(
    database,
    team,
    other,
    ...[thread('1', { unreadReplies: 2 }), thread('2', {}), thread('3', { isFollowing: false, unreadReplies: 1 })],
    thread('4', { replyCount: 0 }),
    ...['1', '2', '3', '4'].map((id) => link(id, 't1')),
    link('2', 't2'),
  );
  expect(ids(await team.threadsList.fetch())).toBe('2 1');
  expect(ids(await team.unreadThreadsList.fetch())).toBe('1');
  expect(ids(await other.threadsList.fetch())).toBe('2');
});

test('a group leads to what its links name', async () => {
  const group = newRecord<GroupModel>(database, 'Group', { id: 'g1', name: 'developers' });
  const link = newRecord(database, 'GroupChannel', { id: 'g1-c1', groupId: 'g1', channelId: 'c1' });
  await save(database, group, link, newChannel(database, 'c1'), newChannel(database, 'c2'));
  expect(ids(await group.channels.fetch())).toBe('c1');
  expect(await group.members.fetch()).toEqual([]);
});
