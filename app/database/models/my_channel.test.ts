/*
 * Checks that `MyChannelModel.destroyPermanently` takes the settings row with it and copes with a
 * channel that has none.
 */
import { expect, test } from 'vitest';
import { newRecord, openTestDatabase, save } from '@/database/testing/test_database';

test("a channel's settings go with the user's view of it, if there are any", async () => {
  const database = await openTestDatabase();
  const [first, second, third] = ['c1', 'c2', 'c3'].map((id) => newRecord(database, 'MyChannel', { id }));
  const settings = ['c1', 'c3'].map((id) => newRecord(database, 'MyChannelSettings', { id }));
  await save(database, ...[first, second, third].flatMap((row) => row ?? []), ...settings);
  // The first channel has settings and the second hasn't, so both cases of the deletion run. The
  // third stays, to show that other rows are left alone.
  for (const row of [first, second]) await database.write(async () => row?.destroyPermanently(), 'leave');
  const left = ['MyChannel', 'MyChannelSettings'].map((table) => database.get(table).query().fetchIds());
  expect(await Promise.all(left)).toEqual([['c3'], ['c3']]);
  await database.delete();
});
