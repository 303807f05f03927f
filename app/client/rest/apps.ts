/*
 * Sends the requests for apps through the server's proxy route: one runs a call, the other lists
 * the bindings for a place in the app. Both name the client as mobile, the first in the call's
 * context and the second in the query. In the context, the fields added here replace any of the
 * same name from the caller.
 */
import type { AppBinding, AppCallRequest, AppCallResponse } from '@/types/app';
import { buildQueryString } from '@/utils/url/query_string';
import type { GroupLabel } from './metrics';
import { getAppsProxyRoute } from './paths';
import type { Requester } from './request';

/**
 * In snake case because the shorthand properties below turn this name into the field that is sent.
 */
const user_agent = 'mobile';

interface GetAppsBindingsOptions {
  userId?: string;
  channelId?: string;
  teamId?: string;
  groupLabel?: GroupLabel;
}

export const appsRoutes = (client: Requester) => ({
  /** `trackAsSubmit` is true when a person sends a form or a command, and false when the app itself asks for a form. */
  executeAppCall: (call: AppCallRequest, { trackAsSubmit }: { trackAsSubmit: boolean }) =>
    client.doFetch<AppCallResponse>(`${getAppsProxyRoute()}/api/v1/call`, {
      method: 'post',
      body: { ...call, context: { ...call.context, user_agent, track_as_submit: trackAsSubmit } },
    }),

  getAppsBindings: ({ userId, channelId, teamId, groupLabel }: GetAppsBindingsOptions = {}) => {
    const query = buildQueryString({ user_id: userId, channel_id: channelId, team_id: teamId, user_agent });
    const url = `${getAppsProxyRoute()}/api/v1/bindings${query}`;
    return client.doFetchList<AppBinding>(url, { method: 'get', groupLabel });
  },
});
