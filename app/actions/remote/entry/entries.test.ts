import { Navigation } from '@platform/navigation/navigation';
import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestConnection } from '@/actions/testing/test_connection';
import { Events, Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getChannelById } from '@/database/queries/channel';
import { getCurrentChannelId, getCurrentUserId } from '@/database/queries/system';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { goToScreen } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { appEntry, upgradeEntry } from './app';
import { pushNotificationEntry } from './notification';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@platform/websocket/relay_socket', async () => (await import('@/actions/testing/test_platform')).sockets);
vi.mock('@/navigation/navigation');
vi.mock('@/utils/log');

const { server, signIn, read, fault, getStore, settle } = openTestConnection();

type Person = Awaited<ReturnType<typeof server.signIn>>;
let ann: Person;
const errors: string[] = [];

beforeEach(async () => {
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw));
  await signIn();
  await settle();
  ann = await server.signIn('ann');
  // As if the app had been closed.
  WebsocketManagerSingleton.closeAll();
  DeviceEventEmitter.addListener(Events.NOTIFICATION_ERROR, (kind: string) => errors.push(kind));
});

afterEach(async () => {
  await settle();
  DeviceEventEmitter.removeAllListeners(Events.NOTIFICATION_ERROR);
  NavigationStoreSingleton.reset();
  errors.length = 0;
});

const isConnected = () => expect.poll(() => WebsocketManagerSingleton.isConnected(server.url)).toBe(true);

test('a start connects, and has the only server’s version checked', async () => {
  const systems = [
    { id: 'lastUnreadChannelId', value: 'c1' },
    { id: 'LastServerVersionCheck', value: 5 },
  ];
  await getStore().operator.handleSystem({ systems, prepareRecordsOnly: false });
  expect(await appEntry(server.url)).toEqual({});
  const values = await read("select value from System where id in ('lastUnreadChannelId', 'LastServerVersionCheck')");
  expect(values.sort()).toEqual(['""', '0']);
  await isConnected();
  expect((await appEntry('https://unknown.example')).error?.message).toBe('https://unknown.example database not found');
});

test('an upgrade fails with the server, and otherwise names it anew', async () => {
  const identifier = vi.spyOn(DatabaseManagerSingleton, 'updateServerIdentifier');
  await fault('GET', '/config/client', { status: 400 });
  expect((await upgradeEntry(server.url)).error).toBeInstanceOf(Error);
  expect(identifier).not.toHaveBeenCalled();
  expect(await upgradeEntry(server.url)).toEqual({ time: expect.any(Number) });
  expect(identifier).toHaveBeenCalledExactlyOnceWith(server.url, expect.any(String));
});

/** Creates a channel of ann's that this device doesn't know. */
async function makeChannel(withBob: boolean) {
  const { team_id } = await ann.channel('boats');
  const about = { team_id, name: 'new', display_name: 'New', type: 'P' };
  const { id } = await ann.ask<{ id: string }>('POST', '/channels', about);
  const user_id = (await server.signIn('bob')).id;
  if (withBob) await ann.ask('POST', `/channels/${id}/members`, { user_id });
  return { channel_id: id, team_id };
}

const open = (target: Parameters<typeof pushNotificationEntry>[1]) =>
  pushNotificationEntry(server.url, target, 'Notification');

test('a notification opens its channel, whatever the device knows of it and of the theme', async () => {
  const target = await makeChannel(true);
  const theme = { user_id: ann.id, category: 'theme', name: target.team_id, value: '{"sidebarBg":5}' };
  await getStore().operator.handlePreferences({ preferences: [theme], prepareRecordsOnly: false });
  expect(await open(target)).toEqual({});
  expect(await getCurrentChannelId(getStore().database)).toBe(target.channel_id);
  expect(await DatabaseManagerSingleton.getActiveServerUrl()).toBe(server.url);
  await isConnected();
});

test.each(['channel', 'thread'])(
  'a message whose %s must be fetched doesn’t open for someone who has gone elsewhere meanwhile',
  async (missing) => {
    const boats = await ann.channel('boats');
    const { id: root_id } = await ann.post(boats.id, 'Root');
    const inThread = { channel_id: boats.id, team_id: boats.team_id, root_id };
    const target = missing === 'thread' ? inThread : await makeChannel(true);
    await fault('GET', `/channels/${target.channel_id}$|/posts/${root_id}$`, { delay: 300 });
    const opening = open(target);
    await new Promise((resolve) => setTimeout(resolve, 150));
    await Navigation.setRoot({ name: Screens.SETTINGS });
    await opening;
    expect(await getCurrentChannelId(getStore().database)).not.toBe(target.channel_id);
    expect(goToScreen).not.toHaveBeenCalled();
  },
);

test('somebody’s first message opens under their name', async () => {
  const { database } = getStore();
  const zoe = await server.signIn('zoe');
  const channel = await zoe.ask<{ id: string }>('POST', '/channels/direct', [zoe.id, await getCurrentUserId(database)]);
  await open({ channel_id: channel.id });
  expect((await getChannelById(database, channel.id))?.displayName).toMatch(/^zo/i);
});

test('a notification of a reply opens the thread, even if it names another reply', async () => {
  const boats = await ann.channel('boats');
  const root = await ann.post(boats.id, 'Root');
  const reply = await ann.post(boats.id, 'Reply', { root_id: root.id });
  await Navigation.setRoot({ name: Screens.HOME });
  await open({ channel_id: boats.id, root_id: reply.id, team_id: boats.team_id });
  expect(goToScreen).toHaveBeenCalledWith(Screens.THREAD, '', {
    passProps: { rootId: root.id },
    options: expect.anything(),
  });
});

test.each([
  ['Channel', 403],
  ['Connection', 500],
])('a message that cannot be had is reported as "%s"', async (kind, status) => {
  const target = await makeChannel(false);
  await fault('GET', `/channels/${target.channel_id}`, { status, times: 9 });
  await open(target);
  await expect.poll(() => errors).toEqual([kind]);
  expect(await getCurrentChannelId(getStore().database)).toBe('');
});
