/*
 * Brings categories, and the records that place channels in them, into the local database. Both
 * handlers answer empty input with an empty result, reduce the raw records to one per id and leave
 * the matching with stored rows to `handleRecords`, along with a test that tells whether a row
 * differs. By default they only prepare the models, so the caller has to batch them.
 */
import { VL_TABLES } from '@/constants/database';
import type { CategoryModel } from '@/database/models/category';
import type { CategoryChannelModel } from '@/database/models/category_channel';
import type { BaseDataOperator } from '@/database/operator/base_operator';
import { getUniqueRawsBy } from '@/database/operator/records';
import {
  type RawCategoryChannel,
  transformCategoryChannelRecord,
  transformCategoryRecord,
} from '@/database/operator/transformers/category';
import type { ApiCategory } from '@/types/category';
import { isEmptyInput } from './empty_input';

interface HandleCategories {
  categories: ApiCategory[] | undefined;
  prepareRecordsOnly?: boolean;
}

interface HandleCategoryChannels {
  categoryChannels: RawCategoryChannel[] | undefined;
  prepareRecordsOnly?: boolean;
}

export async function handleCategories(
  operator: BaseDataOperator,
  { categories, prepareRecordsOnly = true }: HandleCategories,
): Promise<CategoryModel[]> {
  if (isEmptyInput(categories, 'categories', 'handleCategories method')) return [];
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformCategoryRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: categories, key: 'id' }),
      tableName: VL_TABLES.SERVER.CATEGORY,
      prepareRecordsOnly,
      shouldUpdate: shouldUpdateCategory,
    },
    'handleCategories',
  );
}

/**
 * The stored order is held against a tenth of the raw one, so a raw 20 matches a stored 2, and a
 * missing or empty `sorting` counts as `recent`. `transformCategoryRecord` has to convert alike,
 * or unchanged categories would be updated each time. A difference in a field that isn't compared
 * here doesn't lead to an update.
 */
const shouldUpdateCategory = (record: CategoryModel, raw: ApiCategory): boolean =>
  record.displayName !== raw.display_name ||
  record.muted !== raw.muted ||
  record.sortOrder !== raw.sort_order / 10 ||
  record.sorting !== (raw.sorting || 'recent') ||
  record.teamId !== raw.team_id ||
  record.type !== raw.type;

export async function handleCategoryChannels(
  operator: BaseDataOperator,
  { categoryChannels, prepareRecordsOnly = true }: HandleCategoryChannels,
): Promise<CategoryChannelModel[]> {
  if (isEmptyInput(categoryChannels, 'categoryChannels', 'handleCategoryChannels method')) return [];
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformCategoryChannelRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: categoryChannels, key: 'id' }),
      tableName: VL_TABLES.SERVER.CATEGORY_CHANNEL,
      prepareRecordsOnly,
      // Holds when the channel has moved to another category or to another place in it. The order
      // is compared as it stands, without the division used for categories.
      shouldUpdate: (record: CategoryChannelModel, { category_id, sort_order }) =>
        record.categoryId !== category_id || record.sortOrder !== sort_order,
    },
    'handleCategoryChannels',
  );
}
