/*
 * Runs the preference actions against a test server and checks both ends: the rows in the local
 * Preference table and the requests that reached the server. Saves go out in the background, so
 * tests wait with `allSent` before they count what was sent. Reading the requests also uses them
 * up, so each count covers only what came since the last reading. A test that ignores its own
 * preparations therefore drains the requests first.
 */
import { expect, test, vi } from 'vitest';
import { openTestChannels, storeAllMyChannels } from '@/actions/testing/test_channels';
import type { ApiChannel } from '@/types/channel';
import * as actions from './preference';

// Vitest moves these calls above the imports, so the factories load their helpers with a dynamic
// import.
vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, getBob, hear, read, fault, requests } = openTestChannels();

/**
 * Each row comes back as one string with its columns separated by a space, such as "p1 true".
 */
const stored = (category: string) =>
  read(`select name, value from Preference where category = '${category}' order by name`);
const sent = async () => (await requests()).filter((request) => request.startsWith('PUT'));

/**
 * A wish keeps a row in System until it is done, so no rows left means that nothing is waiting to
 * be sent.
 */
const allSent = () => expect.poll(() => read("select id from System where id like 'wish %'")).toEqual([]);

/** The stored preferences, with "now" in place of times. */
const shownIn = async (category: string) => (await stored(category)).map((row) => row.replace(/\d{13}/, 'now'));

test('many preferences are stored at once and sent a hundred at a time', async () => {
  // 250 preferences of one category make one wish but three requests: 100, 100 and 50.
  const names = Array.from({ length: 250 }, (_, at) => `post ${at}`);
  const record = (name: string) => ({ user_id: getBob().id, category: 'flagged_post', name, value: 'true' });
  const { preferences } = await actions.savePreference(server.url, names.map(record));
  expect(preferences).toHaveLength(250);
  await allSent();
  expect(await sent()).toHaveLength(3);
  expect(await actions.savePreference(server.url, [])).toEqual({ preferences: [] });
  expect(await sent()).toEqual([]);
});

test('the choice of collapsed threads is stored once the server has it', async () => {
  const choice = { category: 'display_settings', name: 'collapsed_reply_threads', value: 'on' };
  const save = () => actions.savePreference(server.url, [{ user_id: getBob().id, ...choice }]);
  // The fault hits one request only, so the second `save` below goes through.
  await fault('PUT', 'preferences', { status: 400 });
  expect((await save()).error).toBeInstanceOf(Error);
  expect(await stored('display_settings')).not.toContain('collapsed_reply_threads on');
  await save();
  expect(await stored('display_settings')).toContain('collapsed_reply_threads on');
});

test('a saved post is forgotten here and on the server; one that was not saved changes nothing', async () => {
  await actions.savePostPreference(server.url, 'p1');
  expect(await stored('flagged_post')).toContain('p1 true');
  await allSent();
  expect(await sent()).toHaveLength(1);
  // The first round deletes the post with one request. In the second it is no longer saved, so the
  // answer is the same but no request is made.
  for (const expected of [1, 0]) {
    expect((await actions.deleteSavedPost(server.url, 'p1')).preference).toMatchObject({ name: 'p1', value: 'true' });
    await allSent();
    const deleting = (await requests()).filter((request) => request.endsWith('preferences/delete'));
    expect(deleting).toHaveLength(expected);
  }
  expect(await stored('flagged_post')).not.toContain('p1 true');
});

test('a conversation that is opened shows again, with the time, unless it does already', async () => {
  // The name of a direct channel is the ids of its two users joined by "__".
  const [id = '', name = ''] = (await read("select id, name from Channel where type = 'D'"))[0]?.split(' ') ?? [];
  const partner = name.split('__').find((userId) => userId !== getBob().id);
  await actions.setDirectChannelVisible(server.url, id, false);
  expect(await stored('direct_channel_show')).toContain(`${partner} false`);
  await actions.openChannelsIfNeeded(server.url, [id]);
  expect(await stored('direct_channel_show')).toContain(`${partner} true`);
  expect(await shownIn('channel_open_time')).toContain(`${id} now`);

  // What the first opening sent is waited for and dropped, so that the last check sees only the
  // second opening and the attempt on an open channel.
  await allSent();
  await requests();
  await actions.openChannelsIfNeeded(server.url, [id]);
  const [open = ''] = await read("select id from Channel where type = 'O'");
  expect(await actions.setDirectChannelVisible(server.url, open)).toEqual({});
  expect(await sent()).toEqual([]);
});

test('conversations with new messages are opened together', async () => {
  const ann = await server.signIn('ann');
  const people = await Promise.all(['cleo', 'dan', 'eve'].map((name) => server.signIn(name)));
  const groups = await Promise.all(
    people.map(({ id }) => ann.ask<ApiChannel>('POST', '/channels/group', [ann.id, getBob().id, id])),
  );
  await storeAllMyChannels(server.url);
  await hear('group_added');
  await requests();
  for (const { id } of groups) await ann.post(id, 'Hello');
  // This event is sent after the posts, so once it is heard the messages before it have arrived
  // too.
  await server.control('event', { event: 'mark', broadcast: { user_id: getBob().id } });
  await hear('mark');
  const shown = groups.map(({ id }) => `${id} true`).toSorted();
  await expect.poll(() => stored('group_channel_show')).toEqual(shown);
  await allSent();
  // Three conversations need six preferences, but these fall into two categories, the visibility
  // and the opening time, and each category is sent as one request.
  expect(await sent()).toHaveLength(2);
});
