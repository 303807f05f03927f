import type { ApiSuccess } from '@/types/system';
import type { ApiThread, ApiThreads } from '@/types/thread';
import { isMinimumServerVersion } from '@/utils/server/version';
import { buildQueryString } from '@/utils/url/query_string';
import { invalidResponse } from './client_error';
import { PER_PAGE_DEFAULT } from './constants';
import type { GroupLabel } from './metrics';
import { getThreadRoute, getThreadsRoute } from './paths';
import type { Requester } from './request';
import { segment } from './segment';

export interface ThreadsFilter {
  /** Only threads that were last answered before this one. */
  before?: string;
  /** Only threads that were last answered after this one. */
  after?: string;
  perPage?: number;
  /** Include deleted threads. */
  deleted?: boolean;
  unread?: boolean;
  /** Only what has changed since that time. */
  since?: number;
  /** Without the threads of direct and group messages. */
  excludeDirect?: boolean;
}

interface GetThreadsOptions extends ThreadsFilter {
  /** Asks how many threads there are, without a list of them. */
  totalsOnly?: boolean;
  serverVersion?: string;
  groupLabel?: GroupLabel;
}

export const threadRoutes = (client: Requester) => ({
  /** Fails without a list, as `doFetchList` does. Only `null` is an empty one. */
  async getThreads(
    userId: string,
    teamId: string,
    {
      before = '',
      after = '',
      perPage = PER_PAGE_DEFAULT,
      deleted = false,
      unread = false,
      since = 0,
      totalsOnly = false,
      serverVersion = '',
      excludeDirect = false,
      groupLabel,
    }: GetThreadsOptions = {},
  ) {
    const wanted = { extended: 'true', before, after, deleted, unread, since, totalsOnly, excludeDirect };
    const size = isMinimumServerVersion(serverVersion, 6, 0) ? { per_page: perPage } : { pageSize: perPage };
    const url = `${getThreadsRoute(userId, teamId)}${buildQueryString({ ...wanted, ...size })}`;
    const answer = await client.doFetch<ApiThreads>(url, { method: 'get', groupLabel });
    if (answer.threads !== null && !Array.isArray(answer.threads)) throw invalidResponse(client.apiClient.baseUrl, url);
    return answer;
  },

  /** With `extended`, the participants come as whole users, and otherwise as their ids. */
  getThread: (
    userId: string,
    teamId: string,
    { threadId, extended = true }: { threadId: string; extended?: boolean },
  ) =>
    client.doFetch<ApiThread>(`${getThreadRoute(userId, teamId, threadId)}${buildQueryString({ extended })}`, {
      method: 'get',
    }),

  markThreadAsRead: (
    userId: string,
    teamId: string,
    { threadId, timestamp }: { threadId: string; timestamp: number },
  ) =>
    client.doFetch<ApiThread>(`${getThreadRoute(userId, teamId, threadId)}/read/${timestamp}`, {
      method: 'put',
      body: {},
    }),

  markThreadAsUnread: (userId: string, teamId: string, { threadId, postId }: { threadId: string; postId: string }) =>
    client.doFetch<ApiThread>(`${getThreadRoute(userId, teamId, threadId)}/set_unread/${segment(postId)}`, {
      method: 'post',
    }),

  updateTeamThreadsAsRead: (userId: string, teamId: string) =>
    client.doFetch<ApiSuccess>(`${getThreadsRoute(userId, teamId)}/read`, { method: 'put', body: {} }),

  updateThreadFollow: (
    userId: string,
    teamId: string,
    { threadId, following }: { threadId: string; following: boolean },
  ) =>
    client.doFetch<ApiSuccess>(`${getThreadRoute(userId, teamId, threadId)}/following`, {
      method: following ? 'put' : 'delete',
      body: {},
    }),
});
