/*
 * Fetches the server's terms of service and sends the current user's answer to them.
 */
import { API_PATH } from '@/constants/api';
import type { ApiSuccess, ApiTermsOfService } from '@/types/system';
import { getUserRoute } from './paths';
import type { Requester } from './request';

export const termsRoutes = (client: Requester) => ({
  // A refusal goes the same way as a consent, with `accepted: false` in the body.
  updateMyTermsOfServiceStatus: (termsOfServiceId: string, { accepted }: { accepted: boolean }) =>
    client.doFetch<ApiSuccess>(`${getUserRoute('me')}/terms_of_service`, {
      method: 'post',
      body: { termsOfServiceId, accepted },
    }),

  getTermsOfService: () => client.doFetch<ApiTermsOfService>(`${API_PATH}/terms_of_service`, { method: 'get' }),
});
