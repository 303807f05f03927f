/*
 * Checks that a group finds its channels through the link table, and that a group without members
 * gives an empty list.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Database } from '@/database/objects/database';
import { ids, newChannel, newRecord, openTestDatabase, save } from '@/database/testing/test_database';
import type { GroupModel } from './group';

let database: Database;
beforeAll(async () => {
  database = await openTestDatabase();
});
afterAll(() => database.delete());

test('a group leads to what its links name', async () => {
  const group = newRecord<GroupModel>(database, 'Group', { id: 'g1', name: 'developers' });
  // Only c1 is linked. The second channel saved below would turn up if the query ignored the link.
  const link = newRecord(database, 'GroupChannel', { id: 'g1-c1', groupId: 'g1', channelId: 'c1' });
  await save(database, group, link, newChannel(database, 'c1'), newChannel(database, 'c2'));
  expect(ids(await group.channels.fetch())).toBe('c1');
  // No membership row was saved, so the result is empty and not undefined.
  expect(await group.members.fetch()).toEqual([]);
});
