import { beforeEach, expect, test, vi } from 'vitest';
import { about, inOrder } from '@/actions/order';
import { markChannelAsRead } from '@/actions/remote/channel_switch';
import { fetchPinnedPosts } from '@/actions/remote/post_list';
import { addReaction } from '@/actions/remote/reaction';
import { openTestConnection } from '@/actions/testing/test_connection';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import type { ApiUser } from '@/types/user';
import { handleWebSocketEvent } from './events';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@platform/websocket/relay_socket', async () => (await import('@/actions/testing/test_platform')).sockets);
vi.mock('@/utils/log');

const { server, signIn, read, fault, settle, countRequests } = openTestConnection();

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

/** Runs `act` while the app is offline. Its events all arrive at once after the reconnect, without a resync. */
async function replay(act: () => Promise<unknown>) {
  WebsocketManagerSingleton.closeAll();
  await act();
  await WebsocketManagerSingleton.openAll('WebSocket Reconnect');
  await server.control('config', { BannerText: 'Replayed' });
  await soon(async () => expect(await read("select value from Config where id = 'BannerText'")).toEqual(['Replayed']));
  await inOrder(server.url, [about.channel(), about.preferences()], async () => {}); // handlers about channels may take longer
  await settle();
}

const react = (by: Person, post_id: string, emoji_name: string) =>
  by.ask('POST', '/reactions', { user_id: by.id, post_id, emoji_name });
const unreact = (by: Person, postId: string, name: string) =>
  by.ask('DELETE', `/users/me/posts/${postId}/reactions/${name}`);
const reactions = (postId: string) => read(`select emoji_name from Reaction where post_id = '${postId}' order by 1`);
const unread = (id: string) => read(`select is_unread, mentions_count from MyChannel where id = '${id}'`);
const view = (channel_id: string) => bob.ask('POST', '/channels/members/me/view', { channel_id });
const markUnread = (postId: string) => bob.ask('POST', `/users/me/posts/${postId}/set_unread`, {});

test('events that come all at once take effect in their order', async () => {
  const [boats, events] = await Promise.all([ann.channel('boats'), ann.channel('events')]);
  const [post, other] = [await ann.post(boats.id, '@bob one'), await ann.post(events.id, '@bob two')];
  const saved = [{ user_id: bob.id, category: 'flagged_post', name: post.id, value: 'true' }];
  await settle();
  await replay(async () => {
    await ann.ask('PUT', `/posts/${post.id}/patch`, { message: '@bob one, ask @otto' });
    for (const name of ['smile', 'tada']) await react(ann, post.id, name);
    await unreact(ann, post.id, 'smile');
    await bob.ask('PUT', '/users/me/preferences', saved);
    await bob.ask('POST', '/users/me/preferences/delete', saved);
    for (const SiteName of ['Mole', 'Harbour']) await server.control('config', { SiteName });
    await ann.ask('POST', `/users/me/posts/${(await ann.post(boats.id, 'Test')).id}/ack`);
    await markUnread(post.id);
    await view(boats.id);
    await view(events.id);
    await markUnread(other.id);
  });
  expect(await reactions(post.id)).toEqual(['tada']);
  expect(await read(`select id from Preference where name = '${post.id}'`)).toEqual([]);
  expect(await read("select value from Config where id = 'SiteName'")).toEqual(['Harbour']);
  expect(
    await read("select json_array_length(metadata, '$.acknowledgements') from Post where message = 'Test'"),
  ).toEqual(['1']);
  await soon(async () => expect([await unread(boats.id), await unread(events.id)]).toEqual([['0 0'], ['1 1']]));
});

test('no slow request holds up a new message', async () => {
  const [boats, photos, gus] = await Promise.all([ann.channel('boats'), ann.channel('photos'), server.signIn('gus')]);
  const first = await ann.post(boats.id, 'Test one');
  await ann.ask('DELETE', `/channels/${photos.id}/members/${bob.id}`);
  await settle();
  await fault('.', `/users/ids|/channels/(${boats.id}|${photos.id})`, { delay: 60_000, times: 99 });
  await server.control('as', {
    user: 'ann',
    method: 'POST',
    path: `/channels/${photos.id}/members`,
    body: { user_id: bob.id },
  });
  await markUnread(first.id);
  await gus.post(boats.id, 'Test two');
  await soon(async () => expect(await messages()).toEqual(['Test one', 'Test two']));
});

test('an answer that an event has overtaken doesn’t count', async () => {
  const { id } = await ann.post((await ann.channel('boats')).id, 'Test');
  await soon(async () => expect(await messages()).toEqual(['Test']));
  await fault('POST', '/reactions', { delay: 1000 });
  await addReaction(server.url, id, 'smile');
  await soon(async () => expect(await bob.ask('GET', `/posts/${id}/reactions`)).toHaveLength(1));
  await unreact(bob, id, 'smile');
  await settle();
  await soon(async () => expect(await reactions(id)).toEqual([]));
});

test('a channel that is read here and then marked as unread elsewhere stays unread, however late the answer', async () => {
  const { id } = await ann.channel('boats');
  await view(id);
  const post = await ann.post(id, '@bob one');
  await soon(async () => expect(await unread(id)).toEqual(['1 1']));
  await fault('POST', '/view$', { delay: 1000 });
  const reading = markChannelAsRead(server.url, id);
  await soon(async () => expect(await unread(id)).toEqual(['0 0']));
  await markUnread(post.id);
  await reading;
  await settle();
  expect(await unread(id)).toEqual(['1 1']);
});

test('a list of posts that is slow to come takes no reaction away, and brings no deleted post back', async () => {
  const { id } = await ann.channel('boats');
  const [kept, gone] = [await ann.post(id, 'Test kept'), await ann.post(id, 'Test gone')];
  await react(ann, kept.id, 'smile');
  for (const post of [kept, gone]) await ann.ask('POST', `/posts/${post.id}/pin`);
  await settle();
  await fault('GET', '/pinned', { delay: 1000 });
  const listing = fetchPinnedPosts(server.url, id);
  await soon(async () => expect(await countRequests('/pinned')).toBe(1));
  await react(ann, kept.id, 'tada');
  await ann.ask('DELETE', `/posts/${gone.id}`);
  await listing;
  await settle();
  expect(await reactions(kept.id)).toEqual(['smile', 'tada']);
  expect(await read(`select id from Post where id = '${gone.id}' and delete_at = 0`)).toEqual([]);
});

test('a channel that was marked as unread while the device heard nothing stays so when the user writes there', async () => {
  const { id } = await ann.channel('boats');
  const post = await ann.post(id, '@bob one');
  WebsocketManagerSingleton.closeAll();
  await markUnread(post.id);
  await server.control('sockets', { action: 'forget' });
  await replay(async () => {});
  await bob.post(id, 'Test');
  await soon(async () => expect(await messages()).toEqual(['Test']));
  await soon(async () => expect(await unread(id)).toEqual(['1 1']));
});

test('a channel that can’t be had when the user is added to it comes with a resync', async () => {
  const { team_id } = await ann.channel('boats');
  const { id } = await ann.ask<{ id: string }>('POST', '/channels', {
    team_id,
    name: 'slip',
    display_name: 'Slip',
    type: 'O',
  });
  await fault('GET', `/channels/${id}$`, { status: 500, times: 99 });
  await ann.ask('POST', `/channels/${id}/members`, { user_id: bob.id });
  await soon(async () => expect(await unread(id)).toEqual(['0 0']));
  await server.control('calm');
  await settle();
});

test('the user’s own settings come with a resync when they can’t be had after news that lacks them', async () => {
  WebsocketManagerSingleton.closeAll();
  const user = await bob.ask<ApiUser>('PUT', '/users/me/patch', { notify_props: { push: 'none' } });
  await fault('GET', '/users/me$', { status: 500 });
  const data = { user: { ...user, notify_props: undefined } };
  await handleWebSocketEvent(server.url, { event: 'user_updated', data, broadcast: {}, seq: 0 });
  await WebsocketManagerSingleton.openAll('WebSocket Reconnect');
  const settings = () => read("select notify_props from User where username = 'bob'");
  await soon(async () => expect(await settings()).toEqual([expect.stringContaining('"push":"none"')]));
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
