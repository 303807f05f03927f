/*
 * Stores categories and the places of channels in them through `handleRecords`, one entry per id.
 * Neither handler passes a `shouldUpdate`, so no timestamp is compared here. The transformers at
 * the end map raw fields to row fields, with defaults for some that a category may lack. The
 * places come as a separate list, so a caller that wants both has to call both handlers.
 */
import { VL_TABLES } from '@/constants/database';
import type { CategoryModel } from '@/database/models/category';
import type { CategoryChannelModel } from '@/database/models/category_channel';
import type { ApiCategory } from '@/types/category';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { getUniqueRawsBy, transformerOf } from './records';

const { SERVER } = VL_TABLES;

interface HandleCategories {
  categories: ApiCategory[] | undefined;
  prepareRecordsOnly: boolean;
}

interface HandleCategoryChannels {
  categoryChannels: RawCategoryChannel[] | undefined;
  prepareRecordsOnly: boolean;
}

export async function handleCategories(
  operator: BaseDataOperator,
  { categories, prepareRecordsOnly }: HandleCategories,
): Promise<CategoryModel[]> {
  if (isEmptyInput(categories, 'categories', 'handleCategories method')) return [];
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformCategoryRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: categories, key: 'id' }),
      prepareRecordsOnly,
    },
    'handleCategories',
  );
}

export async function handleCategoryChannels(
  operator: BaseDataOperator,
  { categoryChannels, prepareRecordsOnly }: HandleCategoryChannels,
): Promise<CategoryChannelModel[]> {
  if (isEmptyInput(categoryChannels, 'categoryChannels', 'handleCategoryChannels method')) return [];
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformCategoryChannelRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: categoryChannels, key: 'id' }),
      prepareRecordsOnly,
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
  /**
   * The channel's index in the category's `channel_ids`, starting at 0.
   */
  sort_order: number;
}

/** Doesn't set `collapsed`, which only the device knows. */
export const transformCategoryRecord = transformerOf<CategoryModel, ApiCategory>(SERVER.CATEGORY, (category, raw) => {
  category.displayName = raw.display_name;
  // An empty string falls back to 'recent' too, whereas `muted` below replaces just null and
  // undefined.
  category.sorting = raw.sorting || 'recent';
  // A raw value of 20 is stored as 2, and 15 as 1.5. Places, in contrast, keep their index
  // undivided.
  category.sortOrder = raw.sort_order / 10;
  category.muted = raw.muted ?? false;
  category.type = raw.type;
  category.teamId = raw.team_id;
});

export const transformCategoryChannelRecord = transformerOf<CategoryChannelModel, RawCategoryChannel>(
  SERVER.CATEGORY_CHANNEL,
  (place, raw) => {
    place.channelId = raw.channel_id;
    // Assigned on update as well: when a channel moves to another category, its row keeps the id,
    // and this line is what moves it.
    place.categoryId = raw.category_id;
    place.sortOrder = raw.sort_order;
  },
);
