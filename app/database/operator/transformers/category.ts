/*
 * Prepares the rows for categories and for the places of channels in them. A place points to its
 * category by `categoryId` and has one id for each channel and team, so moving a channel within
 * its team can rewrite that field in the same row. In both tables the raw id is used for new rows
 * only.
 */
import { VL_TABLES } from '@/constants/database';
import type { CategoryModel } from '@/database/models/category';
import type { CategoryChannelModel } from '@/database/models/category_channel';
import { prepareBaseRecord, type TransformerArgs } from '@/database/operator/records';
import type { ApiCategory } from '@/types/category';

const { SERVER } = VL_TABLES;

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
      // An empty string gives 'recent' too, not just a missing value.
      category.sorting = raw.sorting || 'recent';
      // Scaled down without rounding: 20 is stored as 2, and 15 as 1.5.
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
      // Taken as it is, without the division that a category's order gets.
      place.sortOrder = raw.sort_order;
    },
  });
