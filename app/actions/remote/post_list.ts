/** Fetches lists of posts from different channels or times, such as saved posts and search results. */

import { attempt } from '@/actions/attempt';
import type { PageOptions } from '@/client/rest/constants';
import { oneOf, where } from '@/database/objects/conditions';
import { prepareMissingChannelsForAllTeams } from '@/database/operator/channel_preparation';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { prepareThreadsFromReceivedPosts } from '@/database/operator/thread_preparation';
import { queryAllMyChannel } from '@/database/queries/channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getCurrentUserId } from '@/database/queries/system';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiPost, ApiPostList } from '@/types/post';
import { filterPostsInOrderedArray } from '@/utils/post/post';
import { storeFetched } from './post';
import { fetchPostAuthors } from './post_author';

export const fetchPinnedPosts = (serverUrl: string, channelId: string) =>
  attempt('error on fetchPinnedPosts', serverUrl, ({ client, operator }) =>
    fetchList(serverUrl, operator, { name: 'fetchPinnedPosts', ask: () => client.getPinnedPosts(channelId) }),
  );

/** Fetches the current user's saved posts, of all teams and channels or only of the given ones. */
export const fetchSavedPosts = (
  serverUrl: string,
  { teamId, channelId, page, perPage }: PageOptions & { teamId?: string; channelId?: string } = {},
) =>
  attempt('error on fetchSavedPosts', serverUrl, async ({ client, database, operator }) => {
    const userId = await getCurrentUserId(database);
    const ask = () => client.getSavedPosts(userId, { channelId, teamId, page, perPage });
    return fetchList(serverUrl, operator, { name: 'fetchSavedPosts', ask });
  });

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
      users.length ? operator.handleUsers({ users, prepareRecordsOnly: true }) : [],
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
