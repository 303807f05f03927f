/*
 * Runs a chat server against a small HTTP server that plays the push proxy, and checks which
 * notifications reach bob's device. Each test lets ann or bob act through their clients, then
 * calls `read` or `messages`, which wait until the notifications sent so far are in `pushed`, hand
 * them over and empty it. So a test sees just what happened since its last call, and the order of
 * posts and calls matters.
 */
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import type { PlainClient } from '@server/testing/plain_client';
import { TestServer } from '@server/testing/test_server';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { ApiPost } from '@/types/post';
import type { ApiUserStatus } from '@/types/user';

const server = new TestServer();
let pushed: Record<string, string>[] = [];
const proxy = http.createServer(async (request, response) => {
  // The body is recorded before the answer goes out. The sender waits for that answer before its
  // next notification, so `pushed` keeps the order of sending.
  pushed.push(JSON.parse((await request.toArray()).join('')));
  response.end();
});
let ann: PlainClient;
let bob: PlainClient;

beforeAll(async () => {
  // Port 0 lets the system choose a free one, which is read from `address()` once the proxy
  // listens.
  await new Promise<void>((resolve) => proxy.listen(0, '127.0.0.1', resolve));
  const { port } = proxy.address() as AddressInfo;
  await server.control('push', { proxy: `http://127.0.0.1:${port}` });
});
afterAll(() => proxy.close().closeAllConnections());

beforeEach(async () => {
  [ann, bob] = await Promise.all([server.signIn('ann'), server.signIn('bob')]);
  // The part before the colon reaches the proxy as `platform`, the rest as `device_id`, here
  // "secret".
  await bob.ask('PUT', '/users/sessions/device', { device_id: 'android_rn-v2:secret' });
  pushed = [];
});

/** The notifications since the last call. To know that all have arrived, it waits for one that is always sent. */
async function read() {
  const { id } = await ann.ask<{ id: string }>('POST', '/channels/direct', [ann.id, bob.id]);
  await ann.post(id, 'The end');
  await expect.poll(() => pushed.some(({ message }) => message === 'The end')).toBe(true);
  const found = pushed.filter(({ message }) => message !== 'The end');
  pushed = [];
  return found;
}

const messages = async () => (await read()).map(({ message }) => message);

test('a device hears of what its owner asked for, and of what was read elsewhere', async () => {
  const boats = await ann.channel('boats');
  await ann.post(boats.id, 'Nothing for bob');
  const post = await ann.post(boats.id, '@bob look');
  const device = { device_id: 'secret', platform: 'android_rn-v2' };
  const { id, display_name, team_id } = boats;
  expect(await read()).toEqual([
    expect.objectContaining({
      ...device,
      type: 'message',
      channel_id: id,
      channel_name: display_name,
      message: '@ann: @bob look',
      post_id: post.id,
      sender_id: ann.id,
      team_id,
    }),
  ]);

  // This session is the one with the device, and the session that reads a channel isn't told to
  // clear it.
  await bob.ask('POST', '/channels/members/me/view', { channel_id: id });
  expect(await read()).toEqual([]);
  await ann.post(id, '@bob again');
  await (await server.signIn('bob')).ask('POST', '/channels/members/me/view', { channel_id: id });
  expect((await read()).at(-1)).toMatchObject({ ...device, type: 'clear', channel_id: id });
});

test('a device that doesn’t show notifications gets none', async () => {
  const silent = await server.signIn('bob');
  // The setting is compared as text, so it has to be the string "true".
  const device = { device_id: 'android_rn-v2:silent', device_notification_disabled: 'true' };
  await silent.ask('PUT', '/users/sessions/device', device);
  await ann.post((await ann.channel('boats')).id, '@bob look');
  expect((await read()).map(({ device_id }) => device_id)).toEqual(['secret']);
});

test('settings of the user and of the channel decide what is pushed', async () => {
  const { id } = await ann.channel('boats');
  const set = (notify_props: object) => bob.ask('PUT', '/users/me/patch', { notify_props });
  const setHere = (notify_props: object) => bob.ask('PUT', `/channels/${id}/members/me/notify_props`, notify_props);

  await set({ push: 'all', push_status: 'online' });
  await ann.post(id, 'all');
  expect(await messages()).toEqual(['@ann: all']);
  // A channel's own setting goes before the user's "all", and not even a mention gets past "none".
  await setHere({ push: 'none' });
  await ann.post(id, '@bob none here');
  // Here `push` would allow the message, but `mark_unread: 'mention'` mutes the channel whatever
  // `push` says.
  await setHere({ push: 'all', mark_unread: 'mention' });
  await ann.post(id, '@bob muted');
  expect(await messages()).toEqual([]);

  // With "default" the channel follows the user's setting again, so that only the status decides
  // below.
  await setHere({ push: 'default', mark_unread: 'all' });
  await set({ push: 'all', push_status: 'offline' });
  await bob.connect();
  await ann.post(id, 'while online');
  await bob.disconnect();
  const getStatus = async () => (await ann.ask<ApiUserStatus>('GET', `/users/${bob.id}/status`)).status;
  // Bob's status has to be offline before the next post, or that would be withheld like the one
  // before.
  await expect.poll(getStatus).toBe('offline');
  await ann.post(id, 'while offline');
  expect(await messages()).toEqual(['@ann: while offline']);
});

test('replies come to those who follow the thread', async () => {
  const { id } = await ann.channel('boats');
  const { id: root_id } = await ann.post(id, 'A thread');
  await ann.post(id, 'Not for bob', { root_id });
  // Writing a reply makes bob follow the thread. Ann's reply before it gives him nothing, and
  // nobody is notified of their own post.
  await bob.post(id, 'Now I follow', { root_id });
  await ann.post(id, 'For bob', { root_id });
  const replies: Partial<ApiPost>[] = await read();
  expect(replies).toEqual([expect.objectContaining({ message: '@ann: For bob', root_id, is_crt_enabled: 'true' })]);
});
