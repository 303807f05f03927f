/** Fetches lists of posts from different channels or times, such as saved posts and search results. */

import { attempt } from '@/actions/attempt';
import { isNotFound } from '@/actions/lost_answer';
import { type PageOptions, PER_PAGE_DEFAULT } from '@/client/rest/constants';
import type { PostModel } from '@/database/models/post';
import { oneOf, where } from '@/database/objects/conditions';
import { prepareMissingChannelsForAllTeams } from '@/database/operator/channel_preparation';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { prepareThreadsFromReceivedPosts } from '@/database/operator/thread_preparation';
import { prepareUsers } from '@/database/operator/user';
import { queryAllMyChannel } from '@/database/queries/channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { queryPinnedPostsInChannel, queryPostsById } from '@/database/queries/post';
import { querySavedPostsPreferences } from '@/database/queries/preference';
import { getCurrentUserId } from '@/database/queries/system';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiPost, ApiPostList } from '@/types/post';
import { filterPostsInOrderedArray } from '@/utils/post/post';
import { pluckUnique } from '@/utils/values';
import { fetchPostById, removeGonePosts, storeFetched } from './post';
import { fetchPostAuthors } from './post_author';

export const fetchPinnedPosts = (serverUrl: string, channelId: string) =>
  attempt('error on fetchPinnedPosts', serverUrl, async ({ client, database, operator }) => {
    const ask = () => client.getPinnedPosts(channelId);
    const list = await fetchList(serverUrl, operator, { name: 'fetchPinnedPosts', ask });
    const stored = await queryPinnedPostsInChannel(database, channelId).fetch();
    await refreshLeftOut(serverUrl, operator, { stored, list });
    return list;
  });

interface FetchSavedPostsOptions {
  teamId?: string;
  channelId?: string;
  perPage?: number;
}

/** Fetches the current user's saved posts: of a team, of a channel or, without either, all of them. */
export const fetchSavedPosts = (
  serverUrl: string,
  page = 0,
  { teamId, channelId, perPage = PER_PAGE_DEFAULT }: FetchSavedPostsOptions = {},
) =>
  attempt('error on fetchSavedPosts', serverUrl, async ({ client, database, operator }) => {
    const userId = await getCurrentUserId(database);
    const ask = () => client.getSavedPosts(userId, { teamId, channelId, page, perPage });
    const list = await fetchList(serverUrl, operator, { name: 'fetchSavedPosts', ask });
    if (teamId || channelId) return list;
    const ids = pluckUnique('name')(await querySavedPostsPreferences(database, { value: 'true' }).fetch());
    const stored = await queryPostsById(database, ids).fetch();
    await refreshLeftOut(serverUrl, operator, { stored, list, page, perPage });
    return list;
  });

/** How many posts are looked up at a time. For an answer that is empty by mistake it could be hundreds. */
const MOST_LOOKED_UP = 20;

/**
 * Looks up the newest stored posts that the server leaves out of a list: they may have been deleted or changed while
 * this device wasn't told. Deletes those that are gone. A page only tells about the time between its first and its last
 * post. The first page also tells about all newer posts, and a page that isn't full about all older ones.
 */
export async function refreshLeftOut(
  serverUrl: string,
  operator: ServerDataOperator,
  {
    stored,
    list,
    page = 0,
    perPage = Number.POSITIVE_INFINITY,
  }: PageOptions & { stored: PostModel[]; list: { order: string[]; posts: ApiPost[] } },
) {
  const times = list.posts.map(({ create_at }) => create_at);
  const from = list.order.length < perPage ? 0 : Math.min(...times);
  const to = page ? Math.max(...times) : Number.POSITIVE_INFINITY;
  const listed = new Set(list.order);
  const leftOut = stored
    .filter(
      ({ id, createAt, pendingPostId }) => createAt > from && createAt < to && !listed.has(id) && id !== pendingPostId,
    )
    .toSorted((one, other) => other.createAt - one.createAt)
    .slice(0, MOST_LOOKED_UP);
  const gone = await Promise.all(
    leftOut.map(async ({ id }) => (isNotFound((await fetchPostById(serverUrl, id)).error) ? id : [])),
  );
  await removeGonePosts(serverUrl, operator, gone.flat());
}

/**
 * Fetches and stores a list of posts. Other posts may be missing between them, so no stretch of a channel
 * (`PostsInChannel`) is widened.
 */
export async function fetchList(
  serverUrl: string,
  operator: ServerDataOperator,
  { name, ask }: { name: string; ask: () => Promise<Partial<ApiPostList>> },
) {
  const changeCount = EphemeralStoreSingleton.countPostChanges();
  const { matches, ...list } = await ask();
  const order = list.order ?? [];
  const posts = [...filterPostsInOrderedArray(list.posts, order).values()];
  if (!posts.length) return { order, posts, matches };

  const [{ authors: users = [] }, { channels = [], channelMemberships = [] }] = await Promise.all([
    fetchPostAuthors(serverUrl, posts, { fetchOnly: true }),
    fetchMissingChannelsFromPosts(serverUrl, posts, { fetchOnly: true }),
  ]);
  await storeFetched(serverUrl, { database: operator.database, posts, changeCount }, async (current) => {
    const isCRTEnabled = await getIsCRTEnabled(operator.database);
    const prepared = await Promise.all([
      users.length ? prepareUsers(operator, users) : [],
      ...(channels.length
        ? prepareMissingChannelsForAllTeams(operator, channels, { channelMembers: channelMemberships, isCRTEnabled })
        : []),
      operator.handlePosts({ actionType: '', posts: current, prepareRecordsOnly: true }),
      isCRTEnabled ? prepareThreadsFromReceivedPosts(operator, current, { updateLastFetchedAt: false }) : [],
    ]);
    await operator.batchRecords(prepared.flat(), name);
  });
  return { order, posts, matches };
}

/** Fetches the channels of posts as far as they aren't stored. Skips those that can't be fetched. */
export const fetchMissingChannelsFromPosts = (
  serverUrl: string,
  posts: readonly Pick<ApiPost, 'channel_id'>[],
  { fetchOnly = false }: { fetchOnly?: boolean } = {},
) =>
  attempt('error on fetchMissingChannelsFromPosts', serverUrl, async ({ client, database, operator }) => {
    const missing = new Set(posts.map(({ channel_id }) => channel_id));
    const stored = queryAllMyChannel(database).extend(where('id', oneOf([...missing])));
    for (const id of await stored.fetchIds()) missing.delete(id);
    const answers = await Promise.allSettled(
      Array.from(missing, (id) => Promise.all([client.getChannel(id), client.getMyChannelMember(id)])),
    );
    const found = answers.flatMap((answer) => (answer.status === 'fulfilled' ? [answer.value] : []));
    const failure = answers.find((answer) => answer.status === 'rejected');
    if (failure && !found.length) throw failure.reason;
    const channels: ApiChannel[] = found.map(([channel]) => channel);
    const channelMemberships: ApiChannelMembership[] = found.map(([, membership]) => membership);

    if (!fetchOnly && found.length) {
      const isCRTEnabled = await getIsCRTEnabled(database);
      const pending = prepareMissingChannelsForAllTeams(operator, channels, {
        channelMembers: channelMemberships,
        isCRTEnabled,
      });
      await operator.batchRecords((await Promise.all(pending)).flat(), 'fetchMissingChannelsFromPosts');
    }
    return { channels, channelMemberships };
  });
