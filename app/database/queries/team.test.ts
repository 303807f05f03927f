import { beforeEach, expect, test, vi } from 'vitest';
import type { ChannelModel } from '@/database/models/channel';
import type { MyChannelModel } from '@/database/models/my_channel';
import { deleteMyTeams, prepareDeleteTeam, prepareMyTeams } from '@/database/operator/team_preparation';
import {
  addChannelToTeamHistory,
  addTeamToTeamHistory,
  patchTeamHistory,
  removeChannelFromTeamHistory,
  removeTeamFromTeamHistory,
} from '@/database/operator/visited_places';
import { ids, newChannel, newPost, newRecord, openTestOperator, save, settle } from '@/database/testing/test_database';
import { apiTeam, apiTeamMember } from '@/database/testing/test_records';
import { getTeamHistory } from './system';
import {
  getAvailableTeamIds,
  getDefaultTeamId,
  getLastTeam,
  getNthLastChannelFromTeam,
  getTeamById,
  getTeamChannelHistory,
  observeSortedJoinedTeams,
  queryMyTeams,
} from './team';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

const now = { prepareRecordsOnly: false };

async function join(names: Record<string, string>) {
  const teams = Object.entries(names).map(([id, display_name]) => apiTeam(id, { display_name }));
  const memberships = teams.map(({ id }) => apiTeamMember(id));
  const models = await Promise.all(prepareMyTeams(operator, teams, memberships));
  await operator.batchRecords(models.flat(), 'join');
}

const order = (value: string, name = '') =>
  operator.handlePreferences({ preferences: [{ category: 'teams_order', name, value, user_id: 'me' }], ...now });

const membership = (id: string) => newRecord<MyChannelModel>(database, 'MyChannel', { id });

const joinChannels = (...channels: ChannelModel[]) =>
  save(database, ...channels, ...channels.map(({ id }) => membership(id)));

const channel = (id: string, name = id) => newChannel(database, id, { name, teamId: 't1', type: 'O' });

test('the last five places visited in a team are kept, each once, and the threads show only while collapsed', async () => {
  const collapseThreads = (CollapsedThreads: string) => {
    const configs = Object.entries({ CollapsedThreads, Version: '9.0.0' }).map(([id, value]) => ({ id, value }));
    return operator.handleConfigs({ configs, ...now });
  };
  await collapseThreads('always_on');
  await joinChannels(...['a', 'b', 'c', 'd', 'e', 'f'].map((id) => channel(id)));
  for (const id of ['a', 'b', 'c', 'd', 'e', 'f', 'c'])
    await addChannelToTeamHistory(operator, 't1', { channelId: id, prepareRecordsOnly: false });
  expect(await getTeamChannelHistory(database, 't1')).toEqual(['c', 'f', 'e', 'd', 'b']);
  await addChannelToTeamHistory(operator, 't1', { channelId: 'GlobalThreads', prepareRecordsOnly: false });
  await addChannelToTeamHistory(operator, 't1', { channelId: 'not joined', prepareRecordsOnly: false });
  await removeChannelFromTeamHistory(operator, 't1', 'f');
  expect(await getTeamChannelHistory(database, 't1')).toEqual(['GlobalThreads', 'c', 'e', 'd']);
  expect(await removeChannelFromTeamHistory(operator, 't1', 'f')).toEqual([]);
  await collapseThreads('disabled');
  expect(await getTeamChannelHistory(database, 't1')).toEqual(['c', 'e', 'd']);
});

test('a conversation that was closed, be it on another device, is no place to come back to', async () => {
  await operator.handleSystem({ systems: [{ id: 'currentUserId', value: 'me' }], ...now });
  const conversations = { own: 'me__me', zoe: 'me__zoe', eve: 'eve__me', closed: 'group', open: 'other group' };
  const typeOf = (name: string) => (name.includes('__') ? 'D' : 'G');
  await joinChannels(
    ...Object.entries(conversations).map(([id, name]) => newChannel(database, id, { name, type: typeOf(name) })),
  );
  const choices = { me: 'false', zoe: 'true', eve: 'false', closed: 'false', open: 'true' };
  const preferences = Object.entries(choices).map(([name, value]) => {
    const category = name === 'closed' || name === 'open' ? 'group_channel_show' : 'direct_channel_show';
    return { category, name, value, user_id: 'me' };
  });
  await operator.handlePreferences({ preferences, ...now });
  const channel_ids = Object.keys(conversations);
  await operator.handleTeamChannelHistory({ teamChannelHistories: [{ id: 't1', channel_ids }], ...now });
  expect(await getTeamChannelHistory(database, 't1')).toEqual(['zoe', 'open']);
});

test.each([
  [[], 0, 'town'],
  [['a'], 0, 'town'],
  [['a', 'b'], 0, 'a'],
  [['a', 'b'], 1, 'town'],
  [['a', 'b', 'c'], 1, 'b'],
])('after visits to %j, the channel at place %i is %s', async (channel_ids, n, expected) => {
  await operator.handleTeamChannelHistory({ teamChannelHistories: [{ id: 't1', channel_ids }], ...now });
  await save(database, ...channel_ids.map(membership));
  expect(await getNthLastChannelFromTeam(database, 't1', { n })).toBe(channel_ids[n] ?? ''); // without a default channel
  await joinChannels(channel('other'), channel('town', 'town-square'));
  expect(await getNthLastChannelFromTeam(database, 't1', { n })).toBe(expected);
});

test('the visited teams keep their order, and are cut when one goes', async () => {
  await patchTeamHistory(operator, ['t1', 't2', 't3', 't4', 't5', 't6', 't7'], { prepareRecordsOnly: false });
  await addTeamToTeamHistory(operator, 't3', { prepareRecordsOnly: false });
  expect((await getTeamHistory(database)).join(' ')).toBe('t3 t1 t2 t4 t5 t6 t7');
  expect(await getLastTeam(database)).toBe('t3');
  expect(await removeTeamFromTeamHistory(operator, 'none', { prepareRecordsOnly: false })).toBeUndefined();
  await removeTeamFromTeamHistory(operator, 't1', { prepareRecordsOnly: false });
  expect((await getTeamHistory(database)).join(' ')).toBe('t3 t2 t4 t5 t6');
});

test('the sidebar has the joined teams in the order of the user, the others by name', async () => {
  const lists: string[] = [];
  observeSortedJoinedTeams(database).subscribe((teams) => lists.push(ids(teams)));
  await operator.handleTeam({ teams: [apiTeam('t0')], ...now });
  await join({ t1: 'Quay 2', t2: 'Yard', t3: 'quay 10', t4: 'a' });
  await settle();
  expect(lists.at(-1)).toBe('t4 t1 t3 t2');
  await order('t3,t0,t1,t3', 'any');
  await settle();
  expect(lists.at(-1)).toBe('t3 t1 t4 t2');
  await operator.handleTeam({ teams: [apiTeam('t2', { display_name: 'A', name: 'a', update_at: 2 })], ...now });
  await operator.handleTeam({ teams: [apiTeam('t4', { display_name: 'z', update_at: 2 })], ...now });
  await settle();
  expect(lists.at(-1)).toBe('t3 t1 t2 t4');
});

test("the default team is the server's primary one, else the user's first", async () => {
  expect(await getLastTeam(database)).toBeUndefined();
  await join({ t1: 'b', t2: 'a', t3: 'c' });
  expect(await getLastTeam(database)).toBe('t2');
  expect(await getDefaultTeamId(database, 't2')).toBe('t1');
  await order('t3');
  expect(await getDefaultTeamId(database)).toBe('t3');
  await operator.handleConfigs({ configs: [{ id: 'ExperimentalPrimaryTeam', value: 'T1' }], ...now });
  expect(await getDefaultTeamId(database)).toBe('t1');
});

test('the teams to choose from are all that are joined, or the default one of those given', async () => {
  await join({ t1: 'b', t2: 'a', t3: 'c' });
  await order('t3');
  const given = ['x', 't3', 'a'].map((id) => apiTeam(id));
  const preferences = [{ category: 'teams_order', name: '', value: 'x', user_id: 'me' }];
  const answers = [
    await getAvailableTeamIds(database, 't2'),
    await getAvailableTeamIds(database, '', { teams: given }),
    await getAvailableTeamIds(database, 't3', { teams: given }),
    await getAvailableTeamIds(database, '', { teams: given, preferences }),
    await getAvailableTeamIds(database, '', { teams: given, preferences: [] }),
    await getAvailableTeamIds(database, '', { teams: [] }),
  ];
  expect(answers).toEqual([['t1', 't3'], ['t3'], [], ['x'], ['a'], []]);
});

test('teams are left, or the error is given', async () => {
  await join({ t1: 'a', t2: 'b' });
  const [first, ...others] = await queryMyTeams(database).fetch();
  expect(await deleteMyTeams(operator, first ? [first] : [])).toEqual({});
  expect(await queryMyTeams(database).fetchIds()).toEqual(['t2']);
  await database.close();
  expect(await deleteMyTeams(operator, others)).toEqual({ error: expect.any(Error) });
});

test('teams are joined by the memberships that last', async () => {
  const memberships = [apiTeamMember('t1'), apiTeamMember('t2', { delete_at: 4 }), apiTeamMember('t3')];
  const models = await Promise.all(prepareMyTeams(operator, [apiTeam('t1'), apiTeam('t2')], memberships));
  expect(models.map(ids)).toEqual(['t1 t2', 't1-me', 't1']);
});

test('a deleted team leaves nothing behind, and others as they are', async () => {
  const rows = (team: string) => [
    newRecord(database, 'TeamSearchHistory', { id: `search ${team}`, teamId: team }),
    newRecord(database, 'TeamChannelHistory', { id: team }),
    newRecord(database, 'TeamThreadsSync', { id: team, earliest: 1, latest: 2 }),
    newRecord(database, 'ThreadsInTeam', { id: `thread ${team}`, teamId: team, threadId: 'direct' }),
    newRecord(database, 'Category', { id: `category ${team}`, teamId: team }),
    newRecord(database, 'CategoryChannel', { id: `place ${team}`, categoryId: `category ${team}` }),
    newChannel(database, `channel ${team}`, { teamId: team }),
    newPost(database, `post ${team}`, { channelId: `channel ${team}` }),
  ];
  await join({ t1: 'a', t2: 'b' });
  await save(database, ...rows('t1'), ...rows('t2'));
  const team = await getTeamById(database, 't1');
  const models = team ? await prepareDeleteTeam(team) : [];
  expect(models[0]).toBe(team);
  await operator.batchRecords(models, 'leave');
  const tables = ['Team', 'MyTeam', 'TeamMembership', ...rows('t2').map(({ table }) => table)];
  const left = await Promise.all(tables.map((table) => database.get(table).query().fetchIds()));
  expect(left.map((found) => found.length)).toEqual(tables.map(() => 1));
  expect(left.flat().every((id) => id.includes('t2'))).toBe(true);
  expect(await queryMyTeams(database).fetchIds()).toEqual(['t2']);
});
