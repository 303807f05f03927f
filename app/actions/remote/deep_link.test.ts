import { Navigation, navigationView } from '@platform/navigation/navigation';
import { alertQueue } from '@platform/react_native/alert';
import { Keyboard } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import { DatabaseManagerSingleton as databases } from '@/database/manager/database_manager';
import { getCurrentChannelId } from '@/database/queries/system';
import { SecurityManagerSingleton as security } from '@/managers/security_manager';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { resetToHome } from '@/navigation/roots';
import { handleDeepLink } from './deep_link';
import { initializeSecurityManager } from './server';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, fault, getStore, getBoats, read } = openTestChannels();
const other = 'https://other.example';
vi.spyOn(Keyboard, 'dismiss').mockReturnValue();

beforeEach(async () => {
  await resetToHome();
});
afterEach(() => {
  alertQueue.reset();
  NavigationStoreSingleton.reset();
});

const open = (path: string) => handleDeepLink(server.url + path);
const openName = async () => {
  const id = await getCurrentChannelId(getStore().database);
  return (await read(`select name from Channel where id = '${id}'`))[0];
};
const propsOf = (name: string) => navigationView.display().screens.find(({ id }) => id === name)?.props;

test('links open channels and people', async () => {
  expect(await open('/harbour/channels/boats')).toEqual({ error: false });
  await expect.poll(openName).toBe('boats');
  expect(await open('/harbour/messages/@cleo')).toEqual({ error: false });
  await expect.poll(openName).toContain('__');

  expect(await open('/harbour/messages/@nobody')).toEqual({ error: false });
  expect(alertQueue.first()?.message).toBe("We can't redirect you to the DM. The user specified is unknown.");
  expect(await open('/about')).toEqual({ error: true });
});

test.each(['/harbour/channels/unknown', '/harbour/messages/@nobody', '/harbour/messages/@dan'])(
  'while the server can’t be reached, nobody hears that %s leads nowhere',
  async (path) => {
    await fault('.', '.', { drop: true, times: 99 });
    await open(path);
    await expect.poll(() => alertQueue.first()?.message).toBe('Cannot connect to the server.');
  },
);

test('a link to a message closes what lies over the main screens, an earlier one too', async () => {
  await Navigation.showModal({ name: 'Settings' });
  const post = 'abcdefghijklmnopqrstuvwxyz';
  await open(`/harbour/pl/${post}`);
  await expect.poll(Navigation.openIds).toEqual(['Permalink', 'Home']);
  await open(`/_redirect/pl/${post}`);
  await expect.poll(() => propsOf('Permalink')?.teamName).toBe('harbour');
  expect(Navigation.openIds()).toEqual(['Permalink', 'Home']);
});

test('a server that is not known is offered to be added', async () => {
  const link = 'https://new.example/team/channels/x';
  expect(await handleDeepLink(link)).toEqual({ error: false });
  expect(propsOf('Server')).toMatchObject({ launchType: 'add-server-deeplink', serverUrl: 'https://new.example' });
  await handleDeepLink('https://newer.example', { asServer: true });
  expect(propsOf('Server')?.serverUrl).toBe('https://newer.example');
});

test('a link to a server where one is signed out keeps its name, and the word about an ended session', async () => {
  const config = { dbName: other, serverUrl: other, identifier: 'other', displayName: 'Pier' };
  await databases.createServerDatabase({ config });
  await databases.deleteServerDatabase(other);
  const note = JSON.stringify({ serverUrl: other, displayName: 'Pier' });
  for (const isSessionOver of [false, true]) {
    vi.stubGlobal('localStorage', { getItem: () => (isSessionOver ? note : null) });
    await handleDeepLink(`${other}/harbour/channels/boats`);
    expect(propsOf('Server')).toMatchObject({ serverUrl: other, displayName: 'Pier', isSessionOver });
  }
  vi.unstubAllGlobals();
});

test.each(['/harbour/pl/tooshort', '/harbour', '/harbour/other/x'])(
  'the page %s of a known server is no server to add',
  async (path) => {
    expect(await handleDeepLink(server.url + path, { asServer: true })).toEqual({ error: true });
    expect(Navigation.openIds()).toEqual(['Home']);
  },
);

test('another server opens first, if the person may see it', async () => {
  await databases.createServerDatabase({ config: { dbName: other, serverUrl: other, identifier: 'other' } });
  await databases.setActiveServerDatabase(other);
  await Navigation.showModal({ name: 'Settings' });
  await initializeSecurityManager();
  vi.spyOn(security, 'authenticateWithBiometricsIfNeeded').mockResolvedValueOnce(false);
  const path = `/harbour/channels/${getBoats().name}`;
  expect(await open(path)).toEqual({ error: false });
  expect([await databases.getActiveServerUrl(), ...Navigation.openIds()]).toEqual([other, 'Settings', 'Home']);

  await open(path);
  expect(await databases.getActiveServerUrl()).toBe(server.url);
  await expect.poll(openName).toBe('boats');
  await expect.poll(Navigation.openIds).toEqual(['Channel', 'Home']);
});

test('whoever leaves a locked server isn’t asked for its lock again by the link that led there', async () => {
  await databases.createServerDatabase({ config: { dbName: other, serverUrl: other, identifier: 'other' } });
  await databases.setActiveServerDatabase(server.url);
  const ask = vi.spyOn(security, 'authenticateWithBiometricsIfNeeded');
  await initializeSecurityManager();
  ask.mockClear(); // the start has asked
  Navigation.setLocked('server', true);
  const opened = open('/harbour/channels/boats');
  await new Promise((resolve) => setTimeout(resolve, 50)); // the link waits for the lock
  await databases.setActiveServerDatabase(other);
  Navigation.setLocked('server', false);
  await opened;
  expect(ask).not.toHaveBeenCalledWith(server.url);
  expect(await databases.getActiveServerUrl()).toBe(other);
});
