import { deleteLogs } from '@platform/files/log_files';
import { Navigation } from '@platform/navigation/navigation';
import { Notifications } from '@platform/notifications/notifications';
import { alertQueue } from '@platform/react_native/alert';
import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { addFilesToDraft, updateDraftMessage } from '@/actions/local/draft';
import { hasSessionEnded, logout } from '@/actions/remote/logout';
import * as reminders from '@/actions/remote/session';
import { openTestApp } from '@/actions/testing/test_app';
import { Events, Preferences } from '@/constants';
import { DatabaseManagerSingleton as databases } from '@/database/manager/database_manager';
import { getOnboardingViewed } from '@/database/queries/app/global';
import { getAllServers } from '@/database/queries/app/servers';
import { newPost, save } from '@/database/testing/test_database';
import { openTestStorage } from '@/database/testing/test_storage';
import { noteSavingForm, takeInterruptedForms } from '@/database/unsaved_text';
import { noteEndedSession } from '@/state/ended_session';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { deleteFileCache } from '@/utils/file/file_cache';
import { AppsManagerSingleton as apps } from './apps_manager';
import { NetworkManagerSingleton as network } from './network_manager';
import { getServerCredentials } from './server_credentials';
import { SessionManagerSingleton as sessions } from './session_manager';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@platform/files/log_files', () => ({ deleteLogs: vi.fn(async () => {}) }));
vi.mock('@/utils/file/file_cache', { spy: true });
vi.mock('@/utils/log');

const other = 'https://other.example';
const { server, signIn, read, answerAlert } = openTestApp();
const refuse = (serverUrl: string) => sessions.onLogout({ serverUrl, isRefused: true });
const relaunch = vi.fn(async () => {});
const showModal = vi.spyOn(Navigation, 'showModal').mockResolvedValue();

beforeEach(async () => {
  sessions.init(relaunch);
  await signIn();
  EphemeralStoreSingleton.theme = Preferences.THEMES.onyx;
});
afterEach(() => {
  sessions.reset();
  Navigation.reset();
  vi.clearAllMocks();
  vi.useRealTimers();
});

async function signInElsewhere({ isActive = false } = {}) {
  await databases.createServerDatabase({ config: { dbName: other, serverUrl: other, identifier: 'other' } });
  if (isActive) await databases.setActiveServerDatabase(other);
}

const urls = async () => (await getAllServers()).map(({ url }) => url);

test('the last logout leaves nothing but the name, and opens where one signs in', async () => {
  await apps.fetchBindings(server.url, '');
  expect(apps.getBindings(server.url)).not.toEqual([]);
  DeviceEventEmitter.emit(Events.SERVER_LOGOUT, { serverUrl: server.url });
  DeviceEventEmitter.emit(Events.SERVER_LOGOUT, { serverUrl: server.url });
  await expect
    .poll(() => relaunch.mock.calls)
    .toMatchObject([[{ launchType: 'normal', serverUrl: server.url, displayName: 'Harbour', isLoggedOut: true }]]);
  expect(await getServerCredentials(server.url)).toBeNull();
  expect([databases.serverDatabases, network.clients]).toEqual([{}, {}]);
  expect(apps.getBindings(server.url)).toEqual([]);
  expect(EphemeralStoreSingleton.theme).toBeUndefined();
  expect(deleteLogs).toHaveBeenCalledOnce();
  expect(await urls()).toEqual([server.url]);
});

test('with another server the app goes on there, and a server in the background goes quietly', async () => {
  await signInElsewhere();
  await sessions.onLogout({ serverUrl: other });
  expect(relaunch).not.toHaveBeenCalled();

  await signInElsewhere();
  await Navigation.setRoot({ name: 'Home' });
  await Navigation.push({ name: 'Channel' });
  await sessions.onLogout({ serverUrl: server.url, removeServer: true });
  expect(Navigation.openIds()).toEqual(['Home']);
  expect(relaunch).toHaveBeenCalledExactlyOnceWith({
    launchType: 'add-server',
    serverUrl: server.url,
    displayName: '',
  });
  expect(showModal).not.toHaveBeenCalled();
  expect(EphemeralStoreSingleton.theme).toBe(Preferences.THEMES.onyx);
  expect(deleteLogs).not.toHaveBeenCalled();
  expect(await urls()).toEqual([other]);
});

test('a refused session asks for a new login, and one in the background first tells where', async () => {
  await signInElsewhere();
  await Promise.all([refuse(other), sessions.onLogout({ serverUrl: other })]);
  expect(answerAlert()).toBeUndefined(); // the person has just logged out
  await signInElsewhere();
  await refuse(other);
  expect(showModal).not.toHaveBeenCalled();
  expect(answerAlert('Log In')).toBe(`Session Expired: ${other} [Cancel, Log In]`);
  const props = { serverUrl: other, displayName: other, launchType: 'add-server', isSessionOver: true };
  await expect.poll(() => showModal.mock.lastCall).toMatchObject([{ name: 'Server', props }]);

  await signInElsewhere();
  await refuse(server.url);
  expect(answerAlert()).toBeUndefined();
  expect(showModal.mock.lastCall).toMatchObject([
    { name: 'Server', props: { ...props, serverUrl: server.url, displayName: 'Harbour' } },
  ]);
});

test.each([
  ['ends when the server on screen ends its session, since it then opens anew', other, 'ended'],
  ['goes on when one in the background does', 'https://third.example', 'signed in'],
])('a running login %s', async (_, serverUrl, outcome) => {
  openTestStorage();
  await sessions.onLogout({ serverUrl: server.url });
  await databases.createServerDatabase({ config: { dbName: serverUrl, serverUrl, identifier: 'third' } });
  await signInElsewhere({ isActive: true });
  noteEndedSession({ serverUrl: server.url, displayName: 'Harbour' });
  const client = await network.createClient(server.url);
  await server.control('fault', { path: '/users/login', delay: 500 });
  const login = client.login('bob', 'secret').then(
    () => 'signed in',
    () => 'ended',
  );
  await refuse(serverUrl);
  expect(await login).toBe(outcome);
});

test('the next start tells again of a session that has ended in the background, unless the person has answered', async () => {
  openTestStorage();
  await signInElsewhere();
  for (const answer of ['Cancel', 'Log In']) {
    await refuse(other);
    alertQueue.reset(); // as a reload does
    for (const _time of [1, 2]) await sessions.tellOfEndsAgain();
    expect(answerAlert(answer)).toMatch(/^Session Expired/);
    expect(answerAlert()).toBeUndefined();
    if (answer === 'Log In') noteEndedSession({ serverUrl: other, displayName: '' }); // as the login does
    await sessions.tellOfEndsAgain();
    expect(answerAlert()).toBeUndefined();
    await signInElsewhere();
  }
  await refuse(other);
  alertQueue.reset();
  await sessions.onLogout({ serverUrl: other, removeServer: true });
  await sessions.tellOfEndsAgain();
  expect(answerAlert()).toBeUndefined();
});

test('whoever logs out, and is asked whether to go on, isn’t told that the session has expired', async () => {
  await signInElsewhere({ isActive: true });
  await server.control('fault', { method: 'POST', path: '/users/logout', drop: true });
  await logout(server.url);
  await refuse(server.url); // the server had ended it, and only its answer was lost
  expect(answerAlert('Cancel')).toMatch(/^Logout not complete/);
  expect(answerAlert()).toBeUndefined();
  await signIn();
  await databases.setActiveServerDatabase(other);
  await refuse(server.url);
  expect(answerAlert()).toMatch(/^Session Expired/);
});

async function write() {
  const { database, operator } = databases.getServerDatabaseAndOperator(server.url);
  const payload = { type: 'message', server_url: server.url, channel_id: 'boats', root_id: 'key' };
  const delivered = [{ identifier: 'n1', title: 'Message not sent', body: 'a reply', isUnsent: true, payload }];
  vi.spyOn(Notifications, 'getDelivered').mockImplementation(async () => delivered.splice(0));
  await updateDraftMessage({ serverUrl: server.url, channelId: 'boats', rootId: '' }, 'half a word');
  await operator.handleSystem({ systems: [{ id: 'left channel pier', value: 'Pier' }], prepareRecordsOnly: false });
  await save(
    database,
    newPost(database, 'bob:1', { pendingPostId: 'bob:1', message: 'unsent' }),
    newPost(database, 'p1', { message: 'sent' }),
  );
}
const unsent = ['half a word', 'a reply', 'unsent', 'left channel pier'];
const written = () =>
  read(`select message from Draft union all select message from Post
    union all select id from System where id like 'left channel %'`);

test.each<[string, (url: string) => Promise<void>, string, string[]]>([
  ['a refusal wait for the same person', (serverUrl) => refuse(serverUrl), 'bob', unsent],
  ['a refusal wait for nobody else', (serverUrl) => refuse(serverUrl), 'ann', []],
  ['the session’s end wait too', (serverUrl) => sessions.onSessionExpired(serverUrl), 'bob', unsent],
  ['a logout are gone', (serverUrl) => sessions.onLogout({ serverUrl }), 'bob', []],
  [
    'a refusal while one logs out are gone',
    async (serverUrl) => void (await Promise.all([refuse(serverUrl), sessions.onLogout({ serverUrl })])),
    'bob',
    [],
  ],
])('drafts and unsent messages after %s', async (_, end, loginId, left) => {
  await write();
  await end(server.url);
  expect(databases.serverDatabases).toEqual({});
  await signIn({ loginId });
  expect(await written()).toEqual(left);
});

test('drafts, their files and unsent messages wait while somebody else is signed in, until the server is removed', async () => {
  const end = { bob: refuse, ann: (serverUrl: string) => sessions.onLogout({ serverUrl }) };
  const keptFiles = () => vi.mocked(deleteFileCache).mock.lastCall;
  const localPath = 'file:///cache/picked/a.pdf';
  await write();
  const file = { clientId: 'a', localPath, name: 'a.pdf', extension: 'pdf', size: 1 };
  await addFilesToDraft({ serverUrl: server.url, channelId: 'boats', rootId: '' }, [file]);
  for (const name of ['ann', 'bob'] as const) {
    await refuse(server.url);
    await signIn({ loginId: 'ann' });
    expect(await written()).toEqual([]);
    await end[name](server.url);
    expect(keptFiles()).toEqual([server.url, [localPath]]);
    await signIn({ loginId: 'bob' });
    expect(await written()).toEqual(unsent);
  }
  await refuse(server.url);
  await signIn({ loginId: 'ann' });
  await sessions.onLogout({ serverUrl: server.url, removeServer: true });
  expect(keptFiles()).toEqual([server.url, []]);
  await signIn({ loginId: 'bob' });
  expect(await written()).toEqual([]);
});

test('a form that was being saved when the session ended is told of after the next login', async () => {
  openTestStorage();
  noteSavingForm(server.url, 'boat', { screen: {} });
  expect(takeInterruptedForms(server.url)).toEqual([]);
  await refuse(server.url);
  expect(takeInterruptedForms(server.url)).toMatchObject([{ form: 'boat' }]);
});

test('an expired session asks for a new login, on top of another server where there is one', async () => {
  await signInElsewhere({ isActive: true });
  await sessions.onSessionExpired(server.url);
  const options = { launchType: 'normal', serverUrl: server.url, displayName: 'Harbour', isSessionOver: true };
  expect(relaunch).toHaveBeenCalledExactlyOnceWith(options);
  const props = expect.objectContaining({ serverUrl: server.url, displayName: 'Harbour', launchType: 'add-server' });
  expect(showModal).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ name: 'Server', props }));

  await sessions.onSessionExpired(other);
  expect(relaunch).toHaveBeenLastCalledWith({ ...options, serverUrl: other, displayName: other });
  expect(showModal).toHaveBeenCalledOnce();
});

test('a server that is removed while its session expires goes too', async () => {
  await Promise.all([
    sessions.onSessionExpired(server.url),
    sessions.onLogout({ serverUrl: server.url, removeServer: true }),
  ]);
  expect(relaunch).toHaveBeenCalledOnce();
  expect(await urls()).toEqual([]);
  expect(await getOnboardingViewed()).toBe(false);
});

test('data that cannot be deleted does not keep the server from being logged out again', async () => {
  vi.spyOn(databases, 'deleteServerDatabase').mockRejectedValueOnce(new Error('busy'));
  await sessions.onLogout({ serverUrl: server.url });
  await sessions.onLogout({ serverUrl: server.url });
  expect(databases.serverDatabases).toEqual({});
});

test('a session has ended only when the server says so', async () => {
  expect(await hasSessionEnded(server.url)).toBe(false);
  await server.control('fault', { method: 'GET', path: '/users/me', status: 503 });
  expect(await hasSessionEnded(server.url)).toBe(false);
  expect(await hasSessionEnded('constructor')).toBe(false);
  network.getClient(server.url).setBearerToken('forged');
  expect(await hasSessionEnded(server.url)).toBe(true);
});

test('reminders are made when the app is left, once, and go a moment after the return', async () => {
  const schedule = vi.spyOn(reminders, 'scheduleSessionNotification').mockResolvedValue({});
  const cancel = vi.spyOn(reminders, 'cancelSessionNotification').mockResolvedValue({});
  vi.useFakeTimers();
  for (const state of ['inactive', 'inactive', 'background', 'active'] as const) sessions.onAppStateChange(state);
  await vi.advanceTimersByTimeAsync(700);
  expect([schedule.mock.calls, cancel.mock.calls]).toEqual([[[server.url]], []]);
  await vi.advanceTimersByTimeAsync(100);
  expect(cancel.mock.calls).toEqual([[server.url]]);

  for (const state of ['background', 'active', 'background'] as const) sessions.onAppStateChange(state);
  await vi.advanceTimersByTimeAsync(800);
  expect(cancel).toHaveBeenCalledOnce(); // those of the second leaving stay
});

test('a start takes the reminders away, but the page of a share, which makes none, leaves them', async () => {
  const cancelAll = vi.spyOn(sessions, 'cancelAllSessionNotifications').mockResolvedValue();
  vi.useFakeTimers();
  for (const [pathname, times] of [['/share', 0] as const, ['/', 1] as const]) {
    vi.stubGlobal('location', { pathname });
    sessions.init(async () => {});
    await vi.advanceTimersByTimeAsync(800);
    expect(cancelAll).toHaveBeenCalledTimes(times);
  }
  vi.stubGlobal('location', undefined);
});
