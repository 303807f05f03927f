import { VL_TABLES } from '@/constants/database';
import type { CategoryModel } from '@/database/models/category';
import type { CategoryChannelModel } from '@/database/models/category_channel';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { queryCategoriesByTeamIds } from '@/database/queries/category';
import type { ApiCategory } from '@/types/category';
import { makeCategoryChannelId } from '@/utils/channel/category';
import { logDebug } from '@/utils/log';
import type { ServerDataOperator } from './server_operator';

export const prepareCategories = (
  operator: ServerDataOperator,
  categories: ApiCategory[] | undefined,
): Promise<CategoryModel[]> => operator.handleCategories({ categories, prepareRecordsOnly: true });

/**
 * Prepares the places of the channels in their categories. Prepares none when one of the categories has no
 * `channel_ids`.
 */
export async function prepareCategoryChannels(
  operator: ServerDataOperator,
  categories: ApiCategory[] = [],
): Promise<CategoryChannelModel[]> {
  if (!categories.every(({ channel_ids }) => channel_ids)) return [];
  const categoryChannels = categories.flatMap(({ id, team_id, channel_ids }) =>
    channel_ids.map((channel_id, sort_order) => ({
      id: makeCategoryChannelId(team_id, channel_id),
      category_id: id,
      channel_id,
      sort_order,
    })),
  );
  return operator.handleCategoryChannels({ categoryChannels, prepareRecordsOnly: true });
}

/**
 * Prepares categories and the places of their channels. With `prune`, the given categories are all that their teams
 * have, and other stored ones are deleted. After a failure it resolves to an empty list.
 */
export async function prepareCategoriesAndCategoriesChannels(
  operator: ServerDataOperator,
  categories: ApiCategory[],
  { prune = false }: { prune?: boolean } = {},
): Promise<Model[]> {
  try {
    const prepared = await Promise.all([
      prepareCategories(operator, categories),
      prepareCategoryChannels(operator, categories),
    ]);
    return [...prepared.flat(), ...(prune ? await preparePruning(operator.database, categories) : [])];
  } catch (error) {
    logDebug('error while preparing categories and categories channels', error);
    return [];
  }
}

/**
 * Deletes the categories and places that the new set doesn't have. A place's id is made of team and channel, so that a
 * channel which has moved to another category keeps its place.
 */
async function preparePruning(database: Database, categories: ApiCategory[]): Promise<Model[]> {
  const listed = new Set(categories.map(({ id }) => id));
  const places = new Set(
    categories.flatMap(({ team_id, channel_ids }) => channel_ids.map((id) => makeCategoryChannelId(team_id, id))),
  );
  const stored = await queryCategoriesByTeamIds(
    database,
    categories.map(({ team_id }) => team_id),
  ).fetch();
  const storedPlaces = await database
    .get<CategoryChannelModel>(VL_TABLES.SERVER.CATEGORY_CHANNEL)
    .query(where('category_id', oneOf(stored.map(({ id }) => id))))
    .fetch();
  const obsolete = [...stored.filter(({ id }) => !listed.has(id)), ...storedPlaces.filter(({ id }) => !places.has(id))];
  return obsolete.map((record) => record.prepareDestroyPermanently());
}

export async function prepareDeleteCategory(category: CategoryModel): Promise<Model[]> {
  const places = await category.categoryChannels.fetch();
  return [category, ...places].map((record) => record.prepareDestroyPermanently());
}
