/*
 * Checks observeWritingAccess against a real database in memory. Each case opens an empty
 * database, stores users, one config value, two roles and at most one channel, and compares the
 * first emitted answer with the expected one.
 */
import { firstValueFrom } from 'rxjs';
import { expect, test } from 'vitest';
import type { RoleModel } from '@/database/models/role';
import { setCurrentUserId } from '@/database/operator/system_values';
import { newChannel, newRecord, openTestOperator, save } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { observeWritingAccess } from './writing_access';

const SQUARE = { name: 'town-square' };

// Each row holds the title, the channel's values, the current user's roles and the expected
// answer. An empty object still stores a channel, while undefined stores none.
test.each<[string, Parameters<typeof newChannel>[2], string, string]>([
  ['an ordinary channel', {}, 'writer', 'open'],
  ['one without the permission', {}, 'reader', 'read only'],
  ['the closed town square', SQUARE, 'writer', 'read only'],
  ['the closed town square, for an administrator', SQUARE, 'writer system_admin', 'open'],
  ['an archived one, whatever else holds', { ...SQUARE, deleteAt: 1 }, 'reader', 'archived'],
  ['one that is not stored', undefined, 'writer', 'archived'],
  ['a direct message', { type: 'D', name: 'ann__me' }, 'writer', 'open'],
  ['one with somebody who is not stored', { type: 'D', name: 'me__zoe' }, 'writer', 'open'],
  ['one with a deactivated account', { type: 'D', name: 'me__otto' }, 'writer', 'deactivated'],
])('%s', async (_, channel, roles, access) => {
  const { database, operator } = await openTestOperator();
  // "otto" is the deactivated partner and "ann" the active one. "zoe" is left out on purpose, for
  // the case of an unknown partner.
  const users = [apiUser('me', { roles }), apiUser('ann'), apiUser('otto', { delete_at: 1 })];
  // The setting is on in all cases, so the ordinary channels also show that it affects the town
  // square alone.
  const configs = [{ id: 'ExperimentalTownSquareIsReadOnly', value: 'true' }];
  await setCurrentUserId(operator, 'me');
  await operator.handleUsers({ users, prepareRecordsOnly: false });
  await operator.handleConfigs({ configs, configsToDelete: [], prepareRecordsOnly: false });
  await save(
    database,
    newRecord<RoleModel>(database, 'Role', { id: 'r1', name: 'writer', permissions: ['create_post'] }),
    newRecord<RoleModel>(database, 'Role', { id: 'r2', name: 'reader', permissions: [] }),
    ...(channel ? [newChannel(database, 'c1', channel)] : []),
  );
  // Only the first emission counts, so everything has to be stored before this line.
  expect(await firstValueFrom(observeWritingAccess(database, 'c1'))).toBe(access);
});
