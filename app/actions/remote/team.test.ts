import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import { Events } from '@/constants';
import { apiTeam } from '@/database/testing/test_records';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiTeam } from '@/types/team';
import { isTablet } from '@/utils/device';
import { getLoadingTeamChannelsSubject } from './load_channels';
import * as actions from './team';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/navigation/navigation');
vi.mock('@/utils/device');
vi.mock('@/utils/log');

const { server, getStore, getAnn, read, fault } = openTestChannels();

let lakes: ApiTeam;
beforeEach(async () => {
  lakes = await getAnn().ask('POST', '/teams', { name: 'lakes', display_name: 'Lakes' });
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.mocked(isTablet).mockReset();
});

const canJoin = () => EphemeralStoreSingleton.getCanJoinOtherTeamsSubject(server.url).value;
const system = async (id: string) => JSON.parse((await read(`select value from System where id = '${id}'`))[0] ?? '""');
const teams = () => read('select t.name from Team t join MyTeam using (id) order by t.name');
const lakeChannels = () =>
  read(`select c.name from Channel c join MyChannel using (id) where c.team_id = '${lakes.id}' order by c.name`);

test('a team comes with its channels, and goes with them', async () => {
  const loading: number[] = [];
  getLoadingTeamChannelsSubject(server.url).subscribe((value) => loading.push(value));
  const lighthouse = await getAnn().ask<ApiTeam>('GET', '/teams/name/lighthouse');
  await getAnn().fetch('DELETE', `/teams/${lighthouse.id}`);
  await actions.updateCanJoinTeams(server.url);
  expect(canJoin()).toBe(true);

  const { member } = await actions.addCurrentUserToTeam(server.url, lakes.id);
  expect(member?.team_id).toBe(lakes.id);
  expect(await teams()).toEqual(['harbour', 'lakes']);
  expect(await lakeChannels()).toEqual(['off-topic', 'town-square']);
  expect(await read(`select count(*) from Category where team_id = '${lakes.id}'`)).toEqual(['3']);
  expect(loading).toEqual([0, 1, 0]);
  await expect.poll(canJoin).toBe(false);

  expect(await actions.removeCurrentUserFromTeam(server.url, lakes.id)).toEqual({});
  expect([await teams(), await lakeChannels()]).toEqual([['harbour'], []]);
  await expect.poll(canJoin).toBe(true);
});

test('a team that can’t be joined leaves no trace', async () => {
  await fault('POST', 'members$', { status: 403 });
  expect((await actions.addCurrentUserToTeam(server.url, lakes.id)).error).toBeInstanceOf(Error);
  expect(await teams()).toEqual(['harbour']);
});

test('a team left on another device goes with the next load', async () => {
  await actions.addCurrentUserToTeam(server.url, lakes.id);
  await actions.handleTeamChange(server.url, lakes.id);
  await NetworkManagerSingleton.getClient(server.url).removeFromTeam(lakes.id, 'me');
  const { memberships } = await actions.fetchMyTeams(server.url);
  expect(memberships).toHaveLength(2);
  expect([await teams(), await lakeChannels(), await system('teamHistory')]).toEqual([['harbour'], [], []]);
});

test('people are added, and who isn’t is told apart', async () => {
  const cleo = await server.signIn('cleo');
  const { members = [] } = await actions.addUsersToTeam(server.url, lakes.id, { userIds: ['nobody', cleo.id] });
  expect(members.map(({ error }) => Boolean(error))).toEqual([true, true]);

  await getAnn().ask('POST', `/teams/${lakes.id}/members`, { user_id: await system('currentUserId') });
  const answer = await actions.addUsersToTeam(server.url, lakes.id, { userIds: ['nobody', cleo.id] });
  expect(answer.members?.map(({ error }) => Boolean(error))).toEqual([true, false]);
  expect(await read(`select user_id from TeamMembership where team_id = '${lakes.id}'`)).toEqual([cleo.id]);
});

test('a list of teams to join goes on until it has something to show', async () => {
  const page = (from: number, change: (at: number) => Partial<ApiTeam> = () => ({})) =>
    Array.from({ length: 60 }, (_, at) => ({ ...apiTeam(`t${from + at}`), ...change(at) }));
  const pages = [page(0, (at) => ({ delete_at: at < 52 ? 1 : 0 })), page(60), page(120)];
  const client = NetworkManagerSingleton.getClient(server.url);
  const ask = vi.spyOn(client, 'getTeams').mockImplementation(async ({ page: at = 0 } = {}) => pages[at] ?? []);

  const first = await actions.fetchTeamsForComponent(server.url, 0, { joinedIds: new Set(['t59']) });
  expect([first.teams.length, first.hasMore, first.page]).toEqual([67, true, 2]);
  const last = await actions.fetchTeamsForComponent(server.url, 3, { teams: first.teams });
  expect(last).toEqual({ teams: first.teams, hasMore: false, page: 3 });
  const error = new Error('lost');
  ask.mockRejectedValue(error);
  expect(await actions.fetchTeamsForComponent(server.url, 2)).toEqual({ teams: [], hasMore: false, page: 2, error });
});

test.each([
  ['a phone', false, ''],
  ['a tablet', true, 'town-square'],
])('on %s a team opens, and a channel that is gone doesn’t', async (_device, tablet, channel) => {
  await actions.addCurrentUserToTeam(server.url, lakes.id);
  const history = { id: lakes.id, channel_ids: ['gone', 'gone too'] };
  await getStore().operator.handleTeamChannelHistory({ teamChannelHistories: [history], prepareRecordsOnly: false });
  vi.mocked(isTablet).mockReturnValue(tablet);
  const switching: boolean[] = [];
  const listener = DeviceEventEmitter.addListener(Events.TEAM_SWITCH, (is: boolean) => switching.push(is));

  expect(await actions.handleTeamChange(server.url, lakes.id)).toEqual({});
  expect(await actions.handleTeamChange(server.url, lakes.id)).toEqual({});
  expect(switching).toEqual([true, false]);
  expect([await system('currentTeamId'), (await system('teamHistory'))[0]]).toEqual([lakes.id, lakes.id]);
  const current = await read(`select name from Channel where id = '${await system('currentChannelId')}'`);
  expect(current).toEqual(channel ? [channel] : []);
  listener.remove();
});

test('of two changes of team at once the later one holds, also when it leads back', async () => {
  await actions.addCurrentUserToTeam(server.url, lakes.id);
  const harbourId = await system('currentTeamId');
  await Promise.all([lakes.id, harbourId].map((id) => actions.handleTeamChange(server.url, id)));
  expect(await system('currentTeamId')).toBe(harbourId);
});

test('a change of team that fails ends', async () => {
  const emit = vi.spyOn(DeviceEventEmitter, 'emit');
  vi.spyOn(getStore().operator, 'batchRecords').mockRejectedValue(new Error('full'));
  expect(await actions.handleTeamChange(server.url, lakes.id)).toEqual({ error: new Error('full') });
  expect(emit).toHaveBeenLastCalledWith(Events.TEAM_SWITCH, false);
});

test('what a server lists as a team and is none is left out', async () => {
  await fault('GET', '/users/me/teams$', { body: ['a team', null, lakes] });
  expect((await actions.fetchMyTeams(server.url, { fetchOnly: true })).teams).toEqual([lakes]);
});
