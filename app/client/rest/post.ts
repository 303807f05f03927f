/*
 * Offers the requests that read, write, search and act on posts, as functions bound to one
 * `client`. Most go straight to the client; the variants of reading a channel, searching and
 * pressing buttons share the helpers at the end, which fix the path and the form of the query or
 * body. A group label travels beside the request and never becomes part of the URL. Apart from
 * `createPost`, which looks at the answer, they return the client's promise as it is.
 */
import { API_PATH } from '@/constants/api';
import type { ApiFileInfo } from '@/types/file';
import type { ApiPostActionResponse } from '@/types/integration';
import type { ApiPost, ApiPostAcknowledgement, ApiPostList } from '@/types/post';
import type { ApiSuccess } from '@/types/system';
import { buildQueryString } from '@/utils/url/query_string';
import { ensureString, fieldsOf } from '@/utils/values';
import { invalidResponse } from './client_error';
import { type PageOptions, PER_PAGE_DEFAULT } from './constants';
import type { GroupLabel } from './metrics';
import { getChannelRoute, getPostRoute, getPostsRoute, getTeamRoute, getUserRoute } from './paths';
import type { Requester } from './request';
import { segment } from './segment';

/**
 * Both flags count as false when left out, and are then still handed on as false.
 */
interface ThreadFlags {
  collapsedThreads?: boolean;
  collapsedThreadsExtended?: boolean;
}

export interface ThreadOptions extends ThreadFlags {
  fetchThreads?: boolean;
  /** "down" asks for newer posts, "up" for older ones. */
  direction?: 'down' | 'up';
  /**
   * Lifts the default page size. It isn't sent itself, and an explicit `perPage` still applies.
   */
  fetchAll?: boolean;
  perPage?: number;
  /** The id and the creation time of the post after which the page begins. */
  fromPost?: string;
  fromCreateAt?: number;
}

/**
 * Sent unchanged as the body of the search, hence the server's spelling of the names.
 */
export interface SearchParameters {
  terms: string;
  is_or_search: boolean;
  include_deleted_channels?: boolean;
  /** The user's offset from UTC, in seconds. */
  time_zone_offset?: number;
  page?: number;
  per_page?: number;
}

interface GetPostsSinceOptions extends ThreadFlags {
  groupLabel?: GroupLabel;
}

interface GetSavedPostsOptions extends PageOptions {
  channelId?: string;
  teamId?: string;
}

/**
 * Inside these functions, `getPosts`, `searchPosts` and `doPostAction` mean the helpers of the
 * module and not the members of the same name, since the keys of an object aren't in scope. The
 * helpers declared with `const` further down are ready by the time a route is called.
 */
export const postRoutes = (client: Requester) => ({
  /**
   * Never repeated automatically, since the server might then store the post twice. Fails unless the answer is a post:
   * a gateway may have answered in the server's place.
   */
  async createPost(post: Partial<ApiPost>) {
    const created = await client.doFetch<ApiPost>(getPostsRoute(), { method: 'post', body: post, noRetry: true });
    // The type given to `doFetch` is gone at run time, so an answer without an id would otherwise
    // pass for a post.
    if (!ensureString(fieldsOf(created).id)) throw invalidResponse(client.apiClient.baseUrl, getPostsRoute());
    return created;
  },

  updatePost: (post: ApiPost) => client.doFetch<ApiPost>(getPostRoute(post.id), { method: 'put', body: post }),

  getPost: (postId: string, groupLabel?: GroupLabel) =>
    client.doFetch<ApiPost>(getPostRoute(postId), { method: 'get', groupLabel }),

  // The id is required because the path is built from it; it also stays in the body.
  patchPost: (patch: Partial<ApiPost> & Pick<ApiPost, 'id'>) =>
    client.doFetch<ApiPost>(`${getPostRoute(patch.id)}/patch`, { method: 'put', body: patch }),

  deletePost: (postId: string) => client.doFetch<ApiSuccess>(getPostRoute(postId), { method: 'delete' }),

  // `groupLabel` is taken out first, because `threadQuery` passes fields it doesn't know on to the
  // query.
  getPostThread: (postId: string, { groupLabel, ...options }: { groupLabel?: GroupLabel } & ThreadOptions = {}) =>
    client.doFetch<ApiPostList>(`${getPostRoute(postId)}/thread${buildQueryString(threadQuery(options))}`, {
      method: 'get',
      groupLabel,
    }),

  getPosts: (
    channelId: string,
    { page = 0, perPage = PER_PAGE_DEFAULT, ...options }: PageOptions & GetPostsSinceOptions = {},
  ) => getPosts(client, channelId, { query: { page, per_page: perPage }, ...options }),

  // Has no page or page size: `since` alone limits what is asked for.
  getPostsSince: (channelId: string, since: number, options?: GetPostsSinceOptions) =>
    getPosts(client, channelId, { query: { since }, ...options }),

  // Unlike `getPosts` and `getPostsSince`, this and `getPostsAfter` accept no group label.
  getPostsBefore: (
    channelId: string,
    before = '',
    { page = 0, perPage = PER_PAGE_DEFAULT, ...flags }: PageOptions & ThreadFlags = {},
  ) => getPosts(client, channelId, { query: { before, page, per_page: perPage }, ...flags }),

  getPostsAfter: (
    channelId: string,
    after: string,
    { page = 0, perPage = PER_PAGE_DEFAULT, ...flags }: PageOptions & ThreadFlags = {},
  ) => getPosts(client, channelId, { query: { after, page, per_page: perPage }, ...flags }),

  getFileInfosForPost: (postId: string) =>
    client.doFetchList<ApiFileInfo>(`${getPostRoute(postId)}/files/info`, { method: 'get' }),

  getSavedPosts: (
    userId: string,
    { channelId = '', teamId = '', page = 0, perPage = PER_PAGE_DEFAULT }: GetSavedPostsOptions = {},
  ) => {
    const query = buildQueryString({ channel_id: channelId, team_id: teamId, page, per_page: perPage });
    // The server's path calls saved posts "flagged".
    return client.doFetch<ApiPostList>(`${getUserRoute(userId)}/posts/flagged${query}`, { method: 'get' });
  },

  getPinnedPosts: (channelId: string) =>
    client.doFetch<ApiPostList>(`${getChannelRoute(channelId)}/pinned`, { method: 'get' }),

  // Takes the user first and the post second, the reverse of `acknowledgePost`. Both are strings,
  // so a mix-up compiles.
  markPostAsUnread: (userId: string, postId: string) =>
    client.doFetch<ApiSuccess>(`${getUserRoute(userId)}/posts/${segment(postId)}/set_unread`, {
      method: 'post',
      body: JSON.stringify({ collapsed_threads_supported: true }),
    }),

  pinPost: (postId: string) => client.doFetch<ApiSuccess>(`${getPostRoute(postId)}/pin`, { method: 'post' }),

  unpinPost: (postId: string) => client.doFetch<ApiSuccess>(`${getPostRoute(postId)}/unpin`, { method: 'post' }),

  searchPostsWithParams: (teamId: string, params: SearchParameters) => searchPosts(client, teamId, params),

  searchPosts: (teamId: string, terms: string, { isOrSearch }: { isOrSearch: boolean }) =>
    searchPosts(client, teamId, { terms, is_or_search: isOrSearch }),

  /** Presses a button on a post's card, or chooses `selectedOption` in a menu there. */
  doPostAction: (postId: string, actionId: string, selectedOption = '') =>
    doPostAction(client, postId, { actionId, body: { selected_option: selectedOption } }),

  // An empty cookie is left out of the body, since spreading an empty string adds no fields. With
  // cookie `c` and no option chosen, the body is `{ selected_option: '', cookie: 'c' }`.
  doPostActionWithCookie: (
    postId: string,
    actionId: string,
    { cookie, selectedOption = '' }: { cookie: string; selectedOption?: string },
  ) => doPostAction(client, postId, { actionId, body: { selected_option: selectedOption, ...(cookie && { cookie }) } }),

  // Acknowledging and taking it back use the same path below the user's route; the method makes
  // the difference.
  acknowledgePost: (postId: string, userId: string) =>
    client.doFetch<ApiPostAcknowledgement>(`${getUserRoute(userId)}/posts/${segment(postId)}/ack`, { method: 'post' }),

  unacknowledgePost: (postId: string, userId: string) =>
    client.doFetch<ApiSuccess>(`${getUserRoute(userId)}/posts/${segment(postId)}/ack`, { method: 'delete' }),

  sendTestNotification: () => client.doFetch<ApiSuccess>(`${API_PATH}/notifications/test`, { method: 'post' }),
});

/**
 * Turns the options into the fields of the query. Without any options these are `skipFetchThreads`
 * false, both thread flags false, direction "up" and the default page size.
 */
function threadQuery(options: ThreadOptions) {
  // The order matters: the default of `perPage` reads `fetchAll`, which must therefore be unpacked
  // before it.
  const {
    fetchThreads = true,
    collapsedThreads = false,
    collapsedThreadsExtended = false,
    direction = 'up',
    fetchAll = false,
    perPage = fetchAll ? undefined : PER_PAGE_DEFAULT,
    ...others
  } = options;
  // `fetchThreads` is turned round, because the server asks what to skip. `others` carries
  // `fromPost` and `fromCreateAt` if they were given.
  return {
    skipFetchThreads: !fetchThreads,
    collapsedThreads,
    collapsedThreadsExtended,
    direction,
    perPage,
    ...others,
  };
}

/**
 * The common end of the four ways to read a channel's posts. They differ in `query`, which holds
 * the page or the point in time or post to start from.
 */
function getPosts(
  client: Requester,
  channelId: string,
  {
    query,
    collapsedThreads = false,
    collapsedThreadsExtended = false,
    groupLabel,
  }: GetPostsSinceOptions & { query: Record<string, number | string> },
) {
  // The flags come after `query`, so they would win over fields of the same name in it.
  const wanted = { ...query, collapsedThreads, collapsedThreadsExtended };
  const url = `${getChannelRoute(channelId)}/posts${buildQueryString(wanted)}`;
  return client.doFetch<ApiPostList>(url, { method: 'get', groupLabel });
}

/** Searches one team or, with an empty `teamId`, all of the user's teams. */
const searchPosts = (client: Requester, teamId: string, params: SearchParameters) =>
  client.doFetch<ApiPostList>(`${teamId ? `${getTeamRoute(teamId)}/posts` : getPostsRoute()}/search`, {
    method: 'post',
    body: params,
  });

/**
 * Both callers have settled the body beforehand; here the post and the action become the path.
 */
const doPostAction = (
  client: Requester,
  postId: string,
  { actionId, body }: { actionId: string; body: { selected_option: string; cookie?: string } },
) =>
  client.doFetch<ApiPostActionResponse>(`${getPostRoute(postId)}/actions/${segment(actionId)}`, {
    method: 'post',
    body,
  });
