import { beforeEach, expect, test, vi } from 'vitest';
import type { UserModel } from '@/database/models/user';
import { openTestOperator } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import type { ApiUser } from '@/types/user';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

async function store(...users: ApiUser[]): Promise<UserModel> {
  await operator.handleUsers({ users, prepareRecordsOnly: false });
  return database.get<UserModel>('User').find('u1');
}

test.each<[string, Partial<ApiUser>, object | undefined]>([
  ['unchanged', { nickname: 'New', status: '' }, undefined],
  ['older', { nickname: 'New', update_at: 4 }, undefined],
  ['newer', { nickname: 'New', update_at: 6 }, { nickname: 'New', status: 'away' }],
  ['with another status', { nickname: 'New', status: 'dnd' }, { nickname: 'New', status: 'dnd' }],
  ['older, with another status', { nickname: 'Old', update_at: 4, status: 'dnd' }, { nickname: '', status: 'dnd' }],
])('a stored user, %s', async (_name, change, expected) => {
  await store(apiUser('u1', { update_at: 5, status: 'away' }));
  const models = await operator.handleUsers({
    users: [apiUser('u1', { update_at: 5, ...change })],
    prepareRecordsOnly: true,
  });
  expect(models).toEqual(expected ? [expect.objectContaining(expected)] : []);
});

test('roles and accepted terms of service outlive a record without them', async () => {
  const roles = 'system_guest';
  await store(apiUser('u1', { roles, terms_of_service_id: 'terms', terms_of_service_create_at: 7 }));
  const user = await store(apiUser('u1', { roles: undefined, update_at: 2, position: 'Cook' }));
  expect(user).toMatchObject({ position: 'Cook', termsOfServiceId: 'terms', termsOfServiceCreateAt: 7 });
  expect(user).toMatchObject({ roles, isGuest: true });
});

test.each<[string, Partial<ApiUser>, object]>([
  ['a guest', { roles: 'system_user system_guest' }, { isGuest: true, isBot: false, props: undefined }],
  ['somebody without roles', { roles: undefined }, { isGuest: false, roles: '' }],
  ['a bot', { is_bot: true, bot_description: 'Cooks' }, { isBot: true, props: { bot_description: 'Cooks' } }],
  [
    'a bot with properties of its own',
    { props: { customStatus: 'busy' }, bot_last_icon_update: 9 },
    { props: { customStatus: 'busy', bot_last_icon_update: 9 } },
  ],
])('%s is stored as such', async (_name, values, expected) => {
  expect(await store(apiUser('u1', values))).toMatchObject(expected);
});
