import type { ApiPreference } from '@/types/preference';
import type { ApiSuccess } from '@/types/system';
import type { GroupLabel } from './metrics';
import { getPreferencesRoute } from './paths';
import type { Requester } from './request';

export const preferenceRoutes = (client: Requester) => ({
  savePreferences: (userId: string, preferences: ApiPreference[], groupLabel?: GroupLabel) =>
    client.doFetch<ApiSuccess>(getPreferencesRoute(userId), { method: 'put', body: preferences, groupLabel }),

  /** Some servers write an empty list as `null`. */
  async getMyPreferences(groupLabel?: GroupLabel) {
    const options = { method: 'get', groupLabel };
    const route = getPreferencesRoute('me');
    const { data } = await client.doFetch<ApiPreference[] | null>(route, options, { returnDataOnly: false });
    return data ?? [];
  },

  deletePreferences: (userId: string, preferences: ApiPreference[]) =>
    client.doFetch<ApiSuccess>(`${getPreferencesRoute(userId)}/delete`, { method: 'post', body: preferences }),
});
