/*
 * Reads, saves and deletes a user's preferences through the given `Requester`, with the list to
 * save or delete sent as the request body.
 */
import type { ApiPreference } from '@/types/preference';
import type { ApiSuccess } from '@/types/system';
import type { GroupLabel } from './metrics';
import { getPreferencesRoute } from './paths';
import type { Requester } from './request';

export const preferenceRoutes = (client: Requester) => ({
  savePreferences: (userId: string, preferences: ApiPreference[], groupLabel?: GroupLabel) =>
    client.doFetch<ApiSuccess>(getPreferencesRoute(userId), { method: 'put', body: preferences, groupLabel }),

  getMyPreferences: (groupLabel?: GroupLabel) =>
    client.doFetchList<ApiPreference>(getPreferencesRoute('me'), { method: 'get', groupLabel }),

  // The preferences to remove travel in the body of a POST, where `savePreferences` sends its list
  // with PUT.
  deletePreferences: (userId: string, preferences: ApiPreference[]) =>
    client.doFetch<ApiSuccess>(`${getPreferencesRoute(userId)}/delete`, { method: 'post', body: preferences }),
});
