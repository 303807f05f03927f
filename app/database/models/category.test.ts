import { expect, test } from 'vitest';
import { newRecord, openTestDatabase, save } from '@/database/testing/test_database';
import type { CategoryModel } from './category';
import type { CategoryChannelModel } from './category_channel';

test("a category goes back to the server with all its channels and the server's sort order", async () => {
  const database = await openTestDatabase();
  const category = newRecord<CategoryModel>(database, 'Category', { id: 'g1', type: 'favorites', sortOrder: 2.3 });
  const place = (channelId: string, sortOrder: number, categoryId = 'g1') =>
    newRecord<CategoryChannelModel>(database, 'CategoryChannel', { id: channelId, categoryId, channelId, sortOrder });
  await save(database, category, place('c1', 2), place('c2', 0), place('left', 1), place('other', 0, 'g2'));
  expect(await category.toCategoryWithChannels()).toMatchObject({
    type: 'favorites',
    sort_order: 23,
    channel_ids: ['c2', 'left', 'c1'],
  });
  await database.delete();
});
