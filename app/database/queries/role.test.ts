/*
 * Checks the permission streams of `role.ts` while roles, memberships and channels are being
 * stored. Before each test the user gets system roles and a team membership; `join` then adds a
 * channel with its membership, and `grant` sets what a role allows. `watch` collects the answers
 * of a stream, and waiting for `settle` between writes lets it react to one write before the next.
 */
import type { Observable } from 'rxjs';
import { firstValueFrom } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ChannelModel } from '@/database/models/channel';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { MyTeamModel } from '@/database/models/my_team';
import type { TeamModel } from '@/database/models/team';
import type { UserModel } from '@/database/models/user';
import { newChannel, newPost, newRecord, openTestOperator, save, settle } from '@/database/testing/test_database';
import {
  observeCanManageChannelMembers,
  observeCanManageChannelSettings,
  observePermissionForChannel,
  observePermissionForPost,
  observePermissionForTeam,
} from './role';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
let user: UserModel;

/** Gives the user system roles, and makes them a member of the team "t1" and of each channel. */
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
  user = newRecord<UserModel>(database, 'User', { id: 'u1', roles: 'system_user system_post_all' });
  const membership = newRecord<MyTeamModel>(database, 'MyTeam', { id: 't1', roles: 'team_user' });
  await save(database, user, membership);
});

/**
 * The channel and the membership share one id, which is how the roles in a channel are found.
 * `values` is spread last, so a test can replace the team and the type.
 */
async function join(id: string, values: Parameters<typeof newChannel>[2]): Promise<ChannelModel> {
  const channel = newChannel(database, id, { teamId: 't1', type: 'O', ...values });
  await save(database, channel, newRecord<MyChannelModel>(database, 'MyChannel', { id, roles: 'channel_user' }));
  return channel;
}

/**
 * The role's name is also its id, so a second call for the same role replaces its permissions. A
 * call without permissions withdraws what was granted.
 */
const grant = (role: string, ...permissions: string[]) =>
  operator.handleRole({ roles: [{ id: role, name: role, permissions }], prepareRecordsOnly: false });

/**
 * The subscription stays open, so the returned array keeps growing and should be compared only
 * after the last `settle`.
 */
function watch(stream: Observable<boolean>): boolean[] {
  const values: boolean[] = [];
  stream.subscribe((value) => values.push(value));
  return values;
}

test.each(['system_post_all', 'channel_user', 'team_user'])('%s grants a permission in a channel', async (role) => {
  const channel = await join('c1', {});
  // Without a team id, the roles in the team play no part for this channel.
  const direct = await join('d1', { type: 'D', teamId: '' });
  const streams = [
    observePermissionForChannel(database, channel, { user, permission: 'create_post', defaultValue: false }),
    observePermissionForChannel(database, direct, { user, permission: 'create_post', defaultValue: false }),
  ].map(watch);
  await settle();
  // Stores a role that lacks the permission. The answer stays false, so nothing new is emitted.
  await grant('system_user', 'other');
  await grant(role, 'create_post');
  await settle();
  // The role's permissions change here but the answer doesn't, so the streams must not repeat
  // true.
  await grant(role, 'create_post', 'other');
  await settle();
  await grant(role);
  await settle();
  const followed = [false, true, false];
  // The team role reaches only the channel that belongs to the team; the direct one stays at its
  // first false.
  expect(streams).toEqual([followed, role === 'team_user' ? [false] : followed]);
});

test('in another team only the system roles count', async () => {
  await grant('team_user', 'create_public_channel');
  const mayCreate = (id: string) => {
    // The team is built but not saved, which is enough because the stream needs only its id. The
    // user has a membership in "t1" and none in "t2".
    const team = newRecord<TeamModel>(database, 'Team', { id });
    return firstValueFrom(
      observePermissionForTeam(database, team, { user, permission: 'create_public_channel', defaultValue: false }),
    );
  };
  expect([await mayCreate('t1'), await mayCreate('t2')]).toEqual([true, false]);
  await grant('system_user', 'create_public_channel');
  expect(await mayCreate('t2')).toBe(true);
});

test('for a post its channel answers, and the default until that is stored', async () => {
  const options = { user, permission: 'create_post', defaultValue: true };
  // The default true comes first, while the channel isn't stored. Joining it gives false, since no
  // stored role grants the permission yet, and the grant gives true again.
  const answers = watch(observePermissionForPost(database, newPost(database, 'p1'), options));
  await settle();
  await join('c1', {});
  await settle();
  await grant('channel_user', 'create_post');
  await settle();
  expect(answers).toEqual([true, false, true]);
});

test('without a user the default answers', async () => {
  const channel = await join('c1', {});
  // No `settle` is needed: without a user the default is emitted during the subscription itself.
  expect(
    watch(
      observePermissionForChannel(database, channel, { user: null, permission: 'create_post', defaultValue: true }),
    ),
  ).toEqual([true]);
  expect(
    watch(observePermissionForTeam(database, undefined, { user, permission: 'create_post', defaultValue: true })),
  ).toEqual([true]);
});

// Each row gives the title, the channel's values, the kind of rights granted, and whether members
// and settings may be managed.
test.each<[string, Parameters<typeof newChannel>[2], string, boolean, boolean]>([
  ['a public channel', { type: 'O' }, 'public', true, true],
  ['a public channel, with rights in private ones', { type: 'O' }, 'private', false, false],
  ['a private channel', { type: 'P' }, 'private', true, true],
  ['the default channel', { name: 'town-square' }, 'public', false, true],
  ['an archived channel', { deleteAt: 1 }, 'public', false, false],
  ['a direct message', { type: 'D', teamId: '' }, 'private', false, false],
])('%s', async (_name, values, kind, members, settings) => {
  await join('c1', values);
  // Both rights of one kind are granted, so a false comes from the channel itself or from rights
  // of the wrong kind. The default channel shows that the two answers are independent: its
  // settings may be managed, its members may not.
  await grant('channel_user', `manage_${kind}_channel_members`, `manage_${kind}_channel_properties`);
  expect(await firstValueFrom(observeCanManageChannelMembers(database, 'c1', user))).toBe(members);
  expect(await firstValueFrom(observeCanManageChannelSettings(database, 'c1', user))).toBe(settings);
});
