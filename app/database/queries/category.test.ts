import { beforeEach, expect, test, vi } from 'vitest';
import {
  prepareCategoriesAndCategoriesChannels,
  prepareDeleteCategory,
} from '@/database/operator/category_preparation';
import { openTestOperator, settle } from '@/database/testing/test_database';
import type { ApiCategory } from '@/types/category';
import { getCategoryById, getIsChannelFavorited, observeIsChannelFavorited } from './category';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

const category = (id: string, channel_ids: string[], values: Partial<ApiCategory> = {}): ApiCategory => ({
  id,
  team_id: 't1',
  type: 'custom',
  display_name: id,
  sort_order: 30,
  muted: false,
  channel_ids,
  ...values,
});

async function store(categories: ApiCategory[], { prune = true }: { prune?: boolean } = {}) {
  const models = await prepareCategoriesAndCategoriesChannels(operator, categories, { prune });
  expect(new Set(models).size).toBe(models.length);
  await operator.batchRecords(models, 'store');
}

/** Lists the places as in "t1_c1 in x at 0". */
async function places() {
  const rows = await database.select('select * from CategoryChannel order by id');
  return rows.map(({ id, category_id, sort_order }) => `${id} in ${category_id} at ${sort_order}`);
}

const categoryIds = async () => (await database.select('select id from Category order by id')).map(({ id }) => id);

test('a category that is renamed elsewhere stays folded here; an equal one is left alone', async () => {
  await store([category('x', [])]);
  const stored = await getCategoryById(database, 'x');
  expect(stored).toMatchObject({ sortOrder: 3, sorting: 'recent', collapsed: false });
  await database.write(async () => {
    await stored?.update((row) => {
      row.collapsed = true;
    });
  }, 'fold');

  expect(
    await operator.handleCategories({
      categories: [category('x', [], { collapsed: false })],
      prepareRecordsOnly: true,
    }),
  ).toEqual([]);
  await store([category('x', [], { display_name: 'New' })]);
  expect(stored).toMatchObject({ displayName: 'New', collapsed: true });
  expect(await getCategoryById(database, 'unknown')).toBeUndefined();
});

test('what a whole set no longer lists goes, and a channel that has moved stands there once', async () => {
  await store([category('x', ['c2', 'c1']), category('y', ['c3']), category('z', ['c1'], { team_id: 't2' })]);
  expect(await places()).toEqual(['t1_c1 in x at 1', 't1_c2 in x at 0', 't1_c3 in y at 0', 't2_c1 in z at 0']);

  await store([category('y', ['c1'])], { prune: false });
  expect([await categoryIds(), (await places()).length]).toEqual([['x', 'y', 'z'], 4]);
  await store([]);
  await store([category('y', ['c2', 'c1'])]);
  expect(await categoryIds()).toEqual(['y', 'z']);
  expect(await places()).toEqual(['t1_c1 in y at 1', 't1_c2 in y at 0', 't2_c1 in z at 0']);
});

test('half a set is not stored', async () => {
  const broken: ApiCategory = JSON.parse(JSON.stringify({ ...category('x', []), channel_ids: undefined }));
  await store([category('y', ['c1']), broken]);
  expect(await categoryIds()).toEqual([]);
});

test('a channel is a favourite in the team whose favourites hold it', async () => {
  const seen: boolean[] = [];
  observeIsChannelFavorited(database, 't1', 'c1').subscribe((isFavorite) => seen.push(isFavorite));
  await settle();
  await store([category('f', ['c1'], { type: 'favorites' }), category('x', ['c2'])]);
  expect(await getIsChannelFavorited(database, 't1', 'c1')).toBe(true);
  expect(await getIsChannelFavorited(database, 't1', 'c2')).toBe(false);
  expect(await getIsChannelFavorited(database, 't2', 'c1')).toBe(false);
  await settle();
  await store([category('f', [], { type: 'favorites' }), category('x', ['c2', 'c1'])]);
  await settle();
  expect(seen).toEqual([false, true, false]);
});

test('a category is deleted with its places', async () => {
  await store([category('x', ['c1']), category('y', ['c2'])]);
  const stored = await getCategoryById(database, 'x');
  const models = stored ? await prepareDeleteCategory(stored) : [];
  expect(models[0]).toBe(stored);
  await operator.batchRecords(models, 'delete');
  expect([await categoryIds(), await places()]).toEqual([['y'], ['t1_c2 in y at 0']]);
});
