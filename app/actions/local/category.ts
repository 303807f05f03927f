/** Changes the stored categories of the channel list. The server isn't told. */
import { attemptLocally } from '@/actions/attempt';
import { Categories } from '@/constants';
import type { CategoryModel } from '@/database/models/category';
import type { CategoryChannelModel } from '@/database/models/category_channel';
import type { ChannelModel } from '@/database/models/channel';
import type { Database } from '@/database/objects/database';
import {
  prepareCategoriesAndCategoriesChannels,
  prepareCategoryChannels,
} from '@/database/operator/category_preparation';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import {
  getCategoryById,
  queryCategoriesByTeamIds,
  queryCategoryChannelsByChannelId,
} from '@/database/queries/category';
import { getCurrentUserId } from '@/database/queries/system';
import { queryMyTeams } from '@/database/queries/team';
import type { ApiCategory } from '@/types/category';
import type { ApiChannel } from '@/types/channel';
import { makeCategoryChannelId } from '@/utils/channel/category';
import { isDMorGM } from '@/utils/channel/channel';
import { logError } from '@/utils/log';

type AnyChannel = Pick<ApiChannel, 'id' | 'type' | 'team_id'> | Pick<ChannelModel, 'id' | 'type' | 'teamId'>;

const { CHANNELS_CATEGORY, DMS_CATEGORY } = Categories;

/**
 * Prepares a new channel's place at the top of its team's default category or, for a direct or group message, of every
 * team's category for these. In a team where the channel already has a category, it stays there.
 */
export async function prepareInDefaultCategory(
  operator: ServerDataOperator,
  channel: AnyChannel,
): Promise<CategoryChannelModel[]> {
  const { database } = operator;
  if (!(await getCurrentUserId(database))) return [];
  const defaults = isDMorGM(channel)
    ? await findCategories(database, await queryMyTeams(database).fetchIds(), DMS_CATEGORY)
    : await findCategories(database, ['teamId' in channel ? channel.teamId : channel.team_id], CHANNELS_CATEGORY);
  const places = new Set(await queryCategoryChannelsByChannelId(database, channel.id).fetchIds());
  const missing = defaults.filter(({ teamId }) => !places.has(makeCategoryChannelId(teamId, channel.id)));
  const categories = await Promise.all(missing.map((category) => withFirst(category, channel.id)));
  return prepareCategoryChannels(operator, categories);
}

/** Stores a new channel's place, as `prepareInDefaultCategory` describes it. @public */
export const addChannelToDefaultCategory = (serverUrl: string, channel: AnyChannel) =>
  attemptLocally('Failed to add channel to default category', serverUrl, async ({ database, operator }) => {
    if (!(await getCurrentUserId(database))) return { error: new Error('no current user id') };
    const models = await prepareInDefaultCategory(operator, channel);
    await operator.batchRecords(models, 'addChannelToDefaultCategory');
    return { models };
  });

/** Prepares that a group message, which has become a private channel, moves to the channels of its team. */
export async function prepareConvertedGMCategories(
  operator: ServerDataOperator,
  channelId: string,
  teamId: string,
): Promise<CategoryChannelModel[]> {
  const { database } = operator;
  const [category] = await findCategories(database, [teamId], CHANNELS_CATEGORY);
  if (!category) {
    logError(NO_DEFAULT_CATEGORY);
    return [];
  }
  const places = await queryCategoryChannelsByChannelId(database, channelId).fetch();
  const elsewhere = places.filter(({ id }) => id !== makeCategoryChannelId(teamId, channelId));
  return [
    ...elsewhere.map((place) => place.prepareDestroyPermanently()),
    ...(await prepareCategoryChannels(operator, [await withFirst(category, channelId)])),
  ];
}

/** Stores a converted group message's place, as `prepareConvertedGMCategories` prepares it. @public */
export const handleConvertedGMCategories = (serverUrl: string, channelId: string, teamId: string) =>
  attemptLocally(
    'Failed to handle category update for GM converted to channel',
    serverUrl,
    async ({ database, operator }) => {
      const hasDefault = (await findCategories(database, [teamId], CHANNELS_CATEGORY)).length > 0;
      if (!hasDefault) throw new Error(NO_DEFAULT_CATEGORY);
      const models = await prepareConvertedGMCategories(operator, channelId, teamId);
      await operator.batchRecords(models, 'handleConvertedGMCategories');
      return { models };
    },
  );

const NO_DEFAULT_CATEGORY = 'Failed to find default category when handling category of converted GM';

/** Stores categories. With `prune`, they must be all that their teams have, since other stored ones are deleted. */
export const storeCategories = (
  serverUrl: string,
  categories: ApiCategory[],
  { prune = false }: { prune?: boolean } = {},
) =>
  attemptLocally('FAILED TO STORE CATEGORIES', serverUrl, async ({ operator }) => {
    const models = await prepareCategoriesAndCategoriesChannels(operator, categories, { prune });
    await operator.batchRecords(models, 'storeCategories');
    return { models };
  });

/** Deletes the category but not its channels' places, which change when the server sends the new ones. */
export const deleteCategory = (serverUrl: string, categoryId: string) =>
  attemptLocally(`FAILED TO DELETE CATEGORY ${categoryId}`, serverUrl, async ({ database, operator }) => {
    const category = await getCategoryById(database, categoryId);
    if (category) await operator.batchRecords([category.prepareDestroyPermanently()], 'deleteCategory');
    return { category };
  });

/** Folds or unfolds a category on this device only. */
export const toggleCollapseCategory = (serverUrl: string, categoryId: string) =>
  attemptLocally(`FAILED TO COLLAPSE CATEGORY ${categoryId}`, serverUrl, async ({ database, operator }) => {
    const category = await getCategoryById(database, categoryId);
    category?.prepareUpdate((row) => {
      row.collapsed = !row.collapsed;
    });
    if (category) await operator.batchRecords([category], 'toggleCollapseCategory');
    return { category };
  });

async function findCategories(database: Database, teamIds: string[], type: ApiCategory['type']) {
  const categories = await queryCategoriesByTeamIds(database, teamIds).fetch();
  return categories.filter((category) => category.type === type);
}

/** Gives the category in the server's format, with the channel moved to the top. */
async function withFirst(category: CategoryModel, channelId: string): Promise<ApiCategory> {
  const stored = await withoutChannel(category, channelId);
  return { ...stored, channel_ids: [channelId, ...stored.channel_ids] };
}

/** Gives the category in the server's format, without the channel. */
async function withoutChannel(category: CategoryModel, channelId: string): Promise<ApiCategory> {
  const stored = await category.toCategoryWithChannels();
  return { ...stored, channel_ids: stored.channel_ids.filter((id) => id !== channelId) };
}
