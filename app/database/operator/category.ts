import { VL_TABLES } from '@/constants/database';
import type { CategoryModel } from '@/database/models/category';
import type { CategoryChannelModel } from '@/database/models/category_channel';
import type { ApiCategory } from '@/types/category';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { getUniqueRawsBy, prepareBaseRecord, type TransformerArgs } from './records';

const { SERVER } = VL_TABLES;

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
      tableName: SERVER.CATEGORY,
      prepareRecordsOnly,
      shouldUpdate: shouldUpdateCategory,
    },
    'handleCategories',
  );
}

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
      tableName: SERVER.CATEGORY_CHANNEL,
      prepareRecordsOnly,
      shouldUpdate: (record: CategoryChannelModel, { category_id, sort_order }) =>
        record.categoryId !== category_id || record.sortOrder !== sort_order,
    },
    'handleCategoryChannels',
  );
}

/** A channel's place in one of a team's categories. */
export interface RawCategoryChannel {
  /** Made by `makeCategoryChannelId`, so that a channel has one place in each team. */
  id: string;
  category_id: string;
  channel_id: string;
  sort_order: number;
}

/** Whether the category is folded stays the device's own business. */
export const transformCategoryRecord = ({
  database,
  value,
}: TransformerArgs<CategoryModel, ApiCategory>): CategoryModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.CATEGORY,
    value,
    fieldsMapper: (category) => {
      const { raw, record } = value;
      if (!record && raw.id) category.id = raw.id;
      category.displayName = raw.display_name;
      category.sorting = raw.sorting || 'recent';
      category.sortOrder = raw.sort_order / 10;
      category.muted = raw.muted ?? false;
      category.type = raw.type;
      category.teamId = raw.team_id;
    },
  });

export const transformCategoryChannelRecord = ({
  database,
  value,
}: TransformerArgs<CategoryChannelModel, RawCategoryChannel>): CategoryChannelModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.CATEGORY_CHANNEL,
    value,
    fieldsMapper: (place) => {
      const { raw, record } = value;
      if (!record && raw.id) place.id = raw.id;
      place.channelId = raw.channel_id;
      place.categoryId = raw.category_id;
      place.sortOrder = raw.sort_order;
    },
  });
