import type { ApiCategories, ApiCategory } from '@/types/category';
import type { GroupLabel } from './metrics';
import { getCategoriesOrderRoute, getCategoriesRoute, getCategoryRoute } from './paths';
import type { Requester } from './request';

export const categoryRoutes = (client: Requester) => ({
  getCategories: (userId: string, teamId: string, groupLabel?: GroupLabel) =>
    client.doFetch<ApiCategories>(getCategoriesRoute(userId, teamId), { method: 'get', groupLabel }),

  getCategoriesOrder: (userId: string, teamId: string) =>
    client.doFetch<string[]>(getCategoriesOrderRoute(userId, teamId), { method: 'get' }),

  getCategory: (userId: string, teamId: string, categoryId: string) =>
    client.doFetch<ApiCategory>(getCategoryRoute(userId, teamId, categoryId), { method: 'get' }),

  updateChannelCategories: (userId: string, teamId: string, categories: ApiCategory[]) =>
    client.doFetch<ApiCategory[]>(getCategoriesRoute(userId, teamId), { method: 'put', body: categories }),
});
