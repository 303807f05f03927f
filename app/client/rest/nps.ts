import { General } from '@/constants/general';
import type { ApiPost } from '@/types/post';
import { getPluginRoute } from './paths';
import type { Requester } from './request';

export const npsRoutes = (client: Requester) => ({
  /** Resolves to the post in which the server asks for the user's opinion. */
  npsGiveFeedbackAction: () =>
    client.doFetch<ApiPost>(`${getPluginRoute(General.NPS_PLUGIN_ID)}/api/v1/give_feedback`, { method: 'post' }),
});
