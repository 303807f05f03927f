import { Navigation as Navigator } from '@platform/navigation/navigation';
import { DeviceEventEmitter } from 'react-native';
import { afterEach, expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import { Navigation, Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { getCurrentChannelId } from '@/database/queries/system';
import { getTeamChannelHistory } from '@/database/queries/team';
import { dismissAllModalsAndPopToRoot } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiChannel } from '@/types/channel';
import { isTablet } from '@/utils/device';
import * as actions from './channel_membership';
import { switchToChannelById } from './channel_switch';
import { fetchPostsForChannel } from './post';
import { setDirectChannelVisible } from './preference';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/navigation/navigation');
vi.mock('@/utils/device');
vi.mock('@/utils/log');

const { server, getStore, getAnn, getBoats, read, fault, requests, namesIn } = openTestChannels();
afterEach(() => {
  vi.resetAllMocks();
  vi.restoreAllMocks();
  NavigationStoreSingleton.reset();
});

const current = () => getCurrentChannelId(getStore().database);
const isStored = async (id: string) => (await read(`select id from MyChannel where id = '${id}'`)).length > 0;
const open = async (name: string) => {
  const [id = ''] = await read(`select id from Channel where name = '${name}'`);
  await switchToChannelById(server.url, id);
  return id;
};

/** Creates a public channel without bob. */
const makePier = () =>
  getAnn().ask<ApiChannel>('POST', '/channels', {
    team_id: getBoats().team_id,
    name: 'pier',
    display_name: 'Pier',
    type: 'O',
  });

test('a channel that is joined, by id or name, comes first in the list', async () => {
  const { id, team_id } = await makePier();
  const joined = await actions.joinChannel(server.url, team_id, { channelName: 'pier' });
  expect(joined.member?.channel_id).toBe(id);
  expect((await namesIn('channels'))[0]).toBe('pier');
  await actions.leaveChannel(server.url, id);
  expect(await isStored(id)).toBe(false);
  await actions.joinChannelIfNeeded(server.url, id);
  expect((await namesIn('channels'))[0]).toBe('pier');
  await requests();
  expect(await actions.joinChannelIfNeeded(server.url, id)).toEqual({});
  expect(await requests()).toEqual([]);
});

test('joining a group message by name adds nobody', async () => {
  const [name = '', teamId = ''] = await read(
    "select name from Channel where type = 'G' union all select id from Team",
  );
  await requests();
  const { channel, member } = await actions.joinChannel(server.url, teamId, { channelName: name });
  expect([channel?.name, member?.channel_id]).toEqual([name, channel?.id]);
  expect((await requests()).filter((request) => request.startsWith('POST /channels'))).toEqual([]);
});

test('who leaves a channel sees the list on a phone, the last channel on a tablet', async () => {
  await open('repairs');
  const boatsId = await open('boats');
  await actions.leaveChannel(server.url, boatsId);
  expect(await isStored(boatsId)).toBe(false);
  expect(await current()).toBe('');

  vi.mocked(isTablet).mockReturnValue(true);
  const [townSquare] = await read("select id from Channel where name = 'town-square'");
  await actions.leaveChannel(server.url, await open('repairs'));
  await expect.poll(current).toBe(townSquare);
});

test('who closes a conversation on a tablet sees the last one that they haven’t closed, also in another team', async () => {
  vi.mocked(isTablet).mockReturnValue(true);
  await open('repairs');
  const boatsId = await open('boats');
  const [direct = '', group = ''] = await read("select id from Channel where type in ('D', 'G') order by type");
  for (const id of [direct, group]) await switchToChannelById(server.url, id);
  const { database, operator } = getStore();
  const now = { prepareRecordsOnly: false };
  await operator.handleMyTeam({ myTeams: [{ id: 'other', roles: '' }], ...now });
  await operator.handleTeamChannelHistory({ teamChannelHistories: [{ id: 'other', channel_ids: [direct] }], ...now });
  await actions.closeConversation(server.url, direct);
  expect(await current()).toBe(group);
  await setDirectChannelVisible(server.url, direct); // as after a new message
  expect(await getTeamChannelHistory(database, 'other')).toEqual([]);
  await actions.closeConversation(server.url, group);
  await expect.poll(current).toBe(boatsId);
});

test('who opens another channel while the server lets them go stays in that one', async () => {
  await fault('DELETE', 'members', { delay: 300 });
  const leaving = actions.leaveChannel(server.url, await open('boats'));
  const repairsId = await open('repairs');
  await leaving;
  expect(await current()).toBe(repairsId);
});

test('who comes back to the channel meanwhile is led out of it', async () => {
  await fault('DELETE', 'members', { delay: 300 });
  const leaving = actions.leaveChannel(server.url, await open('boats'));
  await Navigator.setRoot({ name: Screens.CHANNEL });
  await leaving;
  expect(dismissAllModalsAndPopToRoot).toHaveBeenCalledOnce();
});

test.each([
  ['another tab', () => NavigationStoreSingleton.setVisibleTab(Screens.SEARCH)],
  ['their drafts', () => NavigationStoreSingleton.setTabletPane(Screens.GLOBAL_DRAFTS)],
])('who looks at %s on a tablet stays there when the channel behind it goes', async (_, look) => {
  vi.mocked(isTablet).mockReturnValue(true);
  await open('logbook');
  const [repairsId, eventsId, boatsId] = [await open('repairs'), await open('events'), await open('boats')];
  look();
  const moves: unknown[] = [];
  const { remove } = DeviceEventEmitter.addListener(Navigation.NAVIGATION_HOME, (pane) => moves.push(pane));
  await actions.leaveChannel(server.url, boatsId);
  expect(await current()).toBe(eventsId);
  await actions.handleKickFromChannel(server.url, eventsId);
  expect(await current()).toBe(repairsId);
  expect(moves).toEqual([]);
  remove();
});

test('a refused leave leaves all as it was', async () => {
  const id = await open('boats');
  await fault('DELETE', 'members', { status: 403 });
  expect((await actions.leaveChannel(server.url, id)).error).toBeInstanceOf(Error);
  expect([await isStored(id), await current()]).toEqual([true, id]);
});

test('only who has the lost channel or a thread of it before them is told of it', async () => {
  const id = await open('boats');
  const told: string[] = [];
  const { remove } = DeviceEventEmitter.addListener('LEAVE_CHANNEL', (name) => told.push(name));
  const kick = async (currentId: string) => {
    await setCurrentChannelId(getStore().operator, currentId);
    await actions.handleKickFromChannel(server.url, id);
    return current();
  };
  expect([await kick(id), told]).toEqual(['', []]);
  await Navigator.setRoot({ name: Screens.CHANNEL });
  expect([await kick('other'), told]).toEqual(['other', []]);
  expect([await kick(id), told]).toEqual(['', ['Boats']]);
  expect(dismissAllModalsAndPopToRoot).toHaveBeenCalledOnce();
  await fetchPostsForChannel(server.url, id);
  const [rootId = ''] = await read(`select id from Post where channel_id = '${id}'`);
  EphemeralStoreSingleton.setCurrentThreadId(rootId);
  await Navigator.setRoot({ name: Screens.THREAD });
  expect([await kick('other'), told]).toEqual(['other', ['Boats', 'Boats']]);

  const other = 'https://other.example';
  await DatabaseManagerSingleton.createServerDatabase({
    config: { dbName: other, serverUrl: other, identifier: 'other' },
  });
  await DatabaseManagerSingleton.setActiveServerDatabase(other);
  expect([await kick(id), told]).toEqual(['', ['Boats', 'Boats']]);
  remove();
});

test('a new channel is stored with its place, or not at all', async () => {
  const { channel } = await actions.createChannel(server.url, 'Low  Tide!', {
    purpose: 'why',
    header: 'head',
    type: 'P',
  });
  expect(channel).toMatchObject({ name: 'low-tide', type: 'P', purpose: 'why', header: 'head' });
  expect((await namesIn('channels'))[0]).toBe('low-tide');
  expect(
    (await actions.createChannel(server.url, 'low-tide!', { purpose: '', header: '', type: 'P' })).error,
  ).toBeInstanceOf(Error);
});

test('a name taken by another channel is replaced; what the user calls the same isn’t created twice', async () => {
  const create = (name: string, purpose = '') =>
    actions.createChannel(server.url, name, { purpose, header: '', type: 'O' });
  expect((await create('Sales 東京')).channel?.name).toBe('sales');
  expect((await create('Sales 大阪')).channel?.name).toMatch(/^sales-[0-9a-f]{4}$/);
  expect((await create('Sales 東京', 'why')).error).toMatchObject({ status_code: 400 });
  expect((await create('Sales')).channel?.name).toMatch(/^sales-[0-9a-f]{4}$/);
  await create('Harbour Masters');
  expect((await create('harbour-masters')).error).toMatchObject({ status_code: 400 });

  const { channel } = await create('Tokyo 東京');
  await getAnn().ask('DELETE', `/channels/${channel?.id}`);
  expect((await create('Tokyo 東京')).channel?.name).toMatch(/^tokyo-/); // the archived one keeps its name
});

test('people are added, even if somebody among them can’t be, and removed', async () => {
  const { id } = await makePier();
  await actions.joinChannel(server.url, '', { channelId: id });
  const people = await getAnn().ask<{ id: string }[]>('POST', '/users/usernames', ['cleo', 'dan']);
  const userIds = people.map((user) => user.id).sort();
  const members = () => read(`select user_id from ChannelMembership where channel_id = '${id}' order by user_id`);
  const before = await members();
  expect(await actions.addMembersToChannel(server.url, id, { userIds: ['nobody', ...userIds] })).toMatchObject({
    error: expect.any(Error),
    notAdded: ['nobody'],
  });
  expect(await members()).toEqual([...before, ...userIds].sort());
  for (const userId of userIds) await actions.removeMemberFromChannel(server.url, id, userId);
  expect(await members()).toEqual(before);
});
