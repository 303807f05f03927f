/*
 * Reads the custom profile attribute fields and one user's values for them, and changes values,
 * each with a single request through `Requester`.
 */
import type { ApiProfileAttributeField, ApiProfileAttributeValues } from '@/types/profile_attribute';
import { getCustomProfileAttributesRoute, getUserCustomProfileAttributesRoute } from './paths';
import type { Requester } from './request';

export const profileAttributeRoutes = (client: Requester) => ({
  getCustomProfileAttributeFields: () =>
    client.doFetchList<ApiProfileAttributeField>(`${getCustomProfileAttributesRoute()}/fields`, { method: 'get' }),

  getCustomProfileAttributeValues: (userId: string) =>
    client.doFetch<ApiProfileAttributeValues>(getUserCustomProfileAttributesRoute(userId), { method: 'get' }),

  // The path has no user id, unlike that of the read above, so the caller can't choose whose
  // values change.
  updateCustomProfileAttributeValues: (values: ApiProfileAttributeValues) =>
    client.doFetch<ApiProfileAttributeValues>(`${getCustomProfileAttributesRoute()}/values`, {
      method: 'patch',
      body: values,
    }),
});
