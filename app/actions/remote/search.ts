import { attempt } from '@/actions/attempt';
import { getPosts } from '@/actions/local/post';
import { PER_PAGE_DEFAULT } from '@/client/rest/constants';
import type { SearchParameters } from '@/client/rest/post';
import { Config } from '@/constants';
import { SYSTEM_IDENTIFIERS } from '@/constants/database';
import type { ChannelModel } from '@/database/models/channel';
import { getConfigValue } from '@/database/queries/config';
import { queryPostsById } from '@/database/queries/post';
import { getCurrentTeamId, getRecentMentions } from '@/database/queries/system';
import { getCurrentUser } from '@/database/queries/user';
import type { ApiFileInfo } from '@/types/file';
import type { ApiPost } from '@/types/post';
import { isDMorGM } from '@/utils/channel/channel';
import { readFileInfo } from '@/utils/file/file_record';
import { getUtcOffsetForTimeZone } from '@/utils/time/time_zone';
import { getUserTimezone } from '@/utils/user/user';
import { fetchList, refreshLeftOut } from './post_list';

/** Searches posts in one team or, with an empty `teamId`, in all. `matches` holds the words found in each post. */
export const searchPosts = (serverUrl: string, teamId: string, params: SearchParameters) =>
  attempt('error on searchPosts', serverUrl, async ({ client, database, operator }) => {
    const archived = await getConfigValue(database, 'ExperimentalViewArchivedChannels');
    const user = await getCurrentUser(database);
    const question = {
      per_page: PER_PAGE_DEFAULT,
      ...params,
      include_deleted_channels: archived === Config.TRUE,
      // The server expects seconds, not minutes.
      time_zone_offset: getUtcOffsetForTimeZone(getUserTimezone(user)) * 60,
    };
    return fetchList(serverUrl, operator, {
      name: 'searchPosts',
      ask: () => client.searchPostsWithParams(teamId, question),
    });
  });

interface FoundFile extends ApiFileInfo {
  /** The `props` of the file's post, if it is stored. */
  postProps?: ApiPost['props'];
}

/**
 * Searches files in one team or, with an empty `teamId`, in all. For a direct or group message, which belongs to no
 * team, searches in the current team.
 */
export const searchFiles = (
  serverUrl: string,
  teamId: string,
  { terms, channel }: { channel?: ChannelModel } & Pick<SearchParameters, 'terms'>,
) =>
  attempt('error on searchFiles', serverUrl, async ({ client, database }) => {
    const searched = channel && isDMorGM(channel) ? await getCurrentTeamId(database) : teamId;
    const { file_infos } = await client.searchFiles(searched, terms, { isOrSearch: false });
    const found = Object.values(file_infos ?? {}).flatMap((file) => readFileInfo(file) ?? []);
    const posts = await getPosts(serverUrl, [...new Set(found.flatMap(({ post_id }) => post_id || []))]);
    const propsById = new Map(posts.map(({ id, props }) => [id, props]));
    const files = found.map(
      (file): FoundFile => (file.post_id ? { ...file, postProps: propsById.get(file.post_id) ?? {} } : file),
    );
    return { files, channels: [...new Set(found.flatMap(({ channel_id }) => channel_id || []))] };
  });

/**
 * Fetches posts that mention the current user, but not those that only mention a whole channel. The first page replaces
 * the stored list of mentions, unless `keepsListed` is set. Later pages are added to the list.
 */
export const fetchRecentMentions = (serverUrl: string, page = 0, { keepsListed = page > 0 } = {}) =>
  attempt('error on fetchRecentMentions', serverUrl, async ({ database, operator }) => {
    const user = await getCurrentUser(database);
    if (!user) return { posts: [], order: [] };
    // Unquoted, each word of a name would be found by itself.
    const keys = user.userMentionKeys.map(({ key }) => (/\S\s+\S/.test(key) ? `"${key.trim()}"` : key)).join(' ');
    const result = await searchPosts(serverUrl, '', { terms: `${keys.trim()} `, is_or_search: true, page });
    if (result.error) return { error: result.error };
    const listed = keepsListed ? await getRecentMentions(database) : [];
    const value = JSON.stringify([...new Set([...listed, ...result.order])]);
    const systems = [{ id: SYSTEM_IDENTIFIERS.RECENT_MENTIONS, value }];
    await operator.handleSystem({ systems, prepareRecordsOnly: false });
    const stored = await queryPostsById(database, listed).fetch();
    await refreshLeftOut(serverUrl, operator, { stored, list: result, page, perPage: PER_PAGE_DEFAULT });
    return result;
  });
