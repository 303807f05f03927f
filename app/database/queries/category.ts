/** The categories that group each team's channels in the channel list. */
import { distinctUntilChanged, map, type Observable } from 'rxjs';
import { Categories } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { CategoryModel } from '@/database/models/category';
import type { CategoryChannelModel } from '@/database/models/category_channel';
import { on, oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { makeCategoryChannelId } from '@/utils/channel/category';
import { findRow } from './shared';

const { CATEGORY, CATEGORY_CHANNEL } = VL_TABLES.SERVER;

const categoryRows = (database: Database) => database.get<CategoryModel>(CATEGORY);
const placeRows = (database: Database) => database.get<CategoryChannelModel>(CATEGORY_CHANNEL);

export const getCategoryById = (database: Database, categoryId: string): Promise<CategoryModel | undefined> =>
  findRow(categoryRows(database), categoryId);

export const queryCategoriesById = (database: Database, categoryIds: readonly string[]) =>
  categoryRows(database).query(where('id', oneOf(categoryIds)));

export const queryCategoriesByTeamIds = (database: Database, teamIds: readonly string[]) =>
  categoryRows(database).query(where('team_id', oneOf(teamIds)));

/** The channel's place in each team's categories. A direct message has one in every team. */
export const queryCategoryChannelsByChannelId = (database: Database, channelId: string) =>
  placeRows(database).query(where('channel_id', channelId));

export const queryChannelCategory = (database: Database, teamId: string, channelId: string) =>
  categoryRows(database).query(on(CATEGORY_CHANNEL, where('id', makeCategoryChannelId(teamId, channelId))));

export const getChannelCategory = async (
  database: Database,
  teamId: string,
  channelId: string,
): Promise<CategoryModel | undefined> => (await queryChannelCategory(database, teamId, channelId).fetch())[0];

const isFavorites = (category?: CategoryModel) => category?.type === Categories.FAVORITES_CATEGORY;

export const getIsChannelFavorited = async (database: Database, teamId: string, channelId: string): Promise<boolean> =>
  isFavorites(await getChannelCategory(database, teamId, channelId));

export const observeIsChannelFavorited = (database: Database, teamId: string, channelId: string): Observable<boolean> =>
  queryChannelCategory(database, teamId, channelId)
    .observe()
    .pipe(
      map(([category]) => isFavorites(category)),
      distinctUntilChanged(),
    );
