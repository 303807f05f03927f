import { beforeEach, expect, test, vi } from 'vitest';
import { openTestConnection } from '@/actions/testing/test_connection';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@platform/websocket/relay_socket', async () => (await import('@/actions/testing/test_platform')).sockets);
vi.mock('@/utils/log');

const { server, signIn, read, fault, settle } = openTestConnection();

type Person = Awaited<ReturnType<typeof server.signIn>>;
let ann: Person;
let bob: Person;

beforeEach(async () => {
  await signIn();
  await settle();
  [ann, bob] = await Promise.all([server.signIn('ann'), server.signIn('bob')]);
});

const soon = (check: () => unknown) => vi.waitFor(check, { timeout: 10_000 });
const messages = () => read("select message from Post where message like 'Test%' order by create_at");

test('messages arrive while the line stands, stands still and is cut, each once', async () => {
  const { id } = await ann.channel('boats');
  await ann.post(id, 'Test one');
  await soon(async () => expect(await messages()).toEqual(['Test one']));

  await server.control('sockets', { action: 'pause', user: 'bob' });
  await ann.post(id, 'Test two');
  await server.control('sockets', { action: 'resume', user: 'bob' });
  await soon(async () => expect(await messages()).toHaveLength(2));

  await server.control('sockets', { action: 'drop', user: 'bob' });
  await soon(() => expect(WebsocketManagerSingleton.isConnected(server.url)).toBe(false));
  await ann.post(id, 'Test three');
  await WebsocketManagerSingleton.initializeClient(server.url);
  await soon(async () => expect(await messages()).toEqual(['Test one', 'Test two', 'Test three']));
  await settle();
});

test('what other devices and the administrator change follows', async () => {
  const { id } = await ann.channel('boats');
  const post = await ann.post(id, 'Test saved');
  const saved = [{ user_id: bob.id, category: 'flagged_post', name: post.id, value: 'true' }];
  await bob.ask('PUT', '/users/me/preferences', saved);
  await server.control('config', { SiteName: 'Renamed', MaxPostSize: null });
  const config = () => read("select id, value from Config where id in ('SiteName', 'MaxPostSize')");
  await soon(async () => expect(await config()).toEqual(['SiteName Renamed']));
  const savedPosts = () => read("select name from Preference where category = 'flagged_post'");
  await soon(async () => expect(await savedPosts()).toContain(post.id));

  await bob.ask('POST', '/users/me/preferences/delete', saved);
  await soon(async () => expect(await savedPosts()).not.toContain(post.id));
  await settle();
});

test('collapsed threads switched elsewhere have the store loaded anew, though the first load fails', async () => {
  await settle();
  const before = await read("select value from System where id = 'WebSocket'");
  const value = 'off';
  const choice = { user_id: bob.id, category: 'display_settings', name: 'collapsed_reply_threads', value };
  await fault('GET', '/users/me/teams$', { status: 400 });
  await bob.ask('PUT', '/users/me/preferences', [choice]);
  const isLoadedAnew = async () => {
    const after = await read("select value from System where id = 'WebSocket' and value > 0");
    expect([after.length, after[0] === before[0]]).toEqual([1, false]);
  };
  await soon(isLoadedAnew);
  await settle();
  expect(await read('select count(*) from MyChannel')).not.toEqual(['0']);
});
