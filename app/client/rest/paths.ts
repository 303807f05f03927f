/*
 * Builds the paths that the route families send their requests to. Longer paths are made from
 * shorter ones, so a change to a parent reaches all that is built on it. Ids and names from the
 * caller pass through `segment` here, so callers hand them over as they are. The results have
 * neither host nor query string; callers append a query themselves.
 */
import { API_PATH } from '@/constants/api';
import { Calls } from '@/constants/calls';
import { segment } from './segment';

// The server's paths. Each family of routes extends them.

export const getUsersRoute = () => `${API_PATH}/users`;
export const getUserRoute = (userId: string) => `${getUsersRoute()}/${segment(userId)}`;
export const getPreferencesRoute = (userId: string) => `${getUserRoute(userId)}/preferences`;

export const getTeamsRoute = () => `${API_PATH}/teams`;
export const getTeamRoute = (teamId: string) => `${getTeamsRoute()}/${segment(teamId)}`;
/**
 * The extra `name` part keeps a lookup by name apart from `getTeamRoute`, which expects an id in
 * that place.
 */
export const getTeamNameRoute = (teamName: string) => `${getTeamsRoute()}/name/${segment(teamName)}`;
export const getTeamMembersRoute = (teamId: string) => `${getTeamRoute(teamId)}/members`;
/**
 * Both ids are strings, so the compiler doesn't notice when they are swapped: the team comes first
 * here, but the user comes first in the routes for categories and threads.
 */
export const getTeamMemberRoute = (teamId: string, userId: string) =>
  `${getTeamMembersRoute(teamId)}/${segment(userId)}`;

/**
 * Categories belong to a user within a team. The path therefore continues the user's route and
 * doesn't build on `getTeamRoute`. For user `u1` and team `t1` it ends in
 * `/users/u1/teams/t1/channels/categories`.
 */
export const getCategoriesRoute = (userId: string, teamId: string) =>
  `${getUserRoute(userId)}/teams/${segment(teamId)}/channels/categories`;
/**
 * `order` stands where `getCategoryRoute` puts the id of a category.
 */
export const getCategoriesOrderRoute = (userId: string, teamId: string) =>
  `${getCategoriesRoute(userId, teamId)}/order`;
export const getCategoryRoute = (userId: string, teamId: string, categoryId: string) =>
  `${getCategoriesRoute(userId, teamId)}/${segment(categoryId)}`;

export const getChannelsRoute = () => `${API_PATH}/channels`;
export const getChannelRoute = (channelId: string) => `${getChannelsRoute()}/${segment(channelId)}`;
/**
 * A collection of its own beside `/channels`, so it can't be built on `getChannelsRoute`.
 */
export const getSharedChannelsRoute = () => `${API_PATH}/sharedchannels`;
export const getChannelMembersRoute = (channelId: string) => `${getChannelRoute(channelId)}/members`;
export const getChannelMemberRoute = (channelId: string, userId: string) =>
  `${getChannelMembersRoute(channelId)}/${segment(userId)}`;
export const getChannelBookmarksRoute = (channelId: string) => `${getChannelRoute(channelId)}/bookmarks`;
export const getChannelBookmarkRoute = (channelId: string, bookmarkId: string) =>
  `${getChannelBookmarksRoute(channelId)}/${segment(bookmarkId)}`;

export const getPostsRoute = () => `${API_PATH}/posts`;
export const getPostRoute = (postId: string) => `${getPostsRoute()}/${segment(postId)}`;
export const getReactionsRoute = () => `${API_PATH}/reactions`;
/**
 * Like the categories, threads are found through the user and the team, not through a channel.
 */
export const getThreadsRoute = (userId: string, teamId: string) =>
  `${getUserRoute(userId)}/teams/${segment(teamId)}/threads`;
export const getThreadRoute = (userId: string, teamId: string, threadId: string) =>
  `${getThreadsRoute(userId, teamId)}/${segment(threadId)}`;

export const getFilesRoute = () => `${API_PATH}/files`;
export const getFileRoute = (fileId: string) => `${getFilesRoute()}/${segment(fileId)}`;
/**
 * The server's path has the singular, unlike the name of this function.
 */
export const getEmojisRoute = () => `${API_PATH}/emoji`;
export const getEmojiRoute = (emojiId: string) => `${getEmojisRoute()}/${segment(emojiId)}`;

export const getCommandsRoute = () => `${API_PATH}/commands`;
export const getRolesRoute = () => `${API_PATH}/roles`;
export const getTimezonesRoute = () => `${API_PATH}/system/timezones`;
export const getRedirectLocationRoute = () => `${API_PATH}/redirect_location`;
export const getPerformanceRoute = () => `${API_PATH}/client_perf`;
/**
 * This one takes no user; the granular variant below lies under the user's own route.
 */
export const getGlobalDataRetentionRoute = () => `${API_PATH}/data_retention`;
export const getGranularDataRetentionRoute = (userId: string) => `${getUserRoute(userId)}/data_retention`;
export const getCustomProfileAttributesRoute = () => `${API_PATH}/custom_profile_attributes`;
export const getUserCustomProfileAttributesRoute = (userId: string) =>
  `${getUserRoute(userId)}/custom_profile_attributes`;

/**
 * Not the parent of `getPluginRoute`, although the names suggest it: this path starts with
 * `API_PATH`.
 */
export const getPluginsRoute = () => `${API_PATH}/plugins`;
/** The paths of plug-ins don't start with `API_PATH`. */
export const getPluginRoute = (pluginId: string) => `/plugins/${segment(pluginId)}`;
export const getAppsProxyRoute = () => getPluginRoute('com.vorlinde.apps');
export const getCallsRoute = () => getPluginRoute(Calls.PluginId);

/**
 * Despite its name this is a path too, so the caller has to supply the scheme and host.
 */
export const getWebSocketUrl = () => `${API_PATH}/websocket`;
