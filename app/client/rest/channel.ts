import type {
  ApiChannel,
  ApiChannelMemberCountByGroup,
  ApiChannelMembership,
  ApiChannelNotifyProps,
  ApiChannelPage,
  ApiChannelStats,
} from '@/types/channel';
import type { ApiSuccess } from '@/types/system';
import type { ApiTeam } from '@/types/team';
import { buildQueryString } from '@/utils/url/query_string';
import { type PageOptions, PER_PAGE_DEFAULT } from './constants';
import type { GroupLabel } from './metrics';
import {
  getChannelMemberRoute,
  getChannelMembersRoute,
  getChannelRoute,
  getChannelsRoute,
  getSharedChannelsRoute,
  getTeamNameRoute,
  getTeamRoute,
  getUserRoute,
} from './paths';
import type { Requester } from './request';
import { queryValue, segment } from './segment';

interface GetAllChannelsOptions extends PageOptions {
  /** Leaves out the channels that belong to this group. */
  notAssociatedToGroup?: string;
  /** Leaves out the channels that everybody in a team belongs to. */
  excludeDefaultChannels?: boolean;
}

interface MyChannelsOptions {
  lastDeleteAt?: number;
  includeDeleted?: boolean;
  groupLabel?: GroupLabel;
}

interface ByNameOptions {
  includeDeleted?: boolean;
}

export const channelRoutes = (client: Requester) => ({
  getAllChannels: allChannels(client),

  getAllChannelsFromAllTeams: ({ lastDeleteAt, includeDeleted, groupLabel }: MyChannelsOptions = {}) => {
    const query = buildQueryString({ last_delete_at: lastDeleteAt, include_deleted: includeDeleted });
    return client.doFetchList<ApiChannel>(`${getUserRoute('me')}/channels${query}`, { method: 'get', groupLabel });
  },

  getAllMyChannelMembersFromAllTeams: ({ page, perPage, groupLabel }: PageOptions & { groupLabel?: GroupLabel } = {}) =>
    client.doFetchList<ApiChannelMembership>(
      `${getUserRoute('me')}/channel_members${buildQueryString({ page, per_page: perPage })}`,
      { method: 'get', groupLabel },
    ),

  createChannel: (channel: Partial<ApiChannel>) =>
    client.doFetch<ApiChannel>(getChannelsRoute(), { method: 'post', body: channel }),

  createDirectChannel: (userIds: string[]) =>
    client.doFetch<ApiChannel>(`${getChannelsRoute()}/direct`, { method: 'post', body: userIds }),

  createGroupChannel: (userIds: string[]) =>
    client.doFetch<ApiChannel>(`${getChannelsRoute()}/group`, { method: 'post', body: userIds }),

  /** Archives the channel. */
  deleteChannel: (channelId: string) => client.doFetch<ApiSuccess>(getChannelRoute(channelId), { method: 'delete' }),

  unarchiveChannel: (channelId: string) =>
    client.doFetch<ApiChannel>(`${getChannelRoute(channelId)}/restore`, { method: 'post' }),

  updateChannel: (channel: ApiChannel) =>
    client.doFetch<ApiChannel>(getChannelRoute(channel.id), { method: 'put', body: channel }),

  convertChannelToPrivate: (channelId: string) => updateChannelPrivacy(client, channelId, 'P'),

  updateChannelPrivacy: (channelId: string, privacy: 'O' | 'P') => updateChannelPrivacy(client, channelId, privacy),

  patchChannel: (channelId: string, patch: Partial<ApiChannel>) =>
    client.doFetch<ApiChannel>(`${getChannelRoute(channelId)}/patch`, { method: 'put', body: patch }),

  updateChannelNotifyProps: (props: ApiChannelNotifyProps & { channel_id: string; user_id: string }) =>
    client.doFetch<ApiSuccess>(`${getChannelMemberRoute(props.channel_id, props.user_id)}/notify_props`, {
      method: 'put',
      body: props,
    }),

  getChannel: (channelId: string, groupLabel?: GroupLabel) =>
    client.doFetch<ApiChannel>(getChannelRoute(channelId), { method: 'get', groupLabel }),

  getChannelByName: (teamId: string, channelName: string, options?: ByNameOptions) =>
    getByName(client, getTeamRoute(teamId), { channelName, ...options }),

  getChannelByNameAndTeamName: (teamName: string, channelName: string, options?: ByNameOptions) =>
    getByName(client, getTeamNameRoute(teamName), { channelName, ...options }),

  getChannels: (teamId: string, { page = 0, perPage = PER_PAGE_DEFAULT }: PageOptions = {}) =>
    client.doFetchList<ApiChannel>(`${getTeamRoute(teamId)}/channels${buildQueryString({ page, per_page: perPage })}`, {
      method: 'get',
    }),

  getArchivedChannels: (teamId: string, { page = 0, perPage = PER_PAGE_DEFAULT }: PageOptions = {}) =>
    client.doFetchList<ApiChannel>(
      `${getTeamRoute(teamId)}/channels/deleted${buildQueryString({ page, per_page: perPage })}`,
      {
        method: 'get',
      },
    ),

  getSharedChannels: (teamId: string, { page = 0, perPage = PER_PAGE_DEFAULT }: PageOptions = {}) =>
    client.doFetchList<ApiChannel>(
      `${getSharedChannelsRoute()}/${segment(teamId)}${buildQueryString({ page, per_page: perPage })}`,
      { method: 'get' },
    ),

  getMyChannels: (teamId: string, { includeDeleted = false, lastDeleteAt = 0, groupLabel }: MyChannelsOptions = {}) => {
    const query = buildQueryString({ include_deleted: includeDeleted, last_delete_at: lastDeleteAt });
    return client.doFetchList<ApiChannel>(`${getMyTeamRoute(teamId)}/channels${query}`, { method: 'get', groupLabel });
  },

  getMyChannelMember: (channelId: string) =>
    client.doFetch<ApiChannelMembership>(getChannelMemberRoute(channelId, 'me'), { method: 'get' }),

  getMyChannelMembers: (teamId: string, groupLabel?: GroupLabel) =>
    client.doFetchList<ApiChannelMembership>(`${getMyTeamRoute(teamId)}/channels/members`, {
      method: 'get',
      groupLabel,
    }),

  getChannelMembers: (channelId: string, { page = 0, perPage = PER_PAGE_DEFAULT }: PageOptions = {}) =>
    client.doFetchList<ApiChannelMembership>(
      `${getChannelMembersRoute(channelId)}${buildQueryString({ page, per_page: perPage })}`,
      { method: 'get' },
    ),

  getChannelTimezones: (channelId: string) =>
    client.doFetchList<string>(`${getChannelRoute(channelId)}/timezones`, { method: 'get' }),

  getChannelMember: (channelId: string, userId: string, groupLabel?: GroupLabel) =>
    client.doFetch<ApiChannelMembership>(getChannelMemberRoute(channelId, userId), { method: 'get', groupLabel }),

  getMemberInChannel: (channelId: string, userId: string) =>
    client.doFetch<ApiChannelMembership>(getChannelMemberRoute(channelId, userId), { method: 'get' }),

  getChannelMembersByIds: (channelId: string, userIds: string[]) =>
    client.doFetchList<ApiChannelMembership>(`${getChannelMembersRoute(channelId)}/ids`, {
      method: 'post',
      body: userIds,
    }),

  addToChannel: (user_id: string, channel_id: string, post_root_id = '') =>
    client.doFetch<ApiChannelMembership>(getChannelMembersRoute(channel_id), {
      method: 'post',
      body: { user_id, channel_id, post_root_id },
    }),

  removeFromChannel: (userId: string, channelId: string) =>
    client.doFetch<ApiSuccess>(getChannelMemberRoute(channelId, userId), { method: 'delete' }),

  updateChannelMemberSchemeRoles: (
    channelId: string,
    userId: string,
    { schemeUser, schemeAdmin }: { schemeUser: boolean; schemeAdmin: boolean },
  ) =>
    client.doFetch<ApiSuccess>(`${getChannelMemberRoute(channelId, userId)}/schemeRoles`, {
      method: 'put',
      body: { scheme_user: schemeUser, scheme_admin: schemeAdmin },
    }),

  getChannelStats: (channelId: string, groupLabel?: GroupLabel) =>
    client.doFetch<ApiChannelStats>(`${getChannelRoute(channelId)}/stats`, { method: 'get', groupLabel }),

  /** Tells how many members of each group are in the channel and, with `includeTimezones`, in how many time zones. */
  getChannelMemberCountsByGroup: (channelId: string, { includeTimezones }: { includeTimezones: boolean }) =>
    client.doFetchList<ApiChannelMemberCountByGroup>(
      `${getChannelRoute(channelId)}/member_counts_by_group${buildQueryString({ include_timezones: includeTimezones })}`,
      { method: 'get' },
    ),

  /** The server then sends no notifications about this channel until it hears of another one, or of "". */
  viewMyChannel: (
    channel_id: string,
    { previousChannelId, groupLabel }: { previousChannelId?: string; groupLabel?: GroupLabel } = {},
  ) =>
    client.doFetch<ApiSuccess & { last_viewed_at_times?: Record<string, number> }>(
      `${getChannelsRoute()}/members/me/view`,
      {
        method: 'post',
        body: { channel_id, prev_channel_id: previousChannelId, collapsed_threads_supported: true },
        groupLabel,
      },
    ),

  autocompleteChannels: (teamId: string, name: string) =>
    client.doFetchList<ApiChannel>(`${getTeamRoute(teamId)}/channels/autocomplete${buildQueryString({ name })}`, {
      method: 'get',
    }),

  autocompleteChannelsForSearch: (teamId: string, name: string) =>
    client.doFetchList<ApiChannel>(
      `${getTeamRoute(teamId)}/channels/search_autocomplete${buildQueryString({ name })}`,
      {
        method: 'get',
      },
    ),

  searchChannels: (teamId: string, term: string) =>
    client.doFetchList<ApiChannel>(`${getTeamRoute(teamId)}/channels/search`, { method: 'post', body: { term } }),

  searchArchivedChannels: (teamId: string, term: string) =>
    client.doFetchList<ApiChannel>(`${getTeamRoute(teamId)}/channels/search_archived`, {
      method: 'post',
      body: { term },
    }),

  searchAllChannels: (term: string, team_ids: string[], { deleted = false }: { deleted?: boolean } = {}) => {
    const all = { include_deleted: false, system_console: false, exclude_default_channels: false };
    const open = { exclude_default_channels: true, exclude_group_constrained: true, public: true, private: false };
    return client.doFetchList<ApiChannel>(`${getChannelsRoute()}/search${buildQueryString(all)}`, {
      method: 'post',
      body: { term, team_ids, deleted, ...open },
    });
  },

  getGroupMessageMembersCommonTeams: (channelId: string) =>
    client.doFetchList<ApiTeam>(`${getChannelRoute(channelId)}/common_teams`, { method: 'get' }),

  convertGroupMessageToPrivateChannel: (
    channel_id: string,
    team_id: string,
    { displayName, name }: { displayName: string; name: string },
  ) =>
    client.doFetch<ApiChannel>(`${getChannelRoute(channel_id)}/convert_to_channel?team-id=${queryValue(team_id)}`, {
      method: 'post',
      body: { channel_id, team_id, display_name: displayName, name },
    }),
});

function allChannels(client: Requester) {
  /** Fetches a page of all channels of the server. */
  function getAllChannels(options: GetAllChannelsOptions & { includeTotalCount: true }): Promise<ApiChannelPage>;
  function getAllChannels(options?: GetAllChannelsOptions): Promise<ApiChannel[]>;
  function getAllChannels({
    page = 0,
    perPage: per_page = PER_PAGE_DEFAULT,
    notAssociatedToGroup: not_associated_to_group = '',
    excludeDefaultChannels: exclude_default_channels = false,
    includeTotalCount: include_total_count = false,
  }: GetAllChannelsOptions & { includeTotalCount?: boolean } = {}) {
    const query = { page, per_page, not_associated_to_group, exclude_default_channels, include_total_count };
    const url = `${getChannelsRoute()}${buildQueryString(query)}`;
    const options = { method: 'get' };
    return include_total_count
      ? client.doFetch<ApiChannelPage>(url, options)
      : client.doFetchList<ApiChannel>(url, options);
  }
  return getAllChannels;
}

function getByName(
  client: Requester,
  teamRoute: string,
  { channelName, includeDeleted = false }: ByNameOptions & { channelName: string },
) {
  const query = buildQueryString({ include_deleted: includeDeleted });
  return client.doFetch<ApiChannel>(`${teamRoute}/channels/name/${segment(channelName)}${query}`, { method: 'get' });
}

const updateChannelPrivacy = (client: Requester, channelId: string, privacy: 'O' | 'P') =>
  client.doFetch<ApiChannel>(`${getChannelRoute(channelId)}/privacy`, { method: 'put', body: { privacy } });

const getMyTeamRoute = (teamId: string) => `${getUserRoute('me')}/teams/${segment(teamId)}`;
