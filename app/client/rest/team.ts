/*
 * Covers teams, their members, invitations, statistics and icons. The members join a path from the
 * route helpers with a query or body and hand it to `Requester`, which sends it and rejects on
 * failure. Plain lists of teams also pass through `onlyTeams` before the caller gets them, while
 * lists of memberships and of results per user come back as `doFetchList` gives them.
 * `getTeamIconUrl` differs from the rest: it sends nothing and returns a path without the server's
 * address.
 */
import type { ApiSuccess } from '@/types/system';
import type {
  ApiTeam,
  ApiTeamInviteWithError,
  ApiTeamMembership,
  ApiTeamMemberWithError,
  ApiTeamPage,
  ApiTeamStats,
} from '@/types/team';
import { buildQueryString } from '@/utils/url/query_string';
import { type PageOptions, PER_PAGE_DEFAULT } from './constants';
import type { GroupLabel } from './metrics';
import {
  getTeamMemberRoute,
  getTeamMembersRoute,
  getTeamNameRoute,
  getTeamRoute,
  getTeamsRoute,
  getUserRoute,
} from './paths';
import type { Requester } from './request';

interface GetTeamsOptions extends PageOptions {
  groupLabel?: GroupLabel;
}

export const teamRoutes = (client: Requester) => ({
  createTeam: (team: Partial<ApiTeam>) => client.doFetch<ApiTeam>(getTeamsRoute(), { method: 'post', body: team }),

  /** Archives the team. */
  deleteTeam: (teamId: string) => client.doFetch<ApiSuccess>(getTeamRoute(teamId), { method: 'delete' }),

  // Sends the whole team, whereas `patchTeam` accepts just the fields to change.
  updateTeam: (team: ApiTeam) => client.doFetch<ApiTeam>(getTeamRoute(team.id), { method: 'put', body: team }),

  // The id picks the path and stays in the body as well.
  patchTeam: (patch: Partial<ApiTeam> & Pick<ApiTeam, 'id'>) =>
    client.doFetch<ApiTeam>(`${getTeamRoute(patch.id)}/patch`, { method: 'put', body: patch }),

  getTeams: allTeams(client),

  getTeam: (teamId: string, groupLabel?: GroupLabel) =>
    client.doFetch<ApiTeam>(getTeamRoute(teamId), { method: 'get', groupLabel }),

  getTeamByName: (teamName: string) => client.doFetch<ApiTeam>(getTeamNameRoute(teamName), { method: 'get' }),

  getMyTeams: (groupLabel?: GroupLabel) =>
    client.doFetchList<ApiTeam>(`${getUserRoute('me')}/teams`, { method: 'get', groupLabel }).then(onlyTeams),

  getTeamsForUser: (userId: string) =>
    client.doFetchList<ApiTeam>(`${getUserRoute(userId)}/teams`, { method: 'get' }).then(onlyTeams),

  getMyTeamMembers: (groupLabel?: GroupLabel) =>
    client.doFetchList<ApiTeamMembership>(`${getUserRoute('me')}/teams/members`, { method: 'get', groupLabel }),

  // Pages count from 0. A caller that wants all members has to ask page by page.
  getTeamMembers: (teamId: string, { page = 0, perPage = PER_PAGE_DEFAULT }: PageOptions = {}) =>
    client.doFetchList<ApiTeamMembership>(
      `${getTeamMembersRoute(teamId)}${buildQueryString({ page, per_page: perPage })}`,
      { method: 'get' },
    ),

  getTeamMember: (teamId: string, userId: string, groupLabel?: GroupLabel) =>
    client.doFetch<ApiTeamMembership>(getTeamMemberRoute(teamId, userId), { method: 'get', groupLabel }),

  // Only reads, but with POST, so that the ids fit in the body. `Requester` therefore adds the
  // CSRF token, as it does for all methods but GET.
  getTeamMembersByIds: (teamId: string, userIds: string[]) =>
    client.doFetchList<ApiTeamMembership>(`${getTeamMembersRoute(teamId)}/ids`, { method: 'post', body: userIds }),

  // The team's id goes into the path and the body.
  addToTeam: (team_id: string, user_id: string) =>
    client.doFetch<ApiTeamMembership>(getTeamMembersRoute(team_id), { method: 'post', body: { user_id, team_id } }),

  /** Adds all users that it can. Resolves to a result for each user, with an error where it failed. */
  addUsersToTeamGracefully: (team_id: string, userIds: string[]) =>
    client.doFetchList<ApiTeamMemberWithError>(`${getTeamMembersRoute(team_id)}/batch?graceful=true`, {
      method: 'post',
      body: userIds.map((user_id) => ({ team_id, user_id })),
    }),

  /** Invites all addresses that it can. Resolves to a result for each, with an error where it failed. */
  sendEmailInvitesToTeamGracefully: (teamId: string, emails: string[]) =>
    client.doFetchList<ApiTeamInviteWithError>(`${getTeamRoute(teamId)}/invite/email?graceful=true`, {
      method: 'post',
      body: emails,
    }),

  /** Joins the team that an invitation belongs to. */
  joinTeam: (invite_id: string) =>
    client.doFetch<ApiTeamMembership>(`${getTeamsRoute()}/members/invite${buildQueryString({ invite_id })}`, {
      method: 'post',
    }),

  removeFromTeam: (teamId: string, userId: string) =>
    client.doFetch<ApiSuccess>(getTeamMemberRoute(teamId, userId), { method: 'delete' }),

  getTeamStats: (teamId: string) => client.doFetch<ApiTeamStats>(`${getTeamRoute(teamId)}/stats`, { method: 'get' }),

  /** The icon's path. `lastIconUpdate` changes the address, so that browsers fetch a changed icon again. */
  getTeamIconUrl: (teamId: string, lastIconUpdate?: number) =>
    `${getTeamRoute(teamId)}/image${buildQueryString(lastIconUpdate ? { _: lastIconUpdate } : {})}`,
});

/**
 * Overload signatures can't be written on a member of an object literal, so `getTeams` is declared
 * in here, where it closes over `client`. The overloads tie the result's type to
 * `includeTotalCount`: a literal `true` gives an `ApiTeamPage`, and leaving it out gives a list.
 */
function allTeams(client: Requester) {
  /** Fetches a page of all teams that the user can see. */
  function getTeams(options: GetTeamsOptions & { includeTotalCount: true }): Promise<ApiTeamPage>;
  function getTeams(options?: GetTeamsOptions): Promise<ApiTeam[]>;
  function getTeams({
    page = 0,
    perPage = PER_PAGE_DEFAULT,
    includeTotalCount = false,
    groupLabel,
  }: GetTeamsOptions & { includeTotalCount?: boolean } = {}) {
    const query = { page, per_page: perPage, include_total_count: includeTotalCount };
    const url = `${getTeamsRoute()}${buildQueryString(query)}`;
    const options = { method: 'get', groupLabel };
    // With the count the body is a record and not a list, so `doFetchList` would reject it. This
    // branch returns the record as it came: neither its shape nor its teams are checked. The other
    // branch turns `null` into `[]` and filters the teams.
    return includeTotalCount
      ? client.doFetch<ApiTeamPage>(url, options)
      : client.doFetchList<ApiTeam>(url, options).then(onlyTeams);
  }
  return getTeams;
}

/**
 * Drops entries without a text as id, so that callers can rely on `team.id`. `?.` lets a `null`
 * entry fail the test instead of throwing: `[{ id: 'a' }, null, {}]` leaves just the first. An
 * empty id still passes.
 */
const onlyTeams = (listed: ApiTeam[]) => listed.filter((team) => typeof team?.id === 'string');
