import { firstValueFrom } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ChannelModel } from '@/database/models/channel';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { RoleModel } from '@/database/models/role';
import type { UserModel } from '@/database/models/user';
import { newChannel, newRecord, openTestOperator, save } from '@/database/testing/test_database';
import { observeCanAddBookmarks, observeCanDeleteBookmarks } from './bookmark';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

test.each<[string, Partial<ChannelModel>, Partial<UserModel>, string, [add: boolean, remove: boolean]]>([
  ['an open channel', { type: 'O' }, {}, '9.4.0', [true, false]],
  ['a private channel', { type: 'P' }, {}, '9.4.0', [false, true]],
  ['a direct message', { type: 'D' }, {}, '9.4.0', [true, true]],
  ['an archived channel', { type: 'D', deleteAt: 5 }, {}, '9.4.0', [false, false]],
  ['a guest', { type: 'D' }, { isGuest: true }, '9.4.0', [false, false]],
  ['an older server', { type: 'D' }, {}, '9.3.9', [false, false]],
])('%s: who may add and delete bookmarks', async (_name, channel, user, Version, expected) => {
  const permissions = ['add_bookmark_public_channel', 'delete_bookmark_private_channel'];
  await save(
    database,
    newChannel(database, 'c1', channel),
    newRecord<UserModel>(database, 'User', { id: 'u1', ...user }),
    newRecord<MyChannelModel>(database, 'MyChannel', { id: 'c1', roles: 'channel_user' }),
    newRecord<RoleModel>(database, 'Role', { id: 'r1', name: 'channel_user', permissions }),
  );
  await operator.handleSystem({ systems: [{ id: 'currentUserId', value: 'u1' }], prepareRecordsOnly: false });
  await operator.handleConfigs({ configs: [{ id: 'Version', value: Version }], prepareRecordsOnly: false });
  const allowed = [observeCanAddBookmarks, observeCanDeleteBookmarks].map((observe) =>
    firstValueFrom(observe(database, 'c1')),
  );
  expect(await Promise.all(allowed)).toEqual(expected);
});
