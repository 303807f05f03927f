import { ConnectionError, type ConnectionErrorKind } from '@platform/http/connection_error';
import { DeviceEventEmitter } from 'react-native';
import { expect, expectTypeOf, test, vi } from 'vitest';
import { openTestApp } from '@/actions/testing/test_app';
import { Events } from '@/constants';
import { getCurrentUserId } from '@/database/queries/system';
import { NetworkManagerSingleton as network } from '@/managers/network_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { logDebug, logError } from '@/utils/log';
import { type ActionResult, attempt, attemptLocally } from './attempt';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');

const { server, signIn } = openTestApp();

const nameMe = (serverUrl: string) =>
  attempt('error on nameMe', serverUrl, async ({ client, database }) => {
    const { username } = await client.getMe();
    return { username, userId: await getCurrentUserId(database) };
  });

test('an action gives what its work gives, and ends the session when the server refuses it', async () => {
  await signIn();
  expect(await nameMe(server.url)).toEqual({ username: 'bob', userId: expect.stringMatching(/./) });

  const onLogout = vi.fn();
  const subscription = DeviceEventEmitter.addListener(Events.SERVER_LOGOUT, onLogout);
  await network.getClient(server.url).logout();
  const { error, username } = await nameMe(server.url);
  subscription.remove();
  expect([error, username]).toEqual([expect.objectContaining({ status_code: 401 }), undefined]);
  expect(onLogout).toHaveBeenCalledOnce();
  expect(logDebug).toHaveBeenCalledWith('error on nameMe', error?.message);
});

test('an action without a client or a database gives an error; one that does not take them works', async () => {
  expect((await nameMe(server.url)).error?.message).toBe(`${server.url} client not found`);
  await network.createClient(server.url);
  expect((await nameMe(server.url)).error?.message).toBe(`${server.url} database not found`);
  const ping = attempt('error on ping', server.url, async ({ client }) => ({ answer: await client.ping() }));
  expect((await ping).answer?.ok).toBe(true);

  const local = attemptLocally('Failed local', server.url, async ({ database }) => ({ database }));
  const { error } = await local;
  expect(error?.message).toBe(`${server.url} database not found`);
  expect(logError).toHaveBeenCalledWith('Failed local', error);
});

test('an action whose request runs out has the connection looked at', async () => {
  const doubt = vi.spyOn(WebsocketManagerSingleton, 'doubt');
  const failWith = (kind: ConnectionErrorKind) =>
    attempt('error on load', server.url, () => Promise.reject(new ConnectionError(kind, 'No answer')));
  const began = Date.now();
  await Promise.all([failWith('refused'), failWith('timeout')]);
  expect(doubt.mock.calls).toEqual([[server.url, expect.toSatisfy((time) => time >= began)]]);
});

test('once the error is ruled out, the rest is there', () => {
  type Result = ActionResult<{ posts: string[] }>;
  expectTypeOf<Result['posts']>().toEqualTypeOf<string[] | undefined>();
  expectTypeOf<Extract<Result, { error?: undefined }>['posts']>().toEqualTypeOf<string[]>();
});
