import type { ApiCategory } from '@/types/category';
import type { GroupLabel } from './metrics';
import { getCategoriesOrderRoute, getCategoriesRoute, getCategoryRoute } from './paths';
import type { Requester } from './request';

export const categoryRoutes = (client: Requester) => ({
  getCategories: async (userId: string, teamId: string, groupLabel?: GroupLabel) => {
    const options = { method: 'get', groupLabel };
    const categories = await client.doFetchList<ApiCategory>(getCategoriesRoute(userId, teamId), options, 'categories');
    return categories.map(withChannelIds);
  },

  /** The ids of the categories, in the order of the channel list. */
  getCategoriesOrder: (userId: string, teamId: string) =>
    client.doFetchList<string>(getCategoriesOrderRoute(userId, teamId), { method: 'get' }),

  getCategory: async (userId: string, teamId: string, categoryId: string) =>
    withChannelIds(await client.doFetch<ApiCategory>(getCategoryRoute(userId, teamId, categoryId), { method: 'get' })),

  updateChannelCategories: (userId: string, teamId: string, categories: ApiCategory[]) =>
    client.doFetchList<ApiCategory>(getCategoriesRoute(userId, teamId), { method: 'put', body: categories }),
});

/** For a category in an answer or an event: the list of an empty one may be `null` or missing. */
export const withChannelIds = (category: ApiCategory): ApiCategory =>
  Array.isArray(category.channel_ids) ? category : { ...category, channel_ids: [] };
