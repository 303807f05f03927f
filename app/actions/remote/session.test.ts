import * as credentials from '@platform/credentials/credentials';
import { ConnectionError } from '@platform/http/connection_error';
import { asNotification } from '@platform/notifications/arrival';
import { sendingId } from '@platform/notifications/device_id';
import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { updateDraftMessage } from '@/actions/local/draft';
import { storeGlobal } from '@/actions/local/global';
import { openTestApp } from '@/actions/testing/test_app';
import { Events } from '@/constants';
import { DatabaseManagerSingleton as databases } from '@/database/manager/database_manager';
import { getServer } from '@/database/queries/app/servers';
import { getConfigValue } from '@/database/queries/config';
import { getCurrentUser } from '@/database/queries/user';
import { getIntlShape } from '@/i18n/messages';
import { NetworkManagerSingleton as network } from '@/managers/network_manager';
import { getServerCredentials, removeServerCredentials } from '@/managers/server_credentials';
import { getErrorMessage } from '@/utils/server/client_error';
import { forceLogoutIfNecessary, logout } from './logout';
import { fetchSessions, ssoLogin } from './session';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');

const { server, signIn, answerAlert, read } = openTestApp();
const onLogout = vi.fn();

beforeEach(() => {
  onLogout.mockReset();
  DeviceEventEmitter.addListener(Events.SERVER_LOGOUT, onLogout);
});
afterEach(() => DeviceEventEmitter.removeAllListeners(Events.SERVER_LOGOUT));

const token = async () => (await getServerCredentials(server.url))?.token;

test('a login leaves a server that is ready and active', async () => {
  expect(await signIn()).toEqual({ failed: false });
  const { database } = databases.getServerDatabaseAndOperator(server.url);
  expect((await getCurrentUser(database))?.username).toBe('bob');
  expect(await getConfigValue(database, 'Version')).toBeTruthy();
  expect(await databases.getActiveServerUrl()).toBe(server.url);
  expect((await network.getClient(server.url).getMe()).username).toBe('bob');
});

test('a wrong password leaves nothing behind', async () => {
  const { error, failed } = await signIn({ password: 'wrong' });
  expect([getErrorMessage(error), failed]).toEqual([expect.stringMatching(/password/), true]);
  expect([await token(), await getServer(server.url)]).toEqual([undefined, undefined]);
});

test('whoever goes back before the database is there, and signs in again, is signed in once', async () => {
  let open = () => {};
  const opening = new Promise<typeof databases.appDatabase>((resolve) => {
    open = () => resolve(databases.appDatabase);
  });
  vi.spyOn(databases, 'whenOpen').mockReturnValueOnce(opening).mockReturnValueOnce(opening);
  const left = signIn({ loginId: 'ann' });
  await expect.poll(() => databases.whenOpen).toHaveBeenCalledOnce();
  network.dropUnusedClient(server.url);
  const again = signIn();
  await expect.poll(() => databases.whenOpen).toHaveBeenCalledTimes(2);
  open();
  expect([(await left).failed, await again]).toEqual([true, { failed: false }]);
  expect((await network.getClient(server.url).getMe()).username).toBe('bob');
});

test.each([
  ['password', () => signIn()],
  [
    'sign-in page',
    async () => {
      await network.createClient(server.url);
      const body = JSON.stringify({ login_id: 'bob', password: 'secret' });
      const { headers } = await fetch(`${server.url}/api/v4/users/login`, { method: 'POST', body });
      return ssoLogin(server.url, 'Harbour', {
        serverIdentifier: 'harbour',
        bearerToken: headers.get('token') ?? '',
        csrfToken: 'csrf',
      });
    },
  ],
])('a login by %s that finds no room for its data is undone', async (_way, attemptLogin) => {
  vi.spyOn(databases, 'createServerDatabase').mockResolvedValueOnce(undefined);
  const { error, failed } = await attemptLogin();
  expect([getErrorMessage(error), failed]).toEqual([`${server.url} database not found`, true]);
  expect([await token(), await getServer(server.url)]).toEqual([undefined, undefined]);
  await expect(network.getClient(server.url).getMe()).rejects.toMatchObject({ status_code: 401 });
  const logouts = async () => {
    const requests: { path: string }[] = await (await server.control('requests')).json();
    return requests.filter(({ path }) => path.endsWith('/users/logout')).length;
  };
  await expect.poll(logouts).toBe(1);
});

test('what is still sent for an earlier sign-in arrives no more, and a failed login ends none', async () => {
  await storeGlobal('deviceToken', 'android_rn-v2:phone');
  const arrivesFor = async (ids: string[]) => {
    const arrived = await Promise.all(ids.map((device_id) => asNotification({ device_id, type: 'message' })));
    return arrived.map((notification) => notification?.payload.server_url);
  };
  await credentials.set(server.url, 'of an earlier version'); // which gave sign-ins no names
  const ids = [await sendingId(server.url)];
  expect(await arrivesFor(ids)).toEqual([server.url]);

  for (const loginId of ['bob', 'ann']) {
    await signIn({ loginId });
    ids.push(await sendingId(server.url));
    const [session] = (await fetchSessions(server.url, 'me')) ?? [];
    expect(session?.device_id).toBe(`android_rn-v2:phone${ids.at(-1)?.slice(32)}`);
    await signIn({ loginId: 'cleo', password: 'wrong' });
    expect(await arrivesFor(ids)).toEqual(ids.map((_, index) => (index === ids.length - 1 ? server.url : undefined)));
    await removeServerCredentials(server.url); // a logout that the server never heard of
    expect(new Set(await arrivesFor(ids))).toEqual(new Set([undefined]));
  }
});

test('a failed login leaves what an earlier session has stored', async () => {
  await signIn();
  await removeServerCredentials(server.url);
  vi.spyOn(databases, 'createServerDatabase').mockResolvedValueOnce(undefined);
  expect((await signIn()).failed).toBe(true);
  expect([await token(), (await getServer(server.url))?.identifier]).toEqual([undefined, 'harbour']);
  expect(databases.serverDatabases[server.url]).toBeDefined();
});

test('a login that the full disk refuses says so', async () => {
  const error = new DOMException('Quota exceeded', 'QuotaExceededError');
  vi.spyOn(databases, 'createServerDatabase').mockResolvedValueOnce(undefined);
  vi.spyOn(databases, 'getTrouble').mockReturnValueOnce({ reason: 'refused', error });
  expect(getErrorMessage((await signIn()).error, getIntlShape('en'))).toMatch(
    /^The browser lets the app store nothing/,
  );
});

test.each([
  ['bob', ['typed']],
  ['ann', []],
])('after bob’s session was lost, %s finds the drafts %j', async (name, drafts) => {
  await signIn();
  await updateDraftMessage({ serverUrl: server.url, channelId: 'c1', rootId: '' }, 'typed');
  await removeServerCredentials(server.url);
  await signIn({ loginId: name });
  expect(await read('select message from Draft')).toEqual(drafts);
});

test('a session that the server refuses ends here, a wrong password does not end it', async () => {
  await signIn();
  const refusal = { status_code: 401, url: '/api/v4/users/me' };
  const others = [{ ...refusal, status_code: 403 }, { status_code: 401 }, { ...refusal, url: '/api/v4/users/login' }];
  for (const other of others) expect((await forceLogoutIfNecessary(server.url, other)).logout).toBe(false);
  expect(onLogout).not.toHaveBeenCalled();
  expect((await forceLogoutIfNecessary(server.url, refusal)).logout).toBe(true);
  expect(onLogout).toHaveBeenCalledExactlyOnceWith({ serverUrl: server.url, isRefused: true });
});

test('a logout that the server does not confirm waits for the person', async () => {
  await signIn();
  await server.control('fault', { method: 'POST', path: '/users/logout', status: 500, times: 3 });
  const question =
    'Logout not complete: You’re not fully logged out. Some data may continue to be accessible to this device once the device goes back online. What do you want to do? [Cancel, Continue Anyway]';

  expect(await logout(server.url, { removeServer: true })).toEqual({ data: false });
  expect(answerAlert('Cancel')).toBe(question);
  expect(onLogout).not.toHaveBeenCalled();
  await logout(server.url, { removeServer: true });
  expect(answerAlert('Continue Anyway')).toBe(question);
  expect(onLogout).toHaveBeenCalledExactlyOnceWith({ serverUrl: server.url, removeServer: true });

  expect(await logout(server.url, { logoutOnAlert: true })).toEqual({ data: true });
  expect(answerAlert()).toMatch(/We could not log you out.* \[OK\]$/);
  expect(onLogout).toHaveBeenCalledTimes(2);
});

test.each([
  ['on another device', async () => void (await network.getClient(server.url).logout())],
  [
    'by this logout, whose answer is late',
    () => server.control('fault', { method: 'POST', path: '/users/logout', delay: 60_000 }),
  ],
  [
    'by this logout, whose answer is lost',
    async () => {
      const client = network.getClient(server.url);
      const { logout: end } = client;
      vi.spyOn(client, 'logout').mockImplementationOnce(async () => {
        await end();
        throw new ConnectionError('connection', 'The connection was lost');
      });
    },
  ],
  [
    'here, while the server was slow',
    async () => {
      await server.control('fault', { method: 'POST', path: '/users/logout', delay: 60_000 });
      setTimeout(async () => {
        await removeServerCredentials(server.url);
        network.invalidateClient(server.url);
      }, 50);
    },
  ],
])('nobody is asked about a session that has ended %s', async (_where, endSession) => {
  await signIn();
  await endSession();
  expect(await logout(server.url)).toEqual({ data: true });
  expect(answerAlert()).toBeUndefined();
  expect(onLogout).toHaveBeenCalledOnce();
});
