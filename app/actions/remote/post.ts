/** Posts from a server, for its store. `fetchOnly` leaves them unstored, and nobody sees then that they load. */
import { attempt } from '@/actions/attempt';
import { storePostsForChannel } from '@/actions/local/post';
import { inPostTurn } from '@/actions/local/post_turn';
import type { Client } from '@/client/rest/client';
import type { GroupLabel } from '@/client/rest/metrics';
import type { ThreadOptions } from '@/client/rest/post';
import { ActionType, General } from '@/constants';
import { lt, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { getPostListEdges, type PostsActionType } from '@/database/operator/handlers/posts_in_channel';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getMyChannel } from '@/database/queries/channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getPostById, getRecentPostsInChannel, queryPostReplies } from '@/database/queries/post';
import { prepareThreadsFromReceivedPosts } from '@/database/queries/thread';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { setFetchingThreadState } from '@/state/fetching_thread';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiPost, ApiPostList } from '@/types/post';
import type { ApiTeam } from '@/types/team';
import { logError } from '@/utils/log';
import { filterPostsInOrderedArray, processPostsFetched } from '@/utils/post';
import { fetchPostAuthors } from './post_author';

const { POST_AROUND_CHUNK_SIZE, POST_CHUNK_SIZE } = General;
const { RECEIVED_AROUND, RECEIVED_BEFORE, RECEIVED_IN_CHANNEL, RECEIVED_IN_THREAD, RECEIVED_NEW, RECEIVED_SINCE } =
  ActionType.POSTS;

/** Of those that are loaded ahead. */
const CHANNELS_AT_ONCE = 10;

type Page = ReturnType<typeof processPostsFetched>;

/** What changed since the channel was last fetched, or its newest page. */
export const fetchPostsForChannel = (
  serverUrl: string,
  channelId: string,
  fetchOnly = false,
  skipAuthors = false,
  groupLabel?: GroupLabel,
) =>
  whileLoading(serverUrl, channelId, fetchOnly, () =>
    attempt('error on fetchPostsForChannel', serverUrl, async ({ database }) => {
      const since = await getFetchPoint(database, channelId);
      const actionType = since ? RECEIVED_SINCE : RECEIVED_IN_CHANNEL;
      const { error, posts, order, previousPostId } = since
        ? await fetchPostsSince(serverUrl, channelId, since, true, groupLabel)
        : await fetchPosts(serverUrl, channelId, 0, POST_CHUNK_SIZE, true, groupLabel);
      if (error) throw error;
      const fetched = { posts, order, actionType, previousPostId, channelId };
      if (!posts.length || !order.length) return { ...fetched, authors: [] };

      const { authors = [] } = skipAuthors ? {} : await fetchPostAuthors(serverUrl, posts, true, groupLabel);
      if (!fetchOnly) {
        const stored = await inPostTurn(serverUrl, () =>
          storePostsForChannel(serverUrl, channelId, posts, order, previousPostId, actionType, authors),
        );
        if (stored.error) throw stored.error;
      }
      return { ...fetched, authors };
    }),
  );

/** 0 for a channel without posts. Those that the server doesn't know yet have their times from the device. */
async function getFetchPoint(database: Database, channelId: string): Promise<number> {
  const { lastFetchedAt = 0 } = (await getMyChannel(database, channelId)) ?? {};
  if (lastFetchedAt) return lastFetchedAt;
  const posts = await getRecentPostsInChannel(database, channelId);
  return posts.find(({ id, pendingPostId }) => id !== pendingPostId)?.createAt ?? 0;
}

/**
 * Has the unread channels ready before somebody opens them: direct and group messages first, then by team in the given
 * order, what was viewed last before the others. A channel that fails leaves its error in its place.
 */
export async function fetchPostsForUnreadChannels(
  serverUrl: string,
  teams: Pick<ApiTeam, 'id'>[],
  channels: ApiChannel[],
  memberships: ApiChannelMembership[],
  excludedChannelId?: string,
  isCRTEnabled = false,
  fetchOnly = false,
  groupLabel?: GroupLabel,
) {
  const channelIds = inOrderOfUse(teams, channels, memberships, isCRTEnabled).filter((id) => id !== excludedChannelId);
  const results: Awaited<ReturnType<typeof fetchPostsForChannel>>[] = [];
  for (let i = 0; i < channelIds.length; i += CHANNELS_AT_ONCE) {
    const group = channelIds.slice(i, i + CHANNELS_AT_ONCE);
    const load = (id: string) => fetchPostsForChannel(serverUrl, id, fetchOnly, true, groupLabel);
    results.push(...(await Promise.all(group.map(load))));
  }
  const posts = results.flatMap((result) => result.posts ?? []);
  if (posts.length) void fetchPostAuthors(serverUrl, posts, false, groupLabel);
  return results;
}

/** The ids of the channels with unread messages. */
function inOrderOfUse(
  teams: Pick<ApiTeam, 'id'>[],
  channels: ApiChannel[],
  memberships: ApiChannelMembership[],
  isCRTEnabled: boolean,
): string[] {
  const places = new Map(teams.map(({ id }, place) => [id, place]));
  const placeOf = ({ team_id }: ApiChannel) => (team_id ? (places.get(team_id) ?? teams.length) : -1);
  const byId = new Map(channels.map((channel) => [channel.id, channel]));
  const unreadIn = (channel: ApiChannel, member: ApiChannelMembership) =>
    isCRTEnabled
      ? (channel.total_msg_count_root ?? 0) - (member.msg_count_root ?? 0)
      : (channel.total_msg_count ?? 0) - (member.msg_count ?? 0);

  return memberships
    .flatMap((member) => {
      const channel = byId.get(member.channel_id);
      if (!channel || channel.delete_at || unreadIn(channel, member) <= 0) return [];
      return { id: channel.id, place: placeOf(channel), viewedAt: member.last_viewed_at };
    })
    .sort((a, b) => a.place - b.place || b.viewedAt - a.viewedAt)
    .map(({ id }) => id);
}

export const fetchPosts = (
  serverUrl: string,
  channelId: string,
  page = 0,
  perPage: number = POST_CHUNK_SIZE,
  fetchOnly = false,
  groupLabel?: GroupLabel,
) =>
  fetchPage(
    { serverUrl, channelId, fetchOnly, groupLabel },
    'fetchPosts',
    RECEIVED_IN_CHANNEL,
    (client, isCRTEnabled) => client.getPosts(channelId, page, perPage, isCRTEnabled, isCRTEnabled, groupLabel),
  );

/** Everything that changed, deletions included. */
export const fetchPostsSince = (
  serverUrl: string,
  channelId: string,
  since: number,
  fetchOnly = false,
  groupLabel?: GroupLabel,
) =>
  fetchPage(
    { serverUrl, channelId, fetchOnly, groupLabel },
    'fetchPostsSince',
    RECEIVED_SINCE,
    (client, isCRTEnabled) => client.getPostsSince(channelId, since, isCRTEnabled, isCRTEnabled, groupLabel),
  );

/** The page before the oldest post that the list shows. */
export const fetchPostsBefore = (
  serverUrl: string,
  channelId: string,
  postId: string,
  perPage: number = POST_CHUNK_SIZE,
  fetchOnly = false,
) =>
  fetchPage({ serverUrl, channelId, fetchOnly }, 'fetchPostsBefore', RECEIVED_BEFORE, (client, isCRTEnabled) =>
    client.getPostsBefore(channelId, postId, 0, perPage, isCRTEnabled, isCRTEnabled),
  );

interface PageOptions {
  serverUrl: string;
  channelId: string;
  fetchOnly: boolean;
  groupLabel?: GroupLabel;
}

const fetchPage = (
  { serverUrl, channelId, fetchOnly, groupLabel }: PageOptions,
  name: string,
  actionType: PostsActionType,
  ask: (client: Client, isCRTEnabled: boolean) => Promise<ApiPostList>,
) =>
  whileLoading(serverUrl, channelId, fetchOnly, () =>
    attempt(`error on ${name}`, serverUrl, async ({ client, database, operator }) => {
      const page = processPostsFetched(await ask(client, await getIsCRTEnabled(database)));
      if (!fetchOnly) {
        await storePage({ serverUrl, operator, groupLabel }, name, actionType, page).catch((error) => {
          if (actionType !== RECEIVED_BEFORE) throw error;
          logError('FETCH POSTS BEFORE ERROR', error);
        });
      }
      return page;
    }),
  );

async function whileLoading<T>(serverUrl: string, channelId: string, isQuiet: boolean, load: () => Promise<T>) {
  if (isQuiet) return load();
  EphemeralStoreSingleton.addLoadingMessagesForChannel(serverUrl, channelId);
  try {
    return await load();
  } finally {
    EphemeralStoreSingleton.stopLoadingMessagesForChannel(serverUrl, channelId);
  }
}

/** For a link to a post: the post with its neighbours on both sides. */
export const fetchPostsAround = (
  serverUrl: string,
  channelId: string,
  postId: string,
  perPage: number = POST_AROUND_CHUNK_SIZE,
  isCRTEnabled = false,
) =>
  attempt('error on fetchPostsAround', serverUrl, async ({ client, operator }) => {
    const flags = { collapsedThreads: isCRTEnabled, collapsedThreadsExtended: isCRTEnabled };
    const [after, thread, before] = await Promise.all([
      client.getPostsAfter(channelId, postId, 0, perPage, isCRTEnabled, isCRTEnabled),
      client.getPostThread(postId, { ...flags, fetchAll: true }),
      client.getPostsBefore(channelId, postId, 0, perPage, isCRTEnabled, isCRTEnabled),
    ]);
    const found = new Map([
      ...filterPostsInOrderedArray(after.posts, after.order),
      ...filterPostsInOrderedArray(thread.posts, [postId]),
      ...filterPostsInOrderedArray(before.posts, before.order),
    ]);
    const posts = [...found.values()];
    const page = { posts, order: [], previousPostId: '' };
    await storePage({ serverUrl, operator }, 'fetchPostsAround', RECEIVED_AROUND, page);
    return { posts };
  });

/** The newest replies, unless the options name a post to go on from. */
export async function fetchPostThread(
  serverUrl: string,
  postId: string,
  options: ThreadOptions = {},
  fetchOnly = false,
  groupLabel?: GroupLabel,
) {
  setFetchingThreadState(postId, true);
  const result = await attempt('error on fetchPostThread', serverUrl, async ({ client, database, operator }) => {
    const isCRTEnabled = await getIsCRTEnabled(database);
    const wanted = { collapsedThreads: isCRTEnabled, collapsedThreadsExtended: isCRTEnabled, ...options };
    const posts = await followThread(database, wanted, (next) => client.getPostThread(postId, next, groupLabel));
    const page = { posts, order: [], previousPostId: '' };
    if (!fetchOnly) await storePage({ serverUrl, operator, groupLabel }, 'fetchPostThread', RECEIVED_IN_THREAD, page);
    return { posts };
  });
  setFetchingThreadState(postId, false);
  return result;
}

/** Page after page, until it meets what is stored: later nobody asks for replies that are missing in between. */
async function followThread(
  database: Database,
  options: ThreadOptions,
  ask: (options: ThreadOptions) => Promise<ApiPostList>,
): Promise<ApiPost[]> {
  const found = new Map<string, ApiPost>();
  let next: ThreadOptions | undefined = options;
  while (next) {
    const { posts } = processPostsFetched(await ask(next));
    const replies = posts.filter(({ id, root_id }) => root_id && !found.has(id));
    for (const post of posts) found.set(post.id, post);
    next = await getNextPage(database, options, replies);
  }
  return [...found.values()];
}

async function getNextPage(
  database: Database,
  options: ThreadOptions,
  replies: ApiPost[],
): Promise<ThreadOptions | undefined> {
  const { direction, fetchAll, fromPost, perPage = POST_CHUNK_SIZE } = options;
  if (fetchAll || !replies.length || replies.length < perPage) return undefined;
  const { firstPost, lastPost } = getPostListEdges(replies);
  const isDown = direction === 'down';
  if (!isDown && (fromPost || !(await isAboveGap(database, firstPost)))) return undefined;
  const { id, create_at } = isDown ? lastPost : firstPost;
  return { ...options, fromPost: id, fromCreateAt: create_at };
}

/** Older replies are stored, but this one isn't. */
async function isAboveGap(database: Database, { id, root_id, create_at }: ApiPost): Promise<boolean> {
  if (await getPostById(database, id)) return false;
  return (
    (await queryPostReplies(database, root_id)
      .extend(where('create_at', lt(create_at)))
      .fetchCount()) > 0
  );
}

export const fetchPostById = (serverUrl: string, postId: string, fetchOnly = false, groupLabel?: GroupLabel) =>
  attempt('error on fetchPostById', serverUrl, async ({ client, operator }) => {
    const post = await client.getPost(postId, groupLabel);
    const page = { posts: [post], order: [post.id], previousPostId: '' };
    if (!fetchOnly) await storePage({ serverUrl, operator, groupLabel }, 'fetchPostById', RECEIVED_NEW, page);
    return { post };
  });

interface Store {
  serverUrl: string;
  operator: ServerDataOperator;
  groupLabel?: GroupLabel;
}

async function storePage(store: Store, name: string, actionType: PostsActionType, page: Page): Promise<void> {
  const { serverUrl, operator, groupLabel } = store;
  const { posts } = page;
  if (!posts.length) return;
  const { authors = [] } = await fetchPostAuthors(serverUrl, posts, true, groupLabel);
  await inPostTurn(serverUrl, async () => {
    const isCRTEnabled = await getIsCRTEnabled(operator.database);
    const models = [
      ...(await operator.handlePosts({ ...page, actionType, prepareRecordsOnly: true })),
      ...(authors.length ? await operator.handleUsers({ users: authors, prepareRecordsOnly: true }) : []),
      ...(isCRTEnabled
        ? await prepareThreadsFromReceivedPosts(operator, posts, actionType === RECEIVED_IN_THREAD)
        : []),
    ];
    await operator.batchRecords(models, name);
  });
}
