import { General } from '@/constants/general';
import type { ApiPost } from '@/types/post';
import { getPluginRoute } from './paths';
import type { Requester } from './request';

export const npsRoutes = (client: Requester) => ({
  /** Gives the post in which the server asks what the user thinks. */
  npsGiveFeedbackAction: () =>
    client.doFetch<ApiPost>(`${getPluginRoute(General.NPS_PLUGIN_ID)}/api/v1/give_feedback`, { method: 'post' }),
});
