import { expect, test } from 'vitest';
import { newRecord, openTestDatabase, save } from '@/database/testing/test_database';

test("a membership takes along its settings, and nobody else's", async () => {
  const database = await openTestDatabase();
  const [first, second] = ['c1', 'c2'].map((id) => newRecord(database, 'MyChannel', { id }));
  const settings = ['c1', 'c3'].map((id) => newRecord(database, 'MyChannelSettings', { id }));
  await save(database, ...[first, second, ...settings].flatMap((record) => record ?? []));
  await database.write(async () => {
    await first?.destroyPermanently();
    await second?.destroyPermanently();
  }, 'leave');
  expect(await database.get('MyChannel').query().fetchIds()).toEqual([]);
  expect(await database.get('MyChannelSettings').query().fetchIds()).toEqual(['c3']);
  await database.delete();
});
