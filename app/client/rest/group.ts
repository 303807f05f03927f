import { API_PATH } from '@/constants/api';
import type { ApiGroup } from '@/types/group';
import { buildQueryString } from '@/utils/url/query_string';
import { PER_PAGE_DEFAULT } from './constants';
import type { GroupLabel } from './metrics';
import { getChannelRoute, getTeamRoute, getUserRoute } from './paths';
import type { Requester } from './request';

interface GroupSearch {
  query?: string;
  filterAllowReference?: boolean;
  page?: number;
  perPage?: number;
  since?: number;
  includeMemberCount?: boolean;
}

interface AssociatedOptions {
  /** Only groups that can be mentioned. */
  filterAllowReference?: boolean;
  groupLabel?: GroupLabel;
}

export const groupRoutes = (client: Requester) => ({
  getGroups: ({
    query: q = '',
    filterAllowReference: filter_allow_reference = true,
    page = 0,
    perPage: per_page = PER_PAGE_DEFAULT,
    since = 0,
    includeMemberCount: include_member_count = false,
  }: GroupSearch) => {
    const query = { q, filter_allow_reference, page, per_page, since, include_member_count };
    return client.doFetchList<ApiGroup>(`${API_PATH}/groups${buildQueryString(query)}`, { method: 'get' });
  },

  getAllGroupsAssociatedToChannel: (
    channelId: string,
    { filterAllowReference = false, groupLabel }: AssociatedOptions = {},
  ) => {
    const query = { paginate: false, filter_allow_reference: filterAllowReference, include_member_count: true };
    const url = `${getChannelRoute(channelId)}/groups${buildQueryString(query)}`;
    return client.doFetchList<ApiGroup>(url, { method: 'get', groupLabel }, 'groups');
  },

  getAllGroupsAssociatedToTeam: (
    teamId: string,
    { filterAllowReference = false }: { filterAllowReference?: boolean } = {},
  ) =>
    client.doFetchList<ApiGroup>(
      `${getTeamRoute(teamId)}/groups${associated(filterAllowReference)}`,
      { method: 'get' },
      'groups',
    ),

  getAllGroupsAssociatedToMembership: (
    userId: string,
    { filterAllowReference = false, groupLabel }: AssociatedOptions = {},
  ) =>
    client.doFetchList<ApiGroup>(`${getUserRoute(userId)}/groups${associated(filterAllowReference)}`, {
      method: 'get',
      groupLabel,
    }),
});

const associated = (filter_allow_reference: boolean) => buildQueryString({ paginate: false, filter_allow_reference });
