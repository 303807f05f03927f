import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getLoadingTeamChannelsSubject } from '@/actions/remote/load_channels';
import { fetchPostsForChannel } from '@/actions/remote/post';
import { createPost } from '@/actions/remote/send_post';
import { openTestConnection } from '@/actions/testing/test_connection';
import { Events, Screens } from '@/constants';
import { getRecentPostsInChannel } from '@/database/queries/post';
import {
  getCurrentChannelId,
  getCurrentTeamId,
  getLastFullSync,
  getTeamHistory,
  setCurrentTeamAndChannelId,
  setLastFullSync,
} from '@/database/queries/system';
import { addTeamToTeamHistory } from '@/database/queries/team';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiTeam } from '@/types/team';
import { handleReconnect } from './reconnect';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@platform/websocket/relay_socket', async () => (await import('@/actions/testing/test_platform')).sockets);
vi.mock('@/utils/log');

const { server, signIn, read, fault, getStore, settle } = openTestConnection();

type Person = Awaited<ReturnType<typeof server.signIn>>;
let ann: Person;
let bob: Person;

beforeEach(async () => {
  await server.control('config', { CollapsedThreads: 'disabled' });
  await signIn();
  await settle();
  [ann, bob] = await Promise.all([server.signIn('ann'), server.signIn('bob')]);
});

afterEach(async () => {
  await settle();
  NavigationStoreSingleton.reset();
});

/** As if the device were offline. */
const disconnect = () => WebsocketManagerSingleton.closeAll();

const sync = () => handleReconnect(server.url);

/** Channels with what is unread in them, as the server counts it. */
async function countOnServer(): Promise<string[]> {
  const [channels, memberships] = await Promise.all([
    bob.ask<ApiChannel[]>('GET', '/users/me/channels'),
    bob.ask<ApiChannelMembership[]>('GET', '/users/me/channel_members?per_page=200'),
  ]);
  const members = new Map(memberships.map((member) => [member.channel_id, member]));
  const counts = channels.map(({ id, name, total_msg_count = 0 }) => {
    const unread = total_msg_count - (members.get(id)?.msg_count ?? 0);
    return `${name} ${unread} ${members.get(id)?.mention_count}`;
  });
  return counts.sort();
}

const countOnDevice = async () =>
  (
    await read(`select c.name, case when is_unread then message_count else 0 end, mentions_count
                from MyChannel m join Channel c using (id) where c.delete_at = 0`)
  ).sort();

test('after a login the store holds what the server lists, and nothing seems to load any more', async () => {
  const teams = await bob.ask<ApiTeam[]>('GET', '/users/me/teams');
  expect(await countOnDevice()).toEqual(await countOnServer());
  expect(await read('select id from MyTeam')).toEqual(teams.map(({ id }) => id));
  expect(await read('select count(*) from Category')).not.toEqual(['0']);
  expect(getLoadingTeamChannelsSubject(server.url).value).toBe(0);
  expect(await getLastFullSync(getStore().database)).toBeGreaterThan(0);
});

test('what happened meanwhile is there afterwards', async () => {
  disconnect();
  const [boats, events, board] = await Promise.all(['boats', 'events', 'board'].map((name) => ann.channel(name)));
  if (!boats || !events || !board) throw new Error('The harbour has changed');
  await ann.post(boats.id, 'One');
  await ann.post(boats.id, '@bob two');
  await ann.post(events.id, 'Three');
  await ann.ask('DELETE', `/channels/${board.id}/members/${bob.id}`);
  const about = { team_id: boats.team_id, name: 'new', display_name: 'New', type: 'O' };
  const { id } = await ann.ask<ApiChannel>('POST', '/channels', about);
  await ann.ask('POST', `/channels/${id}/members`, { user_id: bob.id });
  await server.control('config', { SiteName: 'Renamed' });

  expect(await sync()).toBeUndefined();
  expect(await countOnDevice()).toEqual(await countOnServer());
  expect(await read("select value from Config where id = 'SiteName'")).toEqual(['Renamed']);
  await settle();
  expect(await read("select message from Post where message = '@bob two'")).toHaveLength(1);
});

test('a load of which any part fails changes nothing, and the next one brings all', async () => {
  disconnect();
  const boats = await ann.channel('boats');
  await ann.post(boats.id, 'Missed');
  const before = await countOnDevice();
  const lastSync = await getLastFullSync(getStore().database);
  for (const path of ['/config/client', '/users/me/preferences', '/users/me/teams$', '/channel_members']) {
    await fault('GET', path, { status: 400 });
    expect(await sync()).toBeInstanceOf(Error);
  }
  expect(await countOnDevice()).toEqual(before);
  expect(await getLastFullSync(getStore().database)).toBe(lastSync);
  expect(getLoadingTeamChannelsSubject(server.url).value).toBe(0);
  expect(await sync()).toBeUndefined();
  expect(await countOnDevice()).toEqual(await countOnServer());
});

test('messages that come while an older answer is on its way are counted', async () => {
  const boats = await ann.channel('boats');
  await bob.ask('POST', '/channels/members/me/view', { channel_id: boats.id });
  await fault('GET', '/channel_members', { delay: 300 });
  const synced = sync();
  await new Promise((resolve) => setTimeout(resolve, 150));
  await ann.post(boats.id, '@bob now');
  await synced;
  await settle();
  expect(await countOnDevice()).toEqual(await countOnServer());
  expect(await countOnDevice()).toContain('boats 1 1');
});

test('who joins and leaves channels while an older list of them is on its way is where the server says', async () => {
  const [board, boats] = await Promise.all([ann.channel('board'), ann.channel('boats')]);
  await ann.ask('DELETE', `/channels/${board.id}/members/${bob.id}`);
  await settle();
  await fault('GET', '/users/me/channels', { delay: 300 });
  const synced = sync();
  await new Promise((resolve) => setTimeout(resolve, 150));
  await ann.ask('POST', `/channels/${board.id}/members`, { user_id: bob.id });
  await ann.ask('DELETE', `/channels/${boats.id}/members/${bob.id}`);
  await synced;
  await settle();
  expect(await countOnDevice()).toEqual(await countOnServer());
  expect(await read(`select id from Channel where id in ('${board.id}', '${boats.id}')`)).toEqual([board.id]);
});

test('a channel that was archived long ago can still be read', async () => {
  const boats = await ann.channel('boats');
  await setCurrentTeamAndChannelId(getStore().operator, boats.team_id, boats.id);
  NavigationStoreSingleton.addScreenToStack(Screens.CHANNEL);
  await ann.ask('DELETE', `/channels/${boats.id}`);
  await settle();
  disconnect();
  const left = vi.fn();
  const listening = DeviceEventEmitter.addListener(Events.LEAVE_CHANNEL, left);
  vi.setSystemTime(Date.now() + 3_600_000);
  await setLastFullSync(getStore().operator, Date.now());
  expect(await sync()).toBeUndefined();
  vi.useRealTimers();
  listening.remove();
  expect(left).not.toHaveBeenCalled();
  expect(await read(`select name from Channel where id = '${boats.id}' and delete_at > 0`)).toEqual(['boats']);
  expect(await getCurrentChannelId(getStore().database)).toBe(boats.id);
});

test('who was taken out of the team on screen comes to another one, and never back', async () => {
  const [home = ''] = await read('select id from MyTeam');
  const about = { name: 'quay', display_name: 'Quay', type: 'O' };
  const quay = await ann.ask<ApiTeam>('POST', '/teams', about);
  await ann.ask('POST', `/teams/${quay.id}/members`, { team_id: quay.id, user_id: bob.id });
  await vi.waitFor(async () => expect(await read('select name from Team')).toContain('quay'), { timeout: 5000 });
  await settle();
  await addTeamToTeamHistory(getStore().operator, home);
  await addTeamToTeamHistory(getStore().operator, quay.id);
  await setCurrentTeamAndChannelId(getStore().operator, quay.id, '');
  disconnect();
  await ann.ask('DELETE', `/teams/${quay.id}/members/${bob.id}`);

  const left = vi.fn();
  const listening = DeviceEventEmitter.addListener(Events.LEAVE_TEAM, left);
  expect(await sync()).toBeUndefined();
  listening.remove();
  expect(left).toHaveBeenCalledExactlyOnceWith('Quay');
  expect(await getCurrentTeamId(getStore().database)).toBe(home);
  expect(await getTeamHistory(getStore().database)).toEqual([home]);
  expect(await read('select id from Team')).toEqual([home]);
});

const choose = (value: string) =>
  bob.ask('PUT', '/users/me/preferences', [
    { user_id: bob.id, category: 'display_settings', name: 'collapsed_reply_threads', value },
  ]);

test('a choice of collapsed threads that the server overrules leaves the stored messages alone', async () => {
  await server.control('config', { CollapsedThreads: 'always_on' });
  const boats = await ann.channel('boats');
  await fetchPostsForChannel(server.url, boats.id);
  await settle();
  disconnect();
  await choose('off');
  const stored = await read('select id from Post');
  for (let times = 0; times < 3; times++) expect(await sync()).toBeUndefined();
  await settle();
  expect(await read('select id from Post')).toEqual(expect.arrayContaining(stored));
});

test('switched on elsewhere, collapsed threads have all loaded anew but what nobody else has', async () => {
  await server.control('config', { CollapsedThreads: 'default_off' });
  const boats = await ann.channel('boats');
  await fetchPostsForChannel(server.url, boats.id);
  await fault('POST', '/posts$', { status: 500 });
  await createPost(server.url, { channel_id: boats.id, message: 'Unsent' });
  await settle();
  disconnect();
  await choose('on');
  const stored = await read('select count(*) from Post');
  await fault('GET', '/users/me/teams$', { status: 400 });
  expect(await sync()).toBeInstanceOf(Error);
  expect(await read('select count(*) from Post')).toEqual(stored);

  expect(await sync()).toBeUndefined();
  expect(await read('select message from Post where id = pending_post_id')).toEqual(['Unsent']);
  expect(await read("select count(*) from Post where message <> 'Unsent'")).toEqual(['0']);
  expect(await read('select count(*) from MyChannel')).not.toEqual(['0']);
  await fetchPostsForChannel(server.url, boats.id);
  const [newest, ...others] = await getRecentPostsInChannel(getStore().database, boats.id);
  expect([newest?.message, others.length > 3]).toEqual(['Unsent', true]);
});
