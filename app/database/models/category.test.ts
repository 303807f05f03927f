import { afterEach, beforeEach, expect, test } from 'vitest';
import type { Database } from '@/database/objects/database';
import { ids, newChannel, newRecord, openTestDatabase, save, settle } from '@/database/testing/test_database';
import type { CategoryModel } from './category';
import type { CategoryChannelModel } from './category_channel';
import type { MyChannelModel } from './my_channel';

let database: Database;
let category: CategoryModel;

beforeEach(async () => {
  database = await openTestDatabase();
  category = newRecord<CategoryModel>(database, 'Category', { id: 'g1', type: 'favorites', sortOrder: 2.3 });
  const place = (channelId: string, sortOrder: number, categoryId = 'g1') =>
    newRecord<CategoryChannelModel>(database, 'CategoryChannel', {
      id: `t1_${channelId}`,
      categoryId,
      channelId,
      sortOrder,
    });
  const joined = (id: string, lastPostAt: number) =>
    newRecord<MyChannelModel>(database, 'MyChannel', { id, lastPostAt });
  await save(
    database,
    category,
    ...['c1', 'c2', 'left', 'other'].map((id) => newChannel(database, id)),
    ...[place('c1', 2), place('c2', 0), place('left', 1), place('unknown', 3), place('other', 0, 'g2')],
    ...[joined('c1', 5), joined('c2', 4), joined('unknown', 6), joined('other', 7)],
  );
});
afterEach(() => database.delete());

test('a category lists the channels that the user is in', async () => {
  expect(ids(await category.categoryChannelsBySortOrder.fetch())).toBe('t1_c2 t1_c1 t1_unknown');
  expect(new Set(await category.channels.fetchIds())).toEqual(new Set(['c1', 'c2']));
  expect(ids(await category.myChannels.fetch())).toBe('c1 c2');
});

test("a category goes back to the server with all its channels and the server's sort order", async () => {
  expect(await category.toCategoryWithChannels()).toMatchObject({
    type: 'favorites',
    sort_order: 23,
    channel_ids: ['c2', 'left', 'c1', 'unknown'],
  });
});

test('a category of archived channels has nothing to show but the current one', async () => {
  const seen: Record<string, boolean[]> = { hidden: [], shown: [] };
  category.observeHasChannels('c1', { showArchived: false }).subscribe((value) => seen.hidden?.push(value));
  category.observeHasChannels('c1', { showArchived: true }).subscribe((value) => seen.shown?.push(value));
  await settle();
  for (const id of ['c2', 'c1']) {
    await save(database, newChannel(database, id, { deleteAt: 9 }));
    await settle();
  }
  expect(seen).toEqual({ hidden: [true, false], shown: [true] });
});
