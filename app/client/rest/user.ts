/*
 * Covers accounts, login and logout, profiles, pictures, sessions and statuses. Most members make
 * one request through `Requester`, which adds the tokens and rejects on failure. The lists of
 * profiles that are chosen by query meet in `getUsers`, and both ways to log in meet in `logIn`,
 * after which the client sends the token that the answer brought. Lookups by many ids or names use
 * POST, with the list in the body. The two picture members send nothing and only return a path.
 */
import { toMilliseconds } from '@/constants/duration';
import { General } from '@/constants/general';
import type { ApiSession } from '@/types/session';
import type { ApiSuccess } from '@/types/system';
import type { ApiUser, ApiUserAutocomplete, ApiUserStatus, UserCustomStatus } from '@/types/user';
import { buildQueryString } from '@/utils/url/query_string';
import { HEADER_CACHE_CONTROL, type PageOptions, PER_PAGE_DEFAULT } from './constants';
import type { GroupLabel } from './metrics';
import { getUserRoute, getUsersRoute } from './paths';
import type { Requester } from './request';
import { segment } from './segment';

/** Further conditions for the query, such as `active: true`. */
type UserOptions = Record<string, boolean | number | string | undefined>;

/**
 * Becomes part of the request body as it is, hence the names in the server's spelling.
 */
export interface UserSearchOptions {
  team_id?: string;
  not_in_team_id?: string;
  in_channel_id?: string;
  not_in_channel_id?: string;
  group_constrained?: boolean;
  allow_inactive?: boolean;
  without_team?: boolean;
  limit?: number;
}

/**
 * A header of the request, for answers about logins and sessions that no cache should keep. It has
 * no bearing on the `cache-control` of an answer, by which `doFetch` decides whether to note the
 * server's time.
 */
const NO_STORE = { [HEADER_CACHE_CONTROL]: 'no-store' };

interface SetExtraSessionPropsOptions {
  notificationsDisabled: boolean;
  mobileVersion?: string;
  groupLabel?: GroupLabel;
}

export const userRoutes = (client: Requester) => ({
  /** `token` and `inviteId` come from an invitation by mail or by link. */
  createUser: (
    user: Partial<ApiUser> & { password?: string },
    { token, inviteId }: { token?: string; inviteId?: string } = {},
  ) => {
    // An empty or missing value leaves its parameter out: with `inviteId` alone the query is just
    // `{ iid: inviteId }`.
    const invitation = { ...(token && { t: token }), ...(inviteId && { iid: inviteId }) };
    return client.doFetch<ApiUser>(`${getUsersRoute()}${buildQueryString(invitation)}`, { method: 'post', body: user });
  },

  patchMe: (patch: Partial<ApiUser>, groupLabel?: GroupLabel) =>
    client.doFetch<ApiUser>(`${getUserRoute('me')}/patch`, { method: 'put', body: patch, groupLabel }),

  // The id picks the path and stays in the body as well. `patchMe` needs none, as its path says
  // `me`.
  patchUser: (patch: Partial<ApiUser> & Pick<ApiUser, 'id'>) =>
    client.doFetch<ApiUser>(`${getUserRoute(patch.id)}/patch`, { method: 'put', body: patch }),

  updateUser: (user: ApiUser) => client.doFetch<ApiUser>(getUserRoute(user.id), { method: 'put', body: user }),

  demoteUserToGuest: (userId: string) =>
    client.doFetch<ApiSuccess>(`${getUserRoute(userId)}/demote`, { method: 'post' }),

  /** The ids of all users whom the current user may see. */
  getKnownUsers: () => client.doFetchList<string>(`${getUsersRoute()}/known`, { method: 'get' }),

  sendPasswordResetEmail: (email: string) =>
    client.doFetch<ApiSuccess>(`${getUsersRoute()}/password/reset/send`, { method: 'post', body: { email } }),

  // Deletes the picture at the path that `getProfilePictureUrl` returns.
  setDefaultProfileImage: (userId: string) =>
    client.doFetch<ApiSuccess>(`${getUserRoute(userId)}/image`, { method: 'delete' }),

  // The body holds only texts, so `ldap_only` is the word `true`, and it is left out altogether
  // when `ldapOnly` is false. `token` and `deviceId` are sent even when empty.
  login: (
    login_id: string,
    password: string,
    { token = '', deviceId = '', ldapOnly = false }: { token?: string; deviceId?: string; ldapOnly?: boolean } = {},
  ) => logIn(client, { device_id: deviceId, login_id, password, token, ...(ldapOnly && { ldap_only: 'true' }) }),

  // Sends the account's `id` where `login` sends a `login_id`.
  loginById: (
    id: string,
    password: string,
    { token = '', deviceId = '' }: { token?: string; deviceId?: string } = {},
  ) => logIn(client, { device_id: deviceId, id, password, token }),

  /** Fails early: whoever logs out waits for it. */
  logout: () =>
    client.doFetch<ApiSuccess>(`${getUsersRoute()}/logout`, {
      method: 'post',
      timeoutInterval: toMilliseconds({ seconds: 10 }),
    }),

  // `options` comes last, so a condition spelled `per_page` would win over `perPage`. In
  // `getProfilesInTeam` and `getProfilesWithoutTeam` it comes first, and the named values win.
  getProfiles: ({ page = 0, perPage = PER_PAGE_DEFAULT, ...options }: PageOptions & UserOptions = {}) =>
    getUsers(client, { page, per_page: perPage, ...options }),

  // `groupLabel` is taken out of the options first, otherwise it would end up in the query as a
  // condition.
  getProfilesByIds: (userIds: string[], { groupLabel, ...options }: { groupLabel?: GroupLabel } & UserOptions = {}) =>
    client.doFetchList<ApiUser>(`${getUsersRoute()}/ids${buildQueryString(options)}`, {
      method: 'post',
      body: userIds,
      groupLabel,
    }),

  getProfilesByUsernames: (usernames: string[], groupLabel?: GroupLabel) =>
    client.doFetchList<ApiUser>(`${getUsersRoute()}/usernames`, { method: 'post', body: usernames, groupLabel }),

  getProfilesInTeam: (
    in_team: string,
    { page = 0, perPage = PER_PAGE_DEFAULT, sort = '', ...options }: PageOptions & UserOptions = {},
  ) => getUsers(client, { ...options, in_team, page, per_page: perPage, sort }),

  // The options have no default, because callers must decide on `groupConstrained`. When it is
  // false, the query doesn't mention it.
  getProfilesNotInTeam: (
    not_in_team: string,
    { groupConstrained, page = 0, perPage = PER_PAGE_DEFAULT }: PageOptions & { groupConstrained: boolean },
  ) => getUsers(client, { not_in_team, page, per_page: perPage, ...(groupConstrained && { group_constrained: true }) }),

  getProfilesWithoutTeam: ({ page = 0, perPage = PER_PAGE_DEFAULT, ...options }: PageOptions & UserOptions = {}) =>
    getUsers(client, { ...options, without_team: 1, page, per_page: perPage }),

  // Adds no page or size of its own, unlike the other lists: without them in `options`, the server
  // decides how many users come back.
  getProfilesInChannel: (
    in_channel: string,
    { groupLabel, ...options }: { groupLabel?: GroupLabel } & UserOptions = {},
  ) => getUsers(client, { in_channel, ...options }, groupLabel),

  /** Resolves to the members of each channel, by channel id. */
  getProfilesInGroupChannels: (channelIds: string[], groupLabel?: GroupLabel) =>
    client.doFetch<Record<string, ApiUser[]>>(`${getUsersRoute()}/group_channels`, {
      method: 'post',
      body: channelIds,
      groupLabel,
    }),

  // Both conditions go into one query: users of the team who aren't in the channel.
  getProfilesNotInChannel: (
    in_team: string,
    not_in_channel: string,
    { groupConstrained, page = 0, perPage = PER_PAGE_DEFAULT }: PageOptions & { groupConstrained: boolean },
  ) =>
    getUsers(client, {
      in_team,
      not_in_channel,
      page,
      per_page: perPage,
      ...(groupConstrained && { group_constrained: true }),
    }),

  getMe: (groupLabel?: GroupLabel) => client.doFetch<ApiUser>(getUserRoute('me'), { method: 'get', groupLabel }),

  getUser: (userId: string) => client.doFetch<ApiUser>(getUserRoute(userId), { method: 'get' }),

  // The name is typed or taken from text, so `segment` encodes it: `a/b` is sent as `a%2Fb`. For
  // `.` and `..` it throws, and as this function isn't async, the error comes from the call itself
  // and not as a rejected promise.
  getUserByUsername: (username: string) =>
    client.doFetch<ApiUser>(`${getUsersRoute()}/username/${segment(username)}`, { method: 'get' }),

  getUserByEmail: (email: string) =>
    client.doFetch<ApiUser>(`${getUsersRoute()}/email/${segment(email)}`, { method: 'get' }),

  /** The picture's path. `lastPictureUpdate` changes the address, so that browsers fetch a changed picture again. */
  getProfilePictureUrl: (userId: string, lastPictureUpdate?: number) =>
    `${getUserRoute(userId)}/image${buildQueryString(lastPictureUpdate ? { _: lastPictureUpdate } : {})}`,

  /** The path of the picture that a user without a picture of their own has. */
  getDefaultProfilePictureUrl: (userId: string) => `${getUserRoute(userId)}/image/default`,

  autocompleteUsers: (
    name: string,
    in_team: string,
    { channelId, limit = General.AUTOCOMPLETE_LIMIT_DEFAULT }: { channelId?: string; limit?: number } = {},
  ) => {
    // The default applies only if `limit` is missing. A `limit` of 0 is dropped from the query,
    // and so is an empty `channelId`.
    const query = { in_team, name, ...(channelId && { in_channel: channelId }), ...(limit && { limit }) };
    // The body is a record and not a plain list, so `doFetch` is used and the shape isn't checked.
    return client.doFetch<ApiUserAutocomplete>(`${getUsersRoute()}/autocomplete${buildQueryString(query)}`, {
      method: 'get',
    });
  },

  getSessions: (userId: string) =>
    client.doFetchList<ApiSession>(`${getUserRoute(userId)}/sessions`, { method: 'get', headers: NO_STORE }),

  /** Tells whether an account asks for a second factor at login. */
  checkUserMfa: (login_id: string) =>
    client.doFetch<{ mfa_required: boolean }>(`${getUsersRoute()}/mfa`, {
      method: 'post',
      body: { login_id },
      headers: NO_STORE,
    }),

  // The flag is sent as text, `'true'` or `'false'`. A missing version is sent as an empty text.
  setExtraSessionProps: (
    device_id: string,
    { notificationsDisabled, mobileVersion = '', groupLabel }: SetExtraSessionPropsOptions,
  ) =>
    client.doFetch<ApiSuccess>(`${getUsersRoute()}/sessions/device`, {
      method: 'put',
      body: { device_id, device_notification_disabled: String(notificationsDisabled), mobile_version: mobileVersion },
      groupLabel,
    }),

  searchUsers: (term: string, options: UserSearchOptions) =>
    client.doFetchList<ApiUser>(`${getUsersRoute()}/search`, { method: 'post', body: { term, ...options } }),

  getStatusesByIds: (userIds: string[]) =>
    client.doFetchList<ApiUserStatus>(`${getUsersRoute()}/status/ids`, { method: 'post', body: userIds }),

  getStatus: (userId: string, groupLabel?: GroupLabel) =>
    client.doFetch<ApiUserStatus>(`${getUserRoute(userId)}/status`, { method: 'get', groupLabel }),

  // The user is taken from the status itself, so `user_id` must be set for the path to be right.
  updateStatus: (status: ApiUserStatus) =>
    client.doFetch<ApiUserStatus>(`${getUserRoute(status.user_id)}/status`, { method: 'put', body: status }),

  updateCustomStatus: (customStatus: UserCustomStatus) =>
    client.doFetch<ApiSuccess>(`${getUserRoute('me')}/status/custom`, { method: 'put', body: customStatus }),

  unsetCustomStatus: () => client.doFetch<ApiSuccess>(`${getUserRoute('me')}/status/custom`, { method: 'delete' }),

  // The status to forget is named by the body, which a POST to a `/delete` path carries.
  removeRecentCustomStatus: (customStatus: UserCustomStatus) =>
    client.doFetch<ApiSuccess>(`${getUserRoute('me')}/status/custom/recent/delete`, {
      method: 'post',
      body: customStatus,
    }),
});

/** `doFetch` takes the session's token from a header of the answer. */
async function logIn(client: Requester, body: Record<string, string>) {
  const options = { method: 'post', body, headers: NO_STORE };
  // The whole answer is asked for and its `data` returned as it is, so a login without a body
  // resolves to `undefined` and not to `{}`. A new token is already in use by then, since
  // `doFetch` sets it before it returns.
  const { data } = await client.doFetch<ApiUser>(`${getUsersRoute()}/login`, options, { returnDataOnly: false });
  return data;
}

/**
 * Goes through `doFetchList`, so `null` becomes an empty list and anything else that isn't a list
 * rejects.
 */
const getUsers = (client: Requester, query: UserOptions, groupLabel?: GroupLabel) =>
  client.doFetchList<ApiUser>(`${getUsersRoute()}${buildQueryString(query)}`, { method: 'get', groupLabel });
