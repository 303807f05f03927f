/*
 * Runs the actions for the current user and for other users against a test server, then compares
 * the rows in the store and the requests that were sent. The tests share what `openTestChannels`
 * gives them: the server, the store of Bob, who is the current user, and a log of requests. Each
 * call of `requests()` returns what came since the call before, so tests also call it just to drop
 * the traffic of their own preparation. Failures and rare answers come from `fault` or from spies
 * on the client.
 */
import { expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import { getCurrentUser } from '@/database/queries/user';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { getDeviceTimezone } from '@/utils/time/time_zone';
import { fetchStatusByIds } from './status';
import * as actions from './user';
import { fetchUserOrGroupsByMentionNames } from './user_mention';

// Vitest moves `vi.mock` above the imports, so a factory can't use an imported name and loads its
// replacement with `import()` itself.
vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, getStore, getAnn, getBob, read, fault, requests } = openTestChannels();
/**
 * A spy set on this client also affects the actions, because they get the same object for this
 * URL.
 */
const client = () => NetworkManagerSingleton.getClient(server.url);
/**
 * `column` can be any SQL expression, such as the `json_extract` below. Without a matching row the
 * result is undefined.
 */
const stored = async (name: string, column: string) =>
  (await read(`select ${column} from User where username = '${name}'`))[0];
const idsOf = async (type: string) => read(`select id from Channel where type = '${type}'`);

test('only people who are missing are asked for, and their status with them', async () => {
  const ivy = await server.signIn('ivy');
  await ivy.ask('PUT', '/users/me/status', { user_id: ivy.id, status: 'dnd' });
  await requests();
  const ids = [getBob().id, ivy.id];
  expect((await actions.fetchMissingProfilesByIds(server.url, ids)).users).toMatchObject([{ username: 'ivy' }]);
  // The statuses are fetched without being awaited, so the row may change only after the action
  // has returned. Polling also makes sure that the second request is in the log before it is read.
  await expect.poll(() => stored('ivy', 'status')).toBe('dnd');
  expect(await requests()).toEqual(['POST /users/ids', 'POST /users/status/ids']);

  // By now both people are stored, so nothing is asked and both come back as `existingUsers`.
  const { users, existingUsers } = await actions.fetchUsersByIds(server.url, ids);
  expect([users, existingUsers?.length, await requests()]).toEqual([[], 2, []]);
});

test('statuses are written where they changed; who has none is offline', async () => {
  const ivy = await server.signIn('ivy');
  const jon = await server.signIn('jon');
  await actions.fetchUsersByIds(server.url, [ivy.id, jon.id]);
  await ivy.ask('PUT', '/users/me/status', { user_id: ivy.id, status: 'away' });
  const write = vi.spyOn(getStore().operator, 'batchRecords');
  // Answers only for the first id, which is Ivy's. Jon is thus a stored user for whom the server
  // names no status.
  vi.spyOn(client(), 'getStatusesByIds').mockImplementation(async ([id = '']) => [{ user_id: id, status: 'away' }]);
  for (let i = 0; i < 2; i++) await fetchStatusByIds(server.url, [ivy.id, jon.id, 'stranger']);
  expect([await stored('ivy', 'status'), await stored('jon', 'status')]).toEqual(['away', 'offline']);
  // The first round writes two records, Ivy's and Jon's; the stranger has none to change. The
  // second finds both statuses as they were and passes an empty batch.
  expect(write.mock.calls.map(([models]) => models.length)).toEqual([2, 0]);
});

test('the current user comes with the status, and without it when that fails', async () => {
  await getBob().ask('PUT', '/users/me/status', { user_id: getBob().id, status: 'away' });
  await actions.fetchMe(server.url);
  expect(await stored('bob', 'status')).toBe('away');
  await fault('GET', 'me/status', { status: 400 });
  expect((await actions.fetchMe(server.url)).user).toMatchObject({ username: 'bob' });
  // When the status request fails, the user is stored without a `status` field, which leaves the
  // earlier value in place.
  expect(await stored('bob', 'status')).toBe('away');
  // The `$` keeps the status request out of this fault. Failing to get the user, unlike the
  // status, fails the whole action.
  await fault('GET', 'users/me$', { status: 400 });
  expect((await actions.fetchMe(server.url)).error).toMatchObject({ status_code: 400 });
});

test('the time zone follows the device until one is chosen by hand', async () => {
  const sent = async () => {
    await actions.autoUpdateTimezone(server.url);
    return (await requests()).filter((request) => request === 'PUT /users/me/patch').length;
  };
  // The first call stores the server's answer along with the new zone, so the second finds the
  // device's zone in the store and stops.
  expect([await sent(), await sent()]).toEqual([1, 0]);
  expect(await stored('bob', "json_extract(timezone, '$.automaticTimezone')")).toBe(getDeviceTimezone());
  const timezone = { useAutomaticTimezone: 'false', automaticTimezone: '', manualTimezone: 'Europe/Oslo' };
  // Makes the store disagree with the server: it still says automatic, with a zone other than the
  // device's. The check of the stored user then passes, and only the user fetched afresh can stop
  // the patch.
  await getStore().database.write(async () => {
    const user = await getCurrentUser(getStore().database);
    await user?.update((row) => {
      row.timezone = { useAutomaticTimezone: 'true', automaticTimezone: 'Asia/Tokyo', manualTimezone: '' };
    });
  }, 'test');
  await getBob().ask('PUT', '/users/me/patch', { timezone }); // on another device
  await requests();
  expect(await sent()).toBe(0);
  await actions.updateMe(server.url, { timezone });
  // `updateMe` sends the same kind of request that `sent` counts, so it has to be dropped first.
  await requests();
  expect(await sent()).toBe(0);
});

test('members of group messages are stored with their place, and asked for once', async () => {
  const groups = await idsOf('G');
  // Only channels with at most one stored member are asked for, so the memberships have to go
  // before anything is fetched.
  await getStore().database.write(
    () => getStore().database.execute([{ sql: 'delete from ChannelMembership' }], ['ChannelMembership']),
    'test',
  );
  expect((await actions.fetchProfilesInGroupChannels(server.url, groups)).data).toHaveLength(groups.length);
  // The join counts a membership only if its user is stored too. Three members for each group are
  // expected.
  expect(await read(`select count(*) from ChannelMembership m join User u on u.id = m.user_id`)).toEqual([
    String(3 * groups.length),
  ]);
  expect((await actions.fetchProfilesInGroupChannels(server.url, groups)).data).toEqual([]);
});

test('people who changed rename their conversations; those out of sight go, but never oneself', async () => {
  const since = Date.now();
  // Changes are asked for stored users only, so Ann has to be in the store before she changes her
  // name.
  await actions.fetchUsersByIds(server.url, [getAnn().id]);
  await getAnn().ask('PUT', '/users/me/patch', { username: 'annie' });
  await actions.updateAllUsersSince(server.url, since, { loadStart: since });
  expect(await read("select display_name from Channel where type = 'D' and display_name = 'annie'")).toHaveLength(1);

  // Even when the server knows nobody, the action adds the current user's id to those it keeps, so
  // Bob stays.
  vi.spyOn(client(), 'getKnownUsers').mockResolvedValue([]);
  await actions.updateUsersNoLongerVisible(server.url);
  expect(await read('select username from User')).toEqual(['bob']);
});

test('a mentioned name is looked up once, unless the look-up failed', async () => {
  const look = async () => {
    await fetchUserOrGroupsByMentionNames(server.url, ['ivy', 'crew', 'nobody']);
    // Shortens a request to its last path segment and search term: one ending in `/groups?q=crew`
    // becomes `groups crew`. Without a term a space is left at the end, hence the trim.
    return (await requests()).map((request) => request.replace(/.*\/(\w+)(\?q=(\w+))?.*/, '$1 $3').trim());
  };
  await fault('GET', 'groups', { status: 400 });
  expect(await look()).toEqual(['usernames', 'groups crew', 'groups nobody']);
  expect(await look()).toEqual(['usernames', 'groups crew', 'groups nobody']);
  expect(await read('select name from "Group"')).toEqual(['crew']);
  // Ivy and the group are stored now, and `nobody` isn't asked for again either, though it matched
  // neither a user nor a group.
  expect(await look()).toEqual([]);
});

test('the members of 250 channels at most are asked for at the same time, and one failure leaves the others', async () => {
  let running = 0;
  let most = 0;
  vi.spyOn(client(), 'getProfilesInChannel').mockImplementation(async (id) => {
    most = Math.max(most, ++running);
    // Yields, so that the other calls of the slice start before this one ends. Without it `most`
    // would stay at 1.
    await Promise.resolve();
    running--;
    if (id === '7') throw new Error('gone');
    return [];
  });
  // 600 ids make slices of 250, 250 and 100, so a limit that didn't hold would show as a higher
  // `most`.
  const ids = Array.from({ length: 600 }, (_, at) => String(at));
  const { data = [] } = await actions.fetchProfilesPerChannels(server.url, ids);
  expect([most, data.map(({ channelId }) => channelId)]).toEqual([250, ids]);
  expect(data.filter(({ error }) => error).map(({ channelId }) => channelId)).toEqual(['7']);
});
