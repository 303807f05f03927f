import type { AppBinding, AppCallRequest, AppCallResponse } from '@/types/app';
import { buildQueryString } from '@/utils/url/query_string';
import type { GroupLabel } from './metrics';
import { getAppsProxyRoute } from './paths';
import type { Requester } from './request';

const user_agent = 'mobile';

export const appsRoutes = (client: Requester) => ({
  /** `trackAsSubmit`: whether a person sends a form or a command, rather than the app asking for one. */
  executeAppCall: (call: AppCallRequest, trackAsSubmit: boolean) =>
    client.doFetch<AppCallResponse>(`${getAppsProxyRoute()}/api/v1/call`, {
      method: 'post',
      body: { ...call, context: { ...call.context, user_agent, track_as_submit: trackAsSubmit } },
    }),

  getAppsBindings: (user_id?: string, channel_id?: string, team_id?: string, groupLabel?: GroupLabel) =>
    client.doFetch<AppBinding[]>(
      `${getAppsProxyRoute()}/api/v1/bindings${buildQueryString({ user_id, channel_id, team_id, user_agent })}`,
      { method: 'get', groupLabel },
    ),
});
