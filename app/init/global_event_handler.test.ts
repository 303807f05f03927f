import { alertQueue } from '@platform/react_native/alert';
import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestApp } from '@/actions/testing/test_app';
import { Events } from '@/constants';
import { GlobalEventHandlerSingleton } from './global_event_handler';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');

const { server, signIn, answerAlert } = openTestApp();

beforeEach(() => GlobalEventHandlerSingleton.init());
afterEach(() => GlobalEventHandlerSingleton.reset());

const report = (serverVersion: string) =>
  DeviceEventEmitter.emit(Events.SERVER_VERSION_CHANGED, { serverUrl: server.url, serverVersion });

test.each([
  ['5.26.1', true],
  ['5.26.2-rc1', true],
  ['4.99.99', true],
  ['5.26.2', false],
  ['6.0.0-rc1', false],
  ['', false],
  ['new', false],
])('a server of version "%s" is too old: %j', (version, isTooOld) => {
  report(version);
  expect(alertQueue.first()?.title).toBe(isTooOld ? 'Server upgrade required' : undefined);
});

test('whoever has read that a server is too old is logged out there, if still signed in', async () => {
  const loggedOut = vi.fn();
  const subscription = DeviceEventEmitter.addListener(Events.SERVER_LOGOUT, loggedOut);
  report('5.26.1');
  answerAlert('OK');
  await signIn();
  expect(loggedOut).not.toHaveBeenCalled();
  report('5.26.1');
  answerAlert('OK');
  await expect.poll(() => loggedOut.mock.calls).toEqual([[{ serverUrl: server.url, removeServer: false }]]);
  subscription.remove();
});
