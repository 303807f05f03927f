import { Navigation, navigationView } from '@platform/navigation/navigation';
import { keepUntilSent } from '@platform/notifications/kept_replies';
import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import { Screens } from '@/constants';
import { DatabaseManagerSingleton as databases } from '@/database/manager/database_manager';
import { getCurrentChannelId } from '@/database/queries/system';
import { NetworkManagerSingleton as network } from '@/managers/network_manager';
import { SecurityManagerSingleton as security } from '@/managers/security_manager';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { resetToHome } from '@/navigation/roots';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { convertToNotificationData, type ReceivedNotification } from '@/utils/notification';
import { switchToChannelById } from './channel_switch';
import { returnKeptReplies } from './notification';
import { processNotification } from './notification_arrival';
import { initializeSecurityManager } from './server';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, collapseThreads, fault, getAnn, getBoats, getStore, hear, read } = openTestChannels();
const other = 'https://other.example';

beforeEach(async () => {
  await resetToHome();
});
afterEach(() => {
  security.reset();
  NavigationStoreSingleton.reset();
});

const arrive = (payload: object, more: Partial<ReceivedNotification> = {}) =>
  processNotification({
    ...convertToNotificationData(
      { payload: { type: 'message', server_url: server.url, ...payload } },
      { tapped: false },
    ),
    ...more,
  });
const tap = (payload: object) => arrive(payload, { userInteraction: true });

/** The banner's texts for a message, or that there is no banner. */
async function banner(payload: object) {
  await arrive(payload, { foreground: true });
  const shown = navigationView.display().overlays.find(({ name }) => name === Screens.IN_APP_NOTIFICATION);
  if (shown) await Navigation.dismissOverlay(shown.id);
  return shown ? (shown.props.serverName ?? 'without a name') : 'none';
}

async function addServer() {
  await databases.createServerDatabase({ config: { dbName: other, serverUrl: other, identifier: 'other' } });
  await databases.setActiveServerDatabase(other);
}

test('a banner tells of messages that are not on screen', async () => {
  const { id: channel_id } = getBoats();
  const reply = { channel_id, root_id: 'thread' };
  expect(await banner({ channel_id })).toBe('without a name');
  expect(await banner({ channel_id, sub_type: 'calls' })).toBe('none');

  await switchToChannelById(server.url, channel_id);
  expect([await banner({ channel_id: 'other' }), await banner({ channel_id })]).toEqual(['without a name', 'none']);
  expect(await banner(reply)).toBe('none');
  await Navigation.showOverlay({ name: Screens.GALLERY, options: { overlay: { interceptTouchOutside: true } } });
  expect(await banner({ channel_id })).toBe('without a name');
  await Navigation.dismissOverlay(Screens.GALLERY);
  await collapseThreads(true);
  expect(await banner(reply)).toBe('without a name');

  await Navigation.push({ name: 'Thread' });
  EphemeralStoreSingleton.setCurrentThreadId('thread');
  expect([await banner(reply), await banner({ channel_id })]).toEqual(['none', 'without a name']);
  await addServer();
  expect(await banner(reply)).toBe('Harbour');
});

test('the banner of a locked server tells nothing of the message or its sender, and still leads there', async () => {
  await addServer();
  security.addServer(server.url, { config: { MobileEnableBiometrics: 'true' } });
  await arrive(
    { channel_id: 'c1', channel_name: 'secret', message: 'secret', sender_id: 'secret' },
    { foreground: true },
  );
  const { notification } = navigationView.display().overlays[0]?.props ?? {};
  expect(notification).toHaveProperty('payload', { channel_id: 'c1', channel_name: 'New Messages', type: 'message' });
});

test('a tap opens the message on its server, if the person may see it', async () => {
  const { id: channel_id, team_id } = getBoats();
  await addServer();
  await initializeSecurityManager();
  vi.spyOn(security, 'authenticateWithBiometricsIfNeeded').mockResolvedValueOnce(false);
  await tap({ channel_id, team_id });
  expect([await databases.getActiveServerUrl(), ...Navigation.openIds()]).toEqual([other, 'Home']);
  expect(EphemeralStoreSingleton.wasNotificationTapped()).toBe(false);

  await tap({ channel_id, team_id });
  expect(await databases.getActiveServerUrl()).toBe(server.url);
  expect(await getCurrentChannelId(getStore().database)).toBe(channel_id);

  const { id: root_id } = await getAnn().post(channel_id, 'a thread');
  await collapseThreads(true);
  await tap({ channel_id, team_id, root_id });
  expect(Navigation.openIds()).toEqual(['Thread', 'Home']);
});

test.each([
  ['Channel', { status: 403 }],
  ['Channel', { status: 404 }],
  ['Connection', { status: 503 }],
])('a tapped message that cannot be had is reported as "%s"', async (kind, trouble) => {
  const told = vi.fn();
  const { remove } = DeviceEventEmitter.addListener('NOTIFICATION_ERROR', told);
  await fault('GET', '/channels/unknown', { ...trouble, times: 9 });
  await tap({ channel_id: 'unknown' });
  await expect.poll(() => told.mock.calls).toEqual([[kind]]);
  expect(Navigation.openIds()).toEqual(['Home']);
  remove();
});

test('a reply that couldn’t be sent is a draft once the news of that is tapped', async () => {
  const { id: channel_id, team_id } = getBoats();
  await arrive({ channel_id, team_id }, { userInteraction: true, isUnsent: true, body: 'On my way' });
  expect(await read('select message from Draft')).toEqual(['On my way']);
});

test('a reply that was typed in a notification is kept until it is sent, or a draft, even if nobody hears the tap', async () => {
  const { id: channel_id } = getBoats();
  const kept = new Map<string, Response>();
  const pathOf = (address: string) => new URL(address, 'https://app.example').pathname;
  const cache = {
    put: async (address: string, answer: Response) => kept.set(pathOf(address), answer),
    match: async (address: string) => kept.get(pathOf(address))?.clone(),
    delete: async (address: string) => kept.delete(pathOf(address)),
    keys: async () => [...kept.keys()].map((path) => ({ url: `https://app.example${path}` })),
  };
  vi.stubGlobal('caches', { open: async () => cache });
  const held = new Set<string>();
  const request = async (name: string, ...rest: unknown[]) => {
    const work = rest.at(-1) as (lock: object | null) => unknown;
    if (held.has(name)) return work(null);
    held.add(name);
    try {
      return await work({});
    } finally {
      held.delete(name);
    }
  };
  vi.stubGlobal('navigator', { locks: { request } });
  const type = (body: string, { isSent }: { isSent: boolean }) => {
    const payload = { type: 'message', server_url: server.url, channel_id };
    return keepUntilSent({ identifier: body, title: '', body, payload }, async () => isSent);
  };
  await type('sent', { isSent: true });
  await type('first', { isSent: false });
  await type('second', { isSent: false });
  await arrive({ channel_id }, { userInteraction: true, isUnsent: true, isKept: true, body: 'second' });
  await type('third', { isSent: false });
  await Promise.all(['https://other.example', server.url].map(returnKeptReplies)); // as at the next start
  expect(await read('select message from Draft')).toEqual(['third\nsecond\nfirst']);
  vi.unstubAllGlobals();
});

test('in the background a message is stored: what came with it, or what the server has', async () => {
  const { id: channel_id, team_id } = getBoats();
  const stored = (message: string) => read(`select message from Post where message = '${message}'`);
  await getAnn().post(channel_id, 'from the server');
  await arrive({ channel_id, team_id });
  await expect.poll(() => stored('from the server')).toHaveLength(1);

  const root = await getAnn().post(channel_id, 'first');
  const post = await getAnn().post(channel_id, 'from the phone', { root_id: root.id });
  const threads = [{ id: root.id, reply_count: 1, is_following: true, post: root }];
  const data = { posts: { order: [post.id], posts: { [post.id]: post } }, threads };
  await fault('GET', '.', { status: 503, times: 99 });
  await arrive({ channel_id, team_id, root_id: root.id, is_crt_enabled: 'true', data });
  expect(await stored('from the phone')).toHaveLength(1);
  expect(await read(`select reply_count from Thread where id = '${root.id}'`)).toEqual(['1']);
});

test('what was read on another device is read here', async () => {
  const { id: channel_id } = getBoats();
  const unread = () => read(`select is_unread, mentions_count from MyChannel where id = '${channel_id}'`);
  const change = { sql: 'update MyChannel set is_unread = 1, mentions_count = 2', args: [] };
  const { database } = getStore();
  await database.write(() => database.execute([change], ['MyChannel']), 'test');
  await collapseThreads(true);
  await arrive({ type: 'clear', channel_id, root_id: 'not followed' });
  expect(await unread()).toEqual(['1 2']);
  await arrive({ type: 'clear', channel_id });
  expect(await unread()).toEqual(['0 0']);
});

test('late news of a reading hides no mention that has come since', async () => {
  const { id: channel_id } = getBoats();
  await getAnn().post(channel_id, '@bob look');
  await hear('posted');
  await arrive({ type: 'clear', channel_id });
  await expect.poll(() => read(`select mentions_count > 0 from MyChannel where id = '${channel_id}'`)).toEqual(['1']);
});

test('a session ends by a notification only when the server says the same', async () => {
  const [loggedOut, expired] = [vi.fn(), vi.fn()];
  const subscriptions = [
    DeviceEventEmitter.addListener('SERVER_LOGOUT', loggedOut),
    DeviceEventEmitter.addListener('SESSION_EXPIRED', expired),
  ];
  const session = { type: 'session' };
  await arrive(session);
  await tap(session);
  await arrive({ ...session, server_url: 'constructor' });
  expect([loggedOut.mock.calls, expired.mock.calls]).toEqual([[], []]);

  network.getClient(server.url).setBearerToken('refused');
  await arrive(session);
  await tap(session);
  const refused = { serverUrl: server.url, isRefused: true };
  expect([loggedOut.mock.calls, expired.mock.calls]).toEqual([[[refused]], [[server.url]]]);
  for (const subscription of subscriptions) subscription.remove();
});
