import { expect, test } from 'vitest';
import { ids, newChannel, newRecord, openTestDatabase, save, settle } from '@/database/testing/test_database';
import type { CategoryModel } from './category';
import type { CategoryChannelModel } from './category_channel';
import type { MyChannelModel } from './my_channel';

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

test("a category's channels are those that the user is in, and archived ones don't show", async () => {
  const database = await openTestDatabase();
  const category = newRecord<CategoryModel>(database, 'Category', { id: 'g1' });
  const channels = ['c1', 'c2', 'left', 'other'].map((id) => newChannel(database, id, { deleteAt: 5 }));
  const places = channels.map(({ id }, at) =>
    newRecord<CategoryChannelModel>(database, 'CategoryChannel', {
      id: `t1_${id}`,
      categoryId: id === 'other' ? 'g2' : 'g1',
      channelId: id,
      sortOrder: -at,
    }),
  );
  const mine = ['c1', 'c2', 'other'].map((id, lastPostAt) =>
    newRecord<MyChannelModel>(database, 'MyChannel', { id, lastPostAt }),
  );
  await save(database, category, ...channels, ...places, ...mine);
  expect((await category.channels.fetchIds()).toSorted()).toEqual(['c1', 'c2']);
  expect(ids(await category.myChannels.fetch())).toBe('c2 c1');
  expect(ids(await category.categoryChannelsBySortOrder.fetch())).toBe('t1_c2 t1_c1');

  const shown = [false, true].map((showArchived) => {
    const seen: boolean[] = [];
    category.observeHasChannels(showArchived, 'c1').subscribe((hasChannels) => seen.push(hasChannels));
    return seen;
  });
  await settle();
  for (const channel of channels.slice(0, 2)) {
    await database.write(() => channel.update((row) => Object.assign(row, { deleteAt: 0 })), 'restore');
    await settle();
  }
  expect(shown).toEqual([[false, true], [true]]);
  await database.delete();
});
