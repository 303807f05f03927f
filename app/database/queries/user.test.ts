/*
 * These tests cover the user queries: the current user, deactivated users, search, name display,
 * direct message partners and team administrators. Most store API-shaped users, configs or
 * preferences through the operator, as received data would be, and each starts with an empty
 * database. Observers are subscribed before the data arrives, so their first value shows what they
 * emit when nothing is stored.
 */
import { firstValueFrom } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ChannelMembershipModel } from '@/database/models/channel_membership';
import type { MyChannelModel } from '@/database/models/my_channel';
import { setCurrentUserId } from '@/database/operator/system_values';
import { ids, newChannel, newRecord, openTestOperator, save, settle } from '@/database/testing/test_database';
import { apiTeamMember, apiUser } from '@/database/testing/test_records';
import {
  getCurrentUser,
  getTeammateNameDisplay,
  getUsersFromDMSorted,
  observeCurrentUserRoles,
  observeDeactivatedUsers,
  observeTeammateNameDisplay,
  observeUserIsTeamAdmin,
  queryUsersByIdsOrUsernames,
  queryUsersLike,
} from './user';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

/**
 * Spread into the operator calls so that they write at once instead of only preparing records.
 */
const now = { prepareRecordsOnly: false };
const store = (...users: ReturnType<typeof apiUser>[]) => operator.handleUsers({ users, ...now });

test('the current user is followed', async () => {
  const roles: (string | undefined)[] = [];
  observeCurrentUserRoles(database).subscribe((value) => roles.push(value));
  await settle();
  expect(await getCurrentUser(database)).toBeUndefined();
  await setCurrentUserId(operator, 'u1');
  await store(apiUser('u1'), apiUser('u2'));
  await settle();
  // Only the nickname changes, so the roles must not be emitted again: the list below has three
  // values for four steps.
  await store(apiUser('u1', { update_at: 2, nickname: 'New' }));
  await settle();
  await store(apiUser('u1', { update_at: 3, roles: 'system_user system_admin' }));
  await settle();
  expect(roles).toEqual([undefined, 'system_user', 'system_user system_admin']);
  expect((await getCurrentUser(database))?.id).toBe('u1');
});

test('deactivated users are given by their ids', async () => {
  expect(await firstValueFrom(observeDeactivatedUsers(database))).toEqual(new Map());
  await store(apiUser('u1'), apiUser('u2', { delete_at: 5 }));
  expect([...(await firstValueFrom(observeDeactivatedUsers(database))).keys()]).toEqual(['u2']);
});

test('users are found by a part of a name, and by id or username', async () => {
  const names = ['jo.doe', 'jo_doe', 'joxdoe', 'a-jo.doe', 'jodoe', 'jo'];
  // The names differ around one character to show that the search takes "." literally: neither
  // `jo_doe` nor `joxdoe` matches `jo.d`.
  await store(...names.map((username, i) => apiUser(`u${i}`, { username })));
  // The match may start inside a name, as in `a-jo.doe`, which comes before `jo.doe` in the order
  // of usernames.
  expect(ids(await queryUsersLike(database, 'jo.d', 9).fetch())).toBe('u3 u0');
  // Here a username must match in full: `jo` finds `u5` but none of the longer names that begin
  // with it.
  expect(ids(await queryUsersByIdsOrUsernames(database, ['u1'], ['jo']).fetch())).toBe('u1 u5');
});

// The terms vary case, the order of first and last name, and the space between them, which may be
// missing or be the wide U+3000. A plain space in the term also finds the wide one in the
// nickname, and the other way round.
test.each(['Anna Nagy', 'nagy anna', 'nagyanna', 'nagy\u3000a', 'ani n', 'ani\u3000n'])(
  'Anna Nagy, called "Ani\u3000N.", is found by "%s"',
  async (term) => {
    await store(apiUser('u1', { first_name: 'Anna', last_name: 'Nagy', nickname: 'Ani\u3000N.' }), apiUser('u2'));
    expect(ids(await queryUsersLike(database, term, 9).fetch())).toBe('u1');
  },
);

// The user's choice wins unless it is locked; then the server's value applies. Where the value
// that applies is empty, the username is shown: in the last row the lock discards `full_name` and
// the server offers nothing in its place.
test.each([
  ['', '', '', 'username'],
  ['', '', 'nickname_full_name', 'nickname_full_name'],
  ['full_name', 'false', 'nickname_full_name', 'full_name'],
  ['full_name', 'true', 'nickname_full_name', 'nickname_full_name'],
  ['full_name', 'true', '', 'username'],
])('with the choice %j, locked %j, and the server’s %j, names show as %s', async (chosen, lock, display, expected) => {
  const shown: string[] = [];
  observeTeammateNameDisplay(database).subscribe((value) => shown.push(value));
  await settle();
  const configs = [
    { id: 'LockTeammateNameDisplay', value: lock },
    { id: 'TeammateNameDisplay', value: display },
  ];
  await operator.handleConfigs({ configs, ...now });
  const preferences = [{ category: 'display_settings', name: 'name_format', value: chosen, user_id: 'me' }];
  await operator.handlePreferences({ preferences, ...now });
  await settle();
  expect(await getTeammateNameDisplay(database)).toBe(expected);
  // Only the first and last values are compared, since configs and preferences are stored one
  // after the other and may show another name in between.
  expect([shown[0], shown.at(-1)]).toEqual(['username', expected]);
});

test('those with direct messages come in the order in which these were last viewed', async () => {
  await store(...['me', 'ann', 'bob', 'cat', 'dan', 'eve'].map((id) => apiUser(id)));
  // Makes a channel that `me` shares with `user`, with the time at which it was last viewed and a
  // membership for both. The type is part of the ids, so one user can have both a direct and an
  // open channel.
  const share = (user: string, type: 'D' | 'O', lastViewedAt: number) => [
    newChannel(database, `${type}${user}`, { type }),
    newRecord<MyChannelModel>(database, 'MyChannel', { id: `${type}${user}`, lastViewedAt }),
    ...['me', user].map((userId) =>
      newRecord<ChannelMembershipModel>(database, 'ChannelMembership', {
        id: `${type}${user}-${userId}`,
        channelId: `${type}${user}`,
        userId,
      }),
    ),
  ];
  await save(database, ...share('ann', 'D', 1), ...share('bob', 'D', 3), ...share('cat', 'D', 2));
  // Viewed later than any direct message, but open channels must not count: otherwise `ann` would
  // come first with 9, and `dan` would be listed.
  await save(database, ...share('dan', 'O', 9), ...share('ann', 'O', 9));
  // `bob` was viewed at 3 and `ann` at 1. `cat` has a direct message but wasn't asked for, and
  // `eve` has none. The apostrophe in the last id shows that such a character doesn't break the
  // query.
  expect(ids(await getUsersFromDMSorted(database, ['ann', 'bob', 'dan', 'eve', "o'neil"]))).toBe('bob ann');
  expect(await getUsersFromDMSorted(database, ['dan'])).toEqual([]);
});

test('team administrators are followed', async () => {
  const isAdmin: boolean[] = [];
  observeUserIsTeamAdmin(database, 'me', 't1').subscribe((value) => isAdmin.push(value));
  await settle();
  await operator.handleTeamMemberships({ teamMemberships: [apiTeamMember('t1', { scheme_admin: true })], ...now });
  await settle();
  // False comes first, while no membership is stored, and turns to true without a new
  // subscription.
  expect(isAdmin).toEqual([false, true]);
});
