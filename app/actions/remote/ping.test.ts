import { expect, test, vi } from 'vitest';
import { storeGlobal } from '@/actions/local/global';
import { openTestApp } from '@/actions/testing/test_app';
import { SYSTEM_IDENTIFIERS } from '@/constants/database';
import { DatabaseManagerSingleton as databases } from '@/database/manager/database_manager';
import { getExpandedLinks } from '@/database/queries/system';
import { getIntlShape } from '@/i18n/messages';
import { NetworkManagerSingleton as network } from '@/managers/network_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { getErrorMessage } from '@/utils/server/client_error';
import { doPing, getRedirectLocation } from './ping';
import { canReceiveNotifications } from './push_proxy';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');

const { server, signIn, answerAlert } = openTestApp();

const failPing = (status: number) => server.control('fault', { method: 'GET', path: '/system/ping', status });

test('a ping leaves a client for the login, a failed one none', async () => {
  expect(await doPing(server.url, { verifyPushProxy: false })).toEqual({});
  expect(network.clients[server.url]).toBeDefined();
  await failPing(500);
  expect(getErrorMessage((await doPing(server.url, { verifyPushProxy: false })).error)).toBe(
    'Cannot connect to the server.',
  );
  expect(network.clients[server.url]).toBeUndefined();
  await failPing(401);
  const { error } = await doPing(server.url, { verifyPushProxy: false });
  expect(getErrorMessage(error)).toBe('Server requires client certificate for authentication.');
  expect(network.clients[server.url]).toBeDefined();
});

test('typing the address of a server that is in use leaves its session alone', async () => {
  await signIn();
  const client = network.getClient(server.url);
  await doPing(server.url, { verifyPushProxy: true });
  await failPing(500);
  await doPing(server.url, { verifyPushProxy: true });
  network.dropUnusedClient(server.url);
  expect(network.getClient(server.url)).toBe(client);
  expect((await client.getMe()).username).toBe('bob');

  network.dropUnusedClient('https://other.example');
  await databases.deleteServerDatabase(server.url);
  network.dropUnusedClient(server.url);
  expect(network.clients).toEqual({});
});

test('the device is named only while nobody knows whether its notifications arrive', async () => {
  const pings = async () => {
    const requests: { path: string }[] = await (await server.control('requests')).json();
    return requests.map(({ path }) => path.replace(/.*time=\d+/, '')).filter((path) => !path.startsWith('/'));
  };
  await doPing(server.url, { verifyPushProxy: true });
  await storeGlobal('deviceToken', 'token');
  await doPing(server.url, { verifyPushProxy: false });
  expect((await doPing(server.url, { verifyPushProxy: true })).canReceiveNotifications).toBeTruthy();
  expect(await pings()).toEqual(['', '', expect.stringMatching(/^&device_id=token\w{32}$/)]);

  await signIn();
  const systems = [{ id: SYSTEM_IDENTIFIERS.PUSH_VERIFICATION_STATUS, value: 'verified' }];
  const { operator } = databases.getServerDatabaseAndOperator(server.url);
  await operator.handleSystem({ systems, prepareRecordsOnly: false });
  expect(await doPing(server.url, { verifyPushProxy: true })).toEqual({ canReceiveNotifications: 'true' });
  expect(await pings()).toEqual(['']);
});

test('who has read once that no notifications come is not told again', async () => {
  const ask = async (answer?: string) => {
    await canReceiveNotifications(server.url, answer, getIntlShape());
    const alert = answerAlert();
    await new Promise((resolve) => setTimeout(resolve, 20)); // until the answer is stored
    return [EphemeralStoreSingleton.getPushProxyVerificationState(server.url), alert?.split(':')[0]];
  };
  expect(await ask('false')).toEqual(['not_available', 'Notifications cannot be received from this server']);
  expect(await ask('false')).toEqual(['not_available', undefined]);
  for (const _time of [1, 2]) {
    expect(await ask('unknown')).toEqual(['unknown', 'Notifications could not be received from this server']);
  }
  expect(await ask()).toEqual(['verified', undefined]);
});

test('where short links lead is kept, also when two are asked for at once', async () => {
  await signIn();
  const { database } = databases.getServerDatabaseAndOperator(server.url);
  vi.spyOn(network.getClient(server.url), 'getRedirectLocation').mockImplementation(async (url) =>
    url.startsWith('https') ? { location: `${url}/long` } : undefined,
  );
  const links = ['https://a.example', 'https://b.example', ''];
  const results = await Promise.all(links.map((link) => getRedirectLocation(server.url, link)));
  expect(results.map(({ expandedLink }) => expandedLink?.location)).toEqual([
    'https://a.example/long',
    'https://b.example/long',
    undefined,
  ]);
  expect(await getExpandedLinks(database)).toEqual({
    'https://a.example': 'https://a.example/long',
    'https://b.example': 'https://b.example/long',
  });
});
