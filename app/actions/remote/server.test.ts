import { Navigation } from '@platform/navigation/navigation';
import { beforeEach, expect, test, vi } from 'vitest';
import { openTestApp } from '@/actions/testing/test_app';
import { Preferences } from '@/constants';
import { DatabaseManagerSingleton as databases } from '@/database/manager/database_manager';
import { getIntlShape } from '@/i18n/messages';
import { NetworkManagerSingleton as network } from '@/managers/network_manager';
import { SecurityManagerSingleton as security } from '@/managers/security_manager';
import { removeServerCredentials } from '@/managers/server_credentials';
import { initializeSecurityManager, switchToServer } from './server';
import { fetchConfig } from './system';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');

const { server, signIn, answerAlert } = openTestApp();
const showModal = vi.spyOn(Navigation, 'showModal').mockResolvedValue();
const onStop = vi.fn();

beforeEach(() => {
  showModal.mockClear();
  onStop.mockClear();
});

const choose = (serverUrl: string, isWanted?: () => boolean) =>
  switchToServer(serverUrl, Preferences.THEMES.denim, { intl: getIntlShape(), onStop, isWanted });

async function signInAndOut() {
  await signIn();
  const { config } = await fetchConfig(server.url, { fetchOnly: true });
  network.invalidateClient(server.url);
  await removeServerCredentials(server.url);
  await databases.deleteServerDatabase(server.url);
  return config?.DiagnosticId;
}

test('a server whose session has ended asks for a login', async () => {
  await signInAndOut();
  await choose(server.url);
  await expect.poll(() => showModal.mock.calls).toHaveLength(1);
  const props = { serverUrl: server.url, serverDisplayName: 'Harbour', hasLoginForm: true, launchType: 'add-server' };
  expect(showModal).toHaveBeenCalledWith(
    expect.objectContaining({ name: 'Login', props: expect.objectContaining(props) }),
  );
  expect(onStop).not.toHaveBeenCalled();
});

test('there is no login to a server that is away, or that the app knows by another address', async () => {
  const identifier = await signInAndOut();
  await server.control('fault', { method: 'GET', path: '/system/ping', status: 503 });
  await choose(server.url);
  await expect.poll(() => onStop.mock.calls).toHaveLength(1);
  expect(answerAlert()).toBe('Server is unreachable.: Cannot connect to the server. [OK]');

  const other = 'https://other.example';
  await databases.createServerDatabase({ config: { dbName: other, serverUrl: other, identifier } });
  await databases.setActiveServerDatabase(other);
  await choose(server.url);
  await expect.poll(() => onStop.mock.calls).toHaveLength(2);
  expect(answerAlert()).toBe(': You are already connected to this server. [OK]');

  await choose('https://removed.example');
  expect(onStop).toHaveBeenCalledTimes(3);
  expect(showModal).not.toHaveBeenCalled();
});

test('whoever has gone elsewhere before the server answers is left alone', async () => {
  await signInAndOut();
  await server.control('fault', { method: 'GET', path: '/system/ping', status: 503 });
  for (const tries of [1, 2]) {
    await choose(server.url, () => false);
    await expect.poll(() => onStop.mock.calls).toHaveLength(tries);
  }
  expect(showModal).not.toHaveBeenCalled();
  expect(answerAlert()).toBeUndefined();
});

test('whoever fails the device lock gets no login, and can try again', async () => {
  await signInAndOut();
  await server.control('config', { MobileEnableBiometrics: 'true' });
  const passes = vi.spyOn(security, 'authenticateWithBiometrics').mockResolvedValueOnce(false);
  await choose(server.url);
  await expect.poll(() => onStop.mock.calls).toHaveLength(1);
  expect(showModal).not.toHaveBeenCalled();
  passes.mockRestore();
});

test('a server behind the device lock opens only when that is passed', async () => {
  await signIn();
  const setActive = vi.spyOn(databases, 'setActiveServerDatabase');
  vi.spyOn(security, 'authenticateWithBiometricsIfNeeded').mockResolvedValueOnce(false);
  await choose(server.url);
  expect(setActive).not.toHaveBeenCalled();
  expect(onStop).toHaveBeenCalledOnce();
  await choose(server.url);
  expect(setActive).toHaveBeenCalledExactlyOnceWith(server.url);
});

test('the lock stays with the server on screen if another one can’t become active', async () => {
  await signIn();
  const other = 'https://other.example';
  await databases.createServerDatabase({ config: { dbName: other, serverUrl: other, identifier: 'other' } });
  await databases.setActiveServerDatabase(other);
  const setActive = vi.spyOn(security, 'setActiveServer');
  vi.spyOn(databases, 'setActiveServerDatabase').mockResolvedValueOnce();
  await choose(server.url);
  expect([onStop.mock.calls.length, setActive.mock.calls]).toEqual([1, []]);
  await choose(server.url);
  expect(setActive).toHaveBeenCalledExactlyOnceWith(server.url);
});

test('the servers in use say what they demand, the latest first', async () => {
  const init = vi.spyOn(security, 'init');
  await initializeSecurityManager();
  expect(init).not.toHaveBeenCalled();
  await signIn();
  const { operator } = databases.getServerDatabaseAndOperator(server.url);
  const configs = [{ id: 'MobileEnableBiometrics', value: 'true' }];
  await operator.handleConfigs({ configs, prepareRecordsOnly: false });
  await initializeSecurityManager();
  const demands = { [server.url]: expect.objectContaining({ MobileEnableBiometrics: 'true' }) };
  expect(init).toHaveBeenCalledExactlyOnceWith(demands, server.url);

  const other = 'https://other.example';
  await databases.createServerDatabase({ config: { dbName: other, serverUrl: other, identifier: 'other' } });
  await databases.getServerDatabaseAndOperator(other).operator.handleConfigs({ configs, prepareRecordsOnly: false });
  await databases.setActiveServerDatabase(other);
  await initializeSecurityManager();
  expect(Object.keys(init.mock.lastCall?.[0] ?? {})).toEqual([other, server.url]);
});
