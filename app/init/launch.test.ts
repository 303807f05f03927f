import * as credentials from '@platform/credentials/credentials';
import { restartApp } from '@platform/device/window_pause';
import { Navigation, navigationView } from '@platform/navigation/navigation';
import { DeviceEventEmitter } from 'react-native';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { updateDraftMessage } from '@/actions/local/draft';
import { storeLastViewedChannelIdAndServer, storeLastViewedThreadIdAndServer } from '@/actions/local/global';
import { fetchPostsForChannel } from '@/actions/remote/post';
import { setDirectChannelVisible } from '@/actions/remote/preference';
import { fetchMyTeams } from '@/actions/remote/team';
import { openTestApp } from '@/actions/testing/test_app';
import { storeAllMyChannels } from '@/actions/testing/test_channels';
import { Events, Preferences } from '@/constants';
import { DatabaseManagerSingleton as databases } from '@/database/manager/database_manager';
import { where } from '@/database/objects/conditions';
import { setCurrentTeamId, setCurrentUserId, setLastFullSync } from '@/database/operator/system_values';
import { getLastViewedThreadIdAndServer } from '@/database/queries/app/global';
import { getServer } from '@/database/queries/app/servers';
import { getCurrentChannelId, getCurrentUserId } from '@/database/queries/system';
import { serverSchema as schema } from '@/database/schema/server';
import { damage } from '@/database/testing/damage';
import { NetworkManagerSingleton as network } from '@/managers/network_manager';
import type { LaunchOptions, ParsedDeepLink } from '@/navigation/launch_options';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { noteEndedSession } from '@/state/ended_session';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { convertToNotificationData } from '@/utils/notification';
import { getLaunchPropsFromNotification, launchApp } from './launch';
import { obstacle } from './obstacles';
import { followDamage } from './open_server';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@platform/device/window_pause');
vi.mock('@/utils/log');

const { server, signIn, read, answerAlert } = openTestApp();
const coldStart: LaunchOptions = { launchType: 'normal', coldStart: true };
const other = 'https://other.example';

afterEach(() => {
  NavigationStoreSingleton.reset();
  obstacle.next(undefined);
});

async function signInWithTeam() {
  await signIn();
  const { memberships = [] } = await fetchMyTeams(server.url);
  const [teamId = ''] = memberships.map(({ team_id }) => team_id);
  const { operator } = databases.getServerDatabaseAndOperator(server.url);
  await setCurrentTeamId(operator, teamId);
  return { operator, teamId };
}

/** The first screen: its name, and what it was given besides the theme. */
function root() {
  const { name, props } = navigationView.display().screens.find(({ phase }) => phase !== 'replaced') ?? {};
  const { theme: _, ...others } = props ?? {};
  return [name, others];
}

const address = () => server.url.replace('http://', '');
const linkTo = (type: ParsedDeepLink['type'], serverUrl: string): LaunchOptions => ({
  launchType: 'deeplink',
  coldStart: true,
  extra: { type, url: `https://${serverUrl}`, data: { serverUrl } },
});

test('whoever is signed in nowhere comes to where one adds a server', async () => {
  const loggedOut: LaunchOptions = { launchType: 'normal', serverUrl: other, displayName: 'Other' };
  await launchApp(loggedOut);
  expect(root()).toEqual(['Server', loggedOut]);

  const link = linkTo('channel', 'other.example');
  await launchApp(link);
  expect(root()).toEqual(['Server', { ...link, serverUrl: 'https://other.example' }]);
});

test('whoever has a team comes to the home screen, in the colours of that team', async () => {
  await signIn();
  await launchApp(coldStart);
  expect(root()[0]).toBe('Home'); // its teams haven't been loaded yet
  await setLastFullSync(databases.getServerDatabaseAndOperator(server.url).operator, 1);
  await launchApp(coldStart);
  expect(root()).toEqual(['SelectTeam', {}]);

  const { operator, teamId } = await signInWithTeam();
  const preferences = [{ category: 'theme', name: teamId, user_id: 'me', value: '{"type":"Vorlinde Dark"}' }];
  await operator.handlePreferences({ preferences, prepareRecordsOnly: false });
  await launchApp(coldStart);
  expect(root()).toEqual(['Home', { ...coldStart, serverUrl: server.url }]);
  expect(EphemeralStoreSingleton.theme).toBe(Preferences.THEMES.indigo);
});

test('a server counts as signed in, even if the app ended while it loaded for the first time', async () => {
  await signIn();
  const row = await getServer(server.url);
  const begin = async () =>
    row?.update((changed) => {
      changed.lastActiveAt = 0;
    });
  await databases.appDatabase?.database.write(begin, 'test');
  await launchApp(coldStart);
  expect((await getServer(server.url))?.lastActiveAt).toBeGreaterThan(0);
});

test('a start brings the person back to the channel and thread they were in, if on this server', async () => {
  await signInWithTeam();
  await storeAllMyChannels(server.url);
  const { database } = databases.getServerDatabaseAndOperator(server.url);
  const [channelId = ''] = await database.get('MyChannel').query().fetchIds();
  await storeLastViewedChannelIdAndServer(channelId);
  await launchApp({ launchType: 'normal' });
  expect(Navigation.openIds()).toEqual(['Home']);
  await launchApp(coldStart);
  await expect.poll(Navigation.openIds).toEqual(['Channel', 'Home']);
  expect(await getCurrentChannelId(database)).toBe(channelId);

  await fetchPostsForChannel(server.url, channelId); // gives nothing if the start has loaded them
  const [postId = ''] = await database.get('Post').query(where('channel_id', channelId)).fetchIds();
  await storeLastViewedThreadIdAndServer(postId);
  await launchApp(coldStart);
  await expect.poll(Navigation.openIds).toEqual(['Thread', 'Channel', 'Home']);

  await launchApp({ ...linkTo('channel', address()), coldStart: true }); // leaves them closed, also for the next start
  await expect.poll(getLastViewedThreadIdAndServer).toBeUndefined();
});

test('a conversation that was closed on another device stays closed when a start comes back to it', async () => {
  await signInWithTeam();
  await storeAllMyChannels(server.url);
  const [id = ''] = await read("select id from Channel where type = 'D'");
  await setDirectChannelVisible(server.url, id, false);
  await storeLastViewedChannelIdAndServer(id);
  await launchApp(coldStart);
  await expect.poll(() => read(`select member_count from ChannelInfo where id = '${id}'`)).toEqual(['2']);
  expect(await read("select value from Preference where category = 'direct_channel_show'")).toEqual(['false']);
});

test('a login that waits because another server has ended the session opens again, also by a link there; one elsewhere comes first', async () => {
  const notes = new Map<string, string>();
  const getItem = (key: string) => notes.get(key) ?? null;
  const setItem = (key: string, text: string) => notes.set(key, text);
  vi.stubGlobal('localStorage', { getItem, setItem });
  onTestFinished(() => void vi.unstubAllGlobals());
  noteEndedSession({ serverUrl: other, displayName: 'Pier' });
  const ended = { serverUrl: other, displayName: 'Pier', isSessionOver: true };
  for (const launch of [coldStart, linkTo('channel', 'other.example')]) {
    await launchApp(launch);
    expect(root()).toEqual(['Server', { ...launch, ...ended }]);
  }
  const link = linkTo('channel', address());
  await launchApp(link);
  expect(root()).toEqual(['Server', { ...link, serverUrl: server.url.replace('http:', 'https:') }]);

  await signInWithTeam();
  await launchApp(coldStart);
  await expect.poll(Navigation.openIds).toEqual(['Server', 'Home']);
  expect(navigationView.display().screens.find(({ name }) => name === 'Server')?.props).toMatchObject(ended);
});

test('links open their server, or the active one where theirs is unknown', async () => {
  await signInWithTeam();
  const channel = linkTo('channel', address());
  await launchApp(channel);
  expect(root()).toEqual(['Home', { ...channel, serverUrl: server.url }]);

  await launchApp(linkTo('server', address()));
  expect(root()).toEqual(['Home', { ...coldStart, serverUrl: server.url, extra: undefined }]);

  for (const type of ['server', 'channel'] as const) {
    const unknown = linkTo(type, 'other.example');
    await launchApp(unknown);
    expect(root()).toEqual(['Home', { ...unknown, serverUrl: server.url }]);
  }
});

test('a notification that a session has ended is believed only when the server says the same', async () => {
  await signInWithTeam();
  const ended = vi.fn();
  const subscription = DeviceEventEmitter.addListener(Events.SESSION_EXPIRED, ended);
  const open = async (server_url: string) => {
    const notification = convertToNotificationData({ payload: { type: 'session', server_url } });
    return launchApp(await getLaunchPropsFromNotification(notification, { coldStart: true }));
  };
  await open('constructor');
  expect(await open(server.url)).toBe('Home');
  expect(ended).not.toHaveBeenCalled();

  network.getClient(server.url).setBearerToken('refused');
  expect(await open(server.url)).toBe('');
  expect(ended).toHaveBeenCalledExactlyOnceWith(server.url);
  subscription.remove();
});

test('a server whose data does not open says so, and offers the others', async () => {
  await signInWithTeam();
  await credentials.set(other, 'token');
  await databases.createServerDatabase({ config: { dbName: other, serverUrl: other, identifier: 'other' } });
  await databases.setActiveServerDatabase(other);
  delete databases.serverDatabases[other];
  expect(await launchApp(coldStart)).toBe('');
  expect(obstacle.value).toMatchObject({
    title: `${other} can’t be opened`,
    choices: [{ label: 'Retry' }, { label: 'Open Harbour' }],
  });
  await obstacle.value?.choices[1]?.choose();
  expect(root()[0]).toBe('Home');
});

test('data of a later version can be given up, and is then loaded again with the same session, without loss', async () => {
  const { operator } = await signInWithTeam();
  await updateDraftMessage({ serverUrl: server.url, channelId: 'c1', rootId: '' }, 'Dear Bob');
  await setCurrentUserId(operator, 'me');
  schema.version--;
  onTestFinished(() => void schema.version++);
  await databases.initServerDatabase(server.url);
  await launchApp(coldStart);
  expect(obstacle.value).toMatchObject({
    text: expect.stringContaining('Drafts and unsent messages that can’t be read any more will be lost'),
    choices: [{ label: 'Retry' }, { label: 'Load the data again' }],
  });
  await obstacle.value?.choices[1]?.choose();
  expect(restartApp).toHaveBeenCalledOnce();
  await databases.initServerDatabase(server.url);
  await launchApp(coldStart);
  expect(root()[0]).toBe('Home');
  const { database } = databases.getServerDatabaseAndOperator(server.url);
  expect(await database.select('select message from Draft')).toEqual([{ message: 'Dear Bob' }]);
});

test('a start that can’t read whose data it is offers to load it again', async () => {
  const { operator } = await signInWithTeam();
  await damage(operator.database, 'System');
  await databases.initServerDatabase(server.url);
  expect(await launchApp(coldStart)).toBe('');
  expect(obstacle.value?.choices).toMatchObject([{ label: 'Retry' }, { label: 'Load the data again' }]);
});

test('damage that shows while a server is open is told once, with the way out', async () => {
  const { operator } = await signInWithTeam();
  await damage(operator.database, 'Config');
  await databases.initServerDatabase(server.url);
  followDamage();
  for (const _time of [1, 2])
    await databases.serverDatabases[server.url]?.database.select('select * from Config').catch(() => {});
  await expect
    .poll(answerAlert)
    .toMatch(/^Harbour: Its data on this device is damaged.*\[Later, Load the data again\]$/s);
  expect(answerAlert()).toBeUndefined();
});

test('a server that has no data here yet says so when it is not reached, and speaks of no upgrade', async () => {
  const { operator } = await signInWithTeam();
  await setCurrentUserId(operator, '');
  await server.control('fault', { method: 'GET', path: '/', drop: true, times: 100 });
  await launchApp(coldStart);
  expect(obstacle.value).toMatchObject({
    title: 'Harbour can’t be opened',
    text: 'Cannot connect to the server.',
    choices: [{ label: 'Retry' }, { label: 'Delete the data of this server' }],
  });
});

test('data without a user is completed; while that fails it stays, unless the person gives it up', async () => {
  const { operator } = await signInWithTeam();
  await setCurrentUserId(operator, '');
  await server.control('fault', { method: 'GET', path: '/config/client', status: 503 });
  await launchApp(coldStart);
  const [retry, forget] = obstacle.value?.choices ?? [];
  expect(databases.serverDatabases[server.url]).toBeDefined();
  await retry?.choose();
  expect(root()).toEqual(['Home', { ...coldStart, launchType: 'upgrade', serverUrl: server.url }]);
  expect(await getCurrentUserId(operator.database)).not.toBe('');

  await forget?.choose();
  expect(databases.serverDatabases).toEqual({});
  expect(root()[0]).toBe('Server');
});
