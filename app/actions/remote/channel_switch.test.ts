/*
 * Runs channel switching, closing and reading on the server and store that `openTestChannels`
 * provides, then checks the store with SQL and the server through its list of requests. A switch
 * resolves once the store has changed, while its fetches go on without being awaited. The tests
 * therefore read local state right after an action, but poll for what a request brings.
 */
import { DeviceEventEmitter } from 'react-native';
import { expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { getCurrentChannelId } from '@/database/queries/system';
import { dismissAllModalsAndPopToRoot } from '@/navigation/navigation';
import * as actions from './channel_switch';
import { openMissingChannel } from './missing_channel';

// Vitest lifts these calls above the imports, so a factory can't use an imported name and loads
// the shared test platform itself.
vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/navigation/navigation');
vi.mock('@/utils/device');
vi.mock('@/utils/log');

const { server, getStore, getAnn, getBoats, read, fault, requests, collapseThreads } = openTestChannels();

const current = () => getCurrentChannelId(getStore().database);
const idOf = async (name: string) => (await read(`select id from Channel where name = '${name}'`))[0] ?? '';

test('a channel opens before the server answers, which then brings its posts and numbers', async () => {
  const { id } = getBoats();
  await getAnn().post(id, 'hello');
  const heard: boolean[] = [];
  const { remove } = DeviceEventEmitter.addListener('CHANNEL_SWITCH', (value) => heard.push(value));
  // Holds answers back for 300 ms, so the empty result for `hello` below proves that the switch
  // didn't wait for the posts.
  await fault('GET|POST', '.', { delay: 300, times: 99 });
  expect(await actions.switchToChannelById(server.url, id)).toEqual({});
  expect([await current(), heard]).toEqual([id, [true, false]]);
  expect(await read("select id from Post where message = 'hello'")).toEqual([]);

  await expect.poll(() => read("select message from Post where message = 'hello'")).toEqual(['hello']);
  // The stats are requested only after the next paint, later than the posts, hence a poll of their
  // own.
  await expect
    .poll(async () => Number((await read(`select member_count from ChannelInfo where id = '${id}'`))[0]))
    .toBeGreaterThan(1);
  expect(await requests()).toContain('POST /channels/members/me/view');
  remove();
});

test('a channel that stands in for a missing one neither takes the place of another nor counts as read', async () => {
  const [boats, events, repairs] = await Promise.all(['boats', 'events', 'repairs'].map(idOf));
  // `idOf` gives "" for an unknown name. With an empty `events`, the last check would pass without
  // proving anything.
  if (!boats || !events || !repairs) throw new Error('A channel is missing');
  const asked: string[] = [];
  // `push` returns the new length, so this yields 0 until a request has been seen, and the poll
  // tries again. Requests add up in `asked` for the last check.
  const listen = async () => asked.push(...(await requests())) && asked;
  await Promise.all([
    actions.switchToChannelById(server.url, boats),
    actions.switchToChannelById(server.url, events, { standsIn: true }),
  ]);
  expect(await current()).toBe(boats);
  // An absent request proves nothing until there was time for it. The stats of `repairs`, opened
  // last, mark that moment.
  await actions.switchToChannelById(server.url, repairs);
  await expect.poll(listen).toContain(`GET /channels/${repairs}/stats`);
  expect(asked).not.toContain(`GET /channels/${events}/stats`);
});

// Both calls return before `switchToChannelById` emits its first event, so no listener is left
// waiting for a closing `false`.
test('the threads count as a channel; a server that is gone opens nothing', async () => {
  const emit = vi.spyOn(DeviceEventEmitter, 'emit');
  await actions.switchToChannelById(server.url, 'GlobalThreads');
  const { error } = await actions.switchToChannelById('https://gone.example', 'c');
  expect(error?.message).toBe('https://gone.example database not found');
  expect(emit.mock.calls.filter(([event]) => event === 'CHANNEL_SWITCH')).toEqual([]);
});

test('the way back leads to the channel before, or nowhere', async () => {
  for (const name of ['repairs', 'events', 'boats']) await actions.switchToChannelById(server.url, await idOf(name));
  await actions.switchToPenultimateChannel(server.url);
  expect(await current()).toBe(await idOf('events'));
  // With no channel to find, `switchToLastChannel` leaves `events` open, whereas closing the
  // channel must still clear the current id.
  await setCurrentTeamId(getStore().operator, 'a team without channels');
  await actions.switchToLastChannel(server.url);
  expect(await current()).toBe(await idOf('events'));
  vi.mocked(dismissAllModalsAndPopToRoot).mockClear();
  await actions.switchToPenultimateChannel(server.url);
  expect(await current()).toBe('');
  expect(dismissAllModalsAndPopToRoot).toHaveBeenCalledOnce(); // closes a thread, too
});

test('beside a tablet’s empty list opens a channel that a guest is in, though it isn’t the default one', async () => {
  const { database } = getStore();
  const statements = [{ sql: "delete from Channel where name = 'town-square'" }, { sql: 'delete from Role' }];
  await database.write(() => database.execute(statements, ['Channel', 'Role']), 'guest');
  await openMissingChannel();
  await expect.poll(current).toBe(await idOf('boats'));
});

// The threads were visited between `events` and `boats`. If that visit didn't count, closing
// `boats` would open `events` instead of leaving no current channel.
test('whoever closes a channel in one of its threads comes back to the list of threads, without that one', async () => {
  await collapseThreads(true);
  for (const name of ['repairs', 'events']) await actions.switchToChannelById(server.url, await idOf(name));
  await actions.switchToChannelById(server.url, 'GlobalThreads');
  await actions.switchToChannelById(server.url, await idOf('boats'));
  vi.mocked(dismissAllModalsAndPopToRoot).mockClear();
  await actions.switchToPenultimateChannel(server.url);
  expect(await current()).toBe('');
  expect(dismissAllModalsAndPopToRoot).toHaveBeenCalledOnce();
});

// Starts from an unread channel with `last_viewed_at` 7. Reading it may clear only the unread
// flag: the row must end as `0 7 0`.
test('reading a channel moves no line', async () => {
  const { id } = getBoats();
  const seen = () => read(`select is_unread, last_viewed_at, viewed_at from MyChannel where id = '${id}'`);
  await getStore().database.write(async () => {
    await getStore().database.execute(
      [{ sql: 'update MyChannel set is_unread = 1, last_viewed_at = 7', args: [] }],
      ['MyChannel'],
    );
  }, 'unread');
  await actions.markChannelAsRead(server.url, id);
  expect(await seen()).toEqual(['0 7 0']);
});
