/** Fetches and stores posts. `fetchOnly` doesn't store them, and shows no loading indicator. */
import { attempt, type FetchOptions, OutdatedAnswer } from '@/actions/attempt';
import { noteFirstPost, storePostsForChannel } from '@/actions/local/post';
import { inPostTurn } from '@/actions/local/post_turn';
import { patiently } from '@/actions/resync';
import { keepWishes } from '@/actions/wish/wish';
import type { Client } from '@/client/rest/client';
import type { GroupLabel } from '@/client/rest/metrics';
import { ActionType, General } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { Database } from '@/database/objects/database';
import { prepareDeletePosts } from '@/database/operator/post_deletion';
import type { PostsActionType } from '@/database/operator/posts_in_channel';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { prepareThreadsFromReceivedPosts } from '@/database/operator/thread_preparation';
import { prepareUsers } from '@/database/operator/user';
import { getFetchedChannelIds, getMyChannel } from '@/database/queries/channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getPostById, getRecentPostsInChannel, queryPostsById, queryPostsInChannel } from '@/database/queries/post';
import { getThreadById } from '@/database/queries/thread';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiPost, ApiPostList } from '@/types/post';
import type { ApiTeam } from '@/types/team';
import { logError } from '@/utils/log';
import { filterPostsInOrderedArray, processPostsFetched } from '@/utils/post/post';
import { recordsIn } from '@/utils/values';
import { fetchMissingAuthors, fetchPostAuthors } from './post_author';
import { followThread } from './thread_pages';
import { type Walk, walkThread } from './thread_walk';

const { POST_AROUND_CHUNK_SIZE, POST_CHUNK_SIZE } = General;
const { RECEIVED_AROUND, RECEIVED_BEFORE, RECEIVED_IN_CHANNEL, RECEIVED_IN_THREAD, RECEIVED_SINCE } = ActionType.POSTS;

/** How many unread channels are fetched at the same time. */
const CHANNELS_AT_ONCE = 10;

/** The newest call of `fetchPostsForUnreadChannels`, by server URL. */
const newestCalls = new Map<string, symbol>();

type Page = ReturnType<typeof processPostsFetched>;

/** Fetches what has changed since the last fetch of the channel or, without one, its newest page. */
export const fetchPostsForChannel = (
  serverUrl: string,
  channelId: string,
  { fetchOnly = false, skipAuthors = false, groupLabel }: FetchOptions & { skipAuthors?: boolean } = {},
) =>
  whileLoading(serverUrl, channelId, {
    isQuiet: fetchOnly,
    load: () =>
      attempt('error on fetchPostsForChannel', serverUrl, async ({ database }) => {
        const changeCount = EphemeralStoreSingleton.countPostChanges();
        const myChannel = await getMyChannel(database, channelId);
        const since = await getFetchPoint(database, channelId);
        const fetchedUntil = myChannel?.lastFetchedAt ?? 0;
        const actionType = since ? RECEIVED_SINCE : RECEIVED_IN_CHANNEL;
        const { error, posts, order, previousPostId } = since
          ? await fetchPostsSince(serverUrl, channelId, { since, fetchOnly: true, groupLabel })
          : await fetchPosts(serverUrl, channelId, { fetchOnly: true, groupLabel });
        if (error) throw error;
        if (!fetchOnly) EphemeralStoreSingleton.noteEmptyAnswer(serverUrl, channelId, !since && !order.length);
        if (!fetchOnly && !skipAuthors) void fetchMissingAuthors(serverUrl, { channelId, groupLabel });
        const fetched = { posts, order, actionType, previousPostId, channelId };
        if (!posts.length || !order.length) return { ...fetched, authors: [] };

        const { authors = [] } = skipAuthors
          ? {}
          : await fetchPostAuthors(serverUrl, posts, { fetchOnly: true, groupLabel });
        if (fetchOnly) return { ...fetched, authors };
        await storeFetched(serverUrl, { database, posts, changeCount }, async (current) => {
          // If the user has left the channel during the request, its record is gone, or is a new one if they have
          // joined it again. The answer then doesn't fit what is stored.
          if (myChannel && (await getMyChannel(database, channelId)) !== myChannel) return;
          const reached = Math.max(fetchedUntil, myChannel?.lastFetchedAt ?? 0);
          const stored = await storePostsForChannel(serverUrl, channelId, {
            posts: current,
            order,
            previousPostId,
            actionType,
            since,
            users: authors,
            // An earlier request has stored the channel's first page meanwhile, and set `lastFetchedAt` back to the
            // page's end. Posts between that and `since` are still missing.
            hasGap: (myChannel?.lastFetchedAt ?? 0) < fetchedUntil,
          });
          if (stored.error) throw stored.error;
          if (!since) await noteFirstPost(serverUrl, channelId, fetched);
          if (myChannel && myChannel.lastFetchedAt < reached) fetchRest(serverUrl, channelId);
        });
        return { ...fetched, authors };
      }),
  });

/**
 * Fetches what others may have written between the channel's first page and a newer message, which was stored before
 * that page came.
 */
function fetchRest(serverUrl: string, channelId: string): void {
  void fetchPostsForChannel(serverUrl, channelId);
}

/**
 * The time from which to ask for changes, or 0 to fetch the newest page instead. It is 0 for a channel without a
 * stretch (a span of time from which all posts are stored), since older posts would be missing. Unsent posts don't
 * count, because their times are the device's.
 */
async function getFetchPoint(database: Database, channelId: string): Promise<number> {
  if (!(await queryPostsInChannel(database, channelId).fetchCount())) return 0;
  const { lastFetchedAt = 0 } = (await getMyChannel(database, channelId)) ?? {};
  if (lastFetchedAt) return lastFetchedAt;
  const posts = await getRecentPostsInChannel(database, channelId);
  return posts.find(({ id, pendingPostId }) => id !== pendingPostId)?.createAt ?? 0;
}

interface FetchPostsForUnreadChannelsOptions extends FetchOptions {
  channels: ApiChannel[];
  memberships: ApiChannelMembership[];
  excludedChannelId?: string;
  isCRTEnabled?: boolean;
}

/**
 * Fetches the posts of unread channels before the user opens them: first direct and group messages, then by `teams`,
 * and within a team the last viewed first. Leaves out channels that have no new posts since their last fetch: what was
 * edited there comes when they are opened. The result has an entry for each other channel, with its `error` if it
 * failed.
 *
 * On a big server this takes minutes. If it is called again meanwhile, as after a reconnect, the earlier call ends,
 * since the later one asks for all that is left. Calls with `fetchOnly` go on beside the others.
 */
export async function fetchPostsForUnreadChannels(
  serverUrl: string,
  teams: Pick<ApiTeam, 'id'>[],
  {
    channels,
    memberships,
    excludedChannelId,
    isCRTEnabled = false,
    fetchOnly = false,
    groupLabel,
  }: FetchPostsForUnreadChannelsOptions,
) {
  const call = Symbol(serverUrl);
  if (!fetchOnly) newestCalls.set(serverUrl, call);
  const goesOn = () => fetchOnly || newestCalls.get(serverUrl) === call;
  const database = DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;
  const fetched = database ? await getFetchedChannelIds(database) : new Set();
  const channelIds = inOrderOfUse(teams, channels, { memberships, isCRTEnabled }).filter(
    (id) => id !== excludedChannelId && !fetched.has(id),
  );
  const results: Awaited<ReturnType<typeof fetchPostsForChannel>>[] = [];
  for (let i = 0; i < channelIds.length && goesOn(); i += CHANNELS_AT_ONCE) {
    const group = channelIds.slice(i, i + CHANNELS_AT_ONCE);
    const load = (id: string) =>
      patiently(serverUrl, () => fetchPostsForChannel(serverUrl, id, { skipAuthors: true, fetchOnly, groupLabel }));
    results.push(...(await Promise.all(group.map(load))));
  }
  const posts = results.flatMap((result) => result.posts ?? []);
  if (posts.length && !fetchOnly) void fetchPostAuthors(serverUrl, posts, { groupLabel });
  return results;
}

/** The ids of unread channels, in the order in which to fetch them. */
function inOrderOfUse(
  teams: Pick<ApiTeam, 'id'>[],
  channels: ApiChannel[],
  { memberships, isCRTEnabled }: { memberships: ApiChannelMembership[]; isCRTEnabled: boolean },
): string[] {
  const ranks = new Map(teams.map(({ id }, rank) => [id, rank]));
  const rankOf = ({ team_id }: ApiChannel) => (team_id ? (ranks.get(team_id) ?? teams.length) : -1);
  const byId = new Map(channels.map((channel) => [channel.id, channel]));
  const unreadIn = (channel: ApiChannel, member: ApiChannelMembership) =>
    isCRTEnabled
      ? (channel.total_msg_count_root ?? 0) - (member.msg_count_root ?? 0)
      : (channel.total_msg_count ?? 0) - (member.msg_count ?? 0);

  return memberships
    .flatMap((member) => {
      const channel = byId.get(member.channel_id);
      if (!channel || channel.delete_at || unreadIn(channel, member) <= 0) return [];
      return { id: channel.id, rank: rankOf(channel), viewedAt: member.last_viewed_at };
    })
    .sort((a, b) => a.rank - b.rank || b.viewedAt - a.viewedAt)
    .map(({ id }) => id);
}

export const fetchPosts = (
  serverUrl: string,
  channelId: string,
  {
    page = 0,
    perPage = POST_CHUNK_SIZE,
    fetchOnly = false,
    groupLabel,
  }: FetchOptions & { page?: number; perPage?: number } = {},
) =>
  fetchPage({ serverUrl, channelId, fetchOnly, groupLabel }, 'fetchPosts', {
    actionType: RECEIVED_IN_CHANNEL,
    ask: (client, threads) => client.getPosts(channelId, { ...threads, page, perPage, groupLabel }),
  });

/** Fetches all posts that have changed since a time, including deleted ones. */
export const fetchPostsSince = (
  serverUrl: string,
  channelId: string,
  { since, fetchOnly = false, groupLabel }: FetchOptions & { since: number },
) =>
  fetchPage({ serverUrl, channelId, fetchOnly, groupLabel }, 'fetchPostsSince', {
    actionType: RECEIVED_SINCE,
    ask: (client, threads) => client.getPostsSince(channelId, since, { ...threads, groupLabel }),
  });

/** Fetches the page before the oldest post in the list. */
export const fetchPostsBefore = (
  serverUrl: string,
  channelId: string,
  { postId, perPage = POST_CHUNK_SIZE, fetchOnly = false }: { postId: string; perPage?: number; fetchOnly?: boolean },
) =>
  fetchPage({ serverUrl, channelId, fetchOnly }, 'fetchPostsBefore', {
    actionType: RECEIVED_BEFORE,
    ask: (client, threads) => client.getPostsBefore(channelId, postId, { ...threads, perPage }),
  });

interface PageOptions {
  serverUrl: string;
  channelId: string;
  fetchOnly: boolean;
  groupLabel?: GroupLabel;
}

interface FetchPageOptions {
  actionType: PostsActionType;
  ask: (client: Client, threads: ReturnType<typeof threadFlags>) => Promise<ApiPostList>;
}

const threadFlags = (isCRTEnabled: boolean) => ({
  collapsedThreads: isCRTEnabled,
  collapsedThreadsExtended: isCRTEnabled,
});

const fetchPage = (
  { serverUrl, channelId, fetchOnly, groupLabel }: PageOptions,
  name: string,
  { actionType, ask }: FetchPageOptions,
) =>
  whileLoading(serverUrl, channelId, {
    isQuiet: fetchOnly,
    load: () =>
      attempt(`error on ${name}`, serverUrl, async ({ client, database, operator }) => {
        const store = openStore(serverUrl, operator, groupLabel);
        const answer = await ask(client, threadFlags(await getIsCRTEnabled(database)));
        const page = processPostsFetched(answer);
        if (!fetchOnly) {
          await storePage(store, name, { actionType, page }).catch((error) => {
            if (actionType !== RECEIVED_BEFORE) throw error;
            // `OutdatedAnswer` means that all posts were deleted meanwhile: the list then begins anew with the newest
            // page.
            if (!(error instanceof OutdatedAnswer)) logError('FETCH POSTS BEFORE ERROR', error);
          });
        }
        return page;
      }),
  });

async function whileLoading<T extends { error?: unknown }>(
  serverUrl: string,
  channelId: string,
  { isQuiet, load }: { isQuiet: boolean; load: () => Promise<T> },
) {
  if (isQuiet) return load();
  EphemeralStoreSingleton.addLoadingMessagesForChannel(serverUrl, channelId);
  try {
    const result = await load();
    EphemeralStoreSingleton.setMessagesFailedForChannel(serverUrl, channelId, Boolean(result.error));
    return result;
  } finally {
    EphemeralStoreSingleton.stopLoadingMessagesForChannel(serverUrl, channelId);
  }
}

interface FetchPostsAroundOptions {
  postId: string;
  perPage?: number;
  isCRTEnabled?: boolean;
}

/** Fetches a post with its neighbours on both sides, for a permalink. */
export const fetchPostsAround = (
  serverUrl: string,
  channelId: string,
  { postId, perPage = POST_AROUND_CHUNK_SIZE, isCRTEnabled = false }: FetchPostsAroundOptions,
) =>
  attempt('error on fetchPostsAround', serverUrl, async ({ client, operator }) => {
    const store = openStore(serverUrl, operator);
    const flags = threadFlags(isCRTEnabled);
    const [after, thread, before] = await Promise.all([
      client.getPostsAfter(channelId, postId, { ...flags, perPage }),
      client.getPostThread(postId, { ...flags, fetchAll: true }),
      client.getPostsBefore(channelId, postId, { ...flags, perPage }),
    ]);
    const found = new Map([
      ...filterPostsInOrderedArray(after.posts, after.order),
      ...filterPostsInOrderedArray(thread.posts, [postId]),
      ...filterPostsInOrderedArray(before.posts, before.order),
    ]);
    const posts = [...found.values()];
    const page = { posts, order: [], previousPostId: '' };
    await storePage(store, 'fetchPostsAround', { actionType: RECEIVED_AROUND, page });
    return { posts };
  });

interface RepliesOptions extends FetchOptions {
  /** Asks for the whole thread at once. */
  fetchAll?: boolean;
  perPage?: number;
  /** The id and the creation time of the reply before which to fetch a page. */
  fromPost?: string;
  fromCreateAt?: number;
}

/**
 * Fetches a thread down to where its list begins. With `fromPost` or `fetchAll`, one request is all, and nothing makes it
 * again. With `fetchOnly`, nothing makes a failed request again either.
 */
export const fetchPostThread = (serverUrl: string, postId: string, options: RepliesOptions = {}) =>
  options.fromPost || options.fetchAll || options.fetchOnly
    ? fetchReplies(serverUrl, postId, options)
    : walkThread(serverUrl, postId, (walk) => fetchReplies(serverUrl, postId, { ...options, walk }));

/** Fetches a thread's newest replies before it is opened. Those before them may be missing until then. */
export const fetchNewestReplies = (serverUrl: string, rootId: string) =>
  fetchReplies(serverUrl, rootId, { isSinglePage: true });

const fetchReplies = (
  serverUrl: string,
  postId: string,
  {
    fetchOnly = false,
    groupLabel,
    isSinglePage,
    walk,
    ...options
  }: RepliesOptions & { isSinglePage?: boolean; walk?: Walk },
) =>
  attempt('error on fetchPostThread', serverUrl, async ({ client, database, operator }) => {
    const target = openStore(serverUrl, operator, groupLabel);
    const isCRTEnabled = await getIsCRTEnabled(database);
    // If the post from which to go on is no longer stored, the thread begins anew with its newest replies.
    const place = options.fromPost && !(await getPostById(database, options.fromPost)) ? {} : options;
    const { posts, goneIds, hasMore } = await followThread(database, postId, {
      options: { ...threadFlags(isCRTEnabled), ...place },
      ask: (next) => {
        const request = () => client.getPostThread(postId, { ...next, groupLabel });
        return walk ? walk.ask(request) : request();
      },
      store: async (posts) => {
        if (fetchOnly) return;
        const page = { posts, order: [], previousPostId: '' };
        await storePage(target, 'fetchPostThread', { actionType: RECEIVED_IN_THREAD, page });
        walk?.noteStored();
      },
      isSinglePage,
    });
    if (!fetchOnly) await removeGonePosts(serverUrl, operator, goneIds);
    return { posts, hasMore };
  });

/** Deletes posts that the server no longer has. Unsent ones stay, and so do replies that aren't named too. */
export async function removeGonePosts(serverUrl: string, operator: ServerDataOperator, ids: string[]): Promise<void> {
  if (!ids.length) return;
  await inPostTurn(serverUrl, async () => {
    const posts = await queryPostsById(operator.database, ids).fetch();
    await operator.batchRecords(await prepareDeletePosts(operator.database, posts), 'removeGonePosts');
  });
}

export const fetchPostById = (
  serverUrl: string,
  postId: string,
  { fetchOnly = false, groupLabel }: FetchOptions = {},
) =>
  attempt('error on fetchPostById', serverUrl, async ({ client, operator }) => {
    const store = openStore(serverUrl, operator, groupLabel);
    const post = await client.getPost(postId, groupLabel);
    // `RECEIVED_AROUND` because the posts before and after it may be missing.
    const page = { posts: [post], order: [], previousPostId: '' };
    if (!fetchOnly) await storePage(store, 'fetchPostById', { actionType: RECEIVED_AROUND, page });
    return { post };
  });

interface Store {
  serverUrl: string;
  operator: ServerDataOperator;
  groupLabel?: GroupLabel;
  changeCount: number;
}

/** Call it before the request, since `changeCount` tells which posts events have changed since then. */
const openStore = (serverUrl: string, operator: ServerDataOperator, groupLabel?: GroupLabel): Store => ({
  serverUrl,
  operator,
  groupLabel,
  changeCount: EphemeralStoreSingleton.countPostChanges(),
});

async function storePage(
  store: Store,
  name: string,
  { actionType, page }: { actionType: PostsActionType; page: Page },
): Promise<void> {
  const { serverUrl, operator, groupLabel, changeCount } = store;
  const { database } = operator;
  if (!page.posts.length) return;
  const { authors = [] } = await fetchPostAuthors(serverUrl, page.posts, { fetchOnly: true, groupLabel });
  await storeFetched(serverUrl, { database, posts: page.posts, changeCount }, async (posts) => {
    const isCRTEnabled = await getIsCRTEnabled(database);
    const models = [
      ...(await operator.handlePosts({ ...page, posts, actionType, prepareRecordsOnly: true })),
      ...(authors.length ? await prepareUsers(operator, authors) : []),
      ...(isCRTEnabled
        ? await prepareThreadsFromReceivedPosts(operator, posts, {
            updateLastFetchedAt: actionType === RECEIVED_IN_THREAD,
          })
        : []),
    ];
    await operator.batchRecords(models, name);
  });
}

/**
 * Runs `store` within a post turn, with the posts that are still current, and then shows the open wishes about them
 * again. `changeCount` is from before the request.
 */
export async function storeFetched(
  serverUrl: string,
  { database, ...fetched }: { database: Database; posts: ApiPost[]; changeCount: number },
  store: (current: ApiPost[]) => Promise<unknown>,
) {
  for (const { id, delete_at } of fetched.posts)
    if (delete_at) EphemeralStoreSingleton.addPostChange(serverUrl, id, { deleted: true });
  await inPostTurn(serverUrl, async () => {
    const current = await withoutOutdated(serverUrl, database, fetched);
    const { changeCount } = fetched;
    await store(await Promise.all(current.map((post) => withNewReplies(serverUrl, database, { post, changeCount }))));
  });
  await keepWishes(serverUrl);
}

/**
 * If replies have come or gone since `changeCount`, takes their number from the events, and adds the stored
 * participants, who may have written them.
 */
async function withNewReplies(
  serverUrl: string,
  database: Database,
  { post, changeCount }: { post: ApiPost; changeCount: number },
): Promise<ApiPost> {
  const reply_count = EphemeralStoreSingleton.getReplyCountSince(serverUrl, post.id, changeCount);
  if (reply_count === undefined) return post;
  const stored = (await (await getThreadById(database, post.id))?.participants.fetch()) ?? [];
  const participants = [...recordsIn(post.participants), ...stored.map(({ userId }) => ({ id: userId }))];
  return { ...post, reply_count, participants };
}

/**
 * Removes posts that events have changed since `changeCount`, and fetches these again. A changed post that isn't stored
 * yet is kept for now, unless it was deleted: its old version is better than none. If collapsed threads were switched
 * on or off meanwhile, the whole answer is outdated: it lacks replies, or has too many. Call it within `inPostTurn`.
 */
export async function withoutOutdated(
  serverUrl: string,
  database: Database,
  { posts, changeCount }: { posts: ApiPost[]; changeCount: number },
) {
  if (EphemeralStoreSingleton.werePostsEmptiedSince(serverUrl, changeCount)) throw new OutdatedAnswer();
  const outdated = new Set<string>();
  for (const { id, delete_at } of posts) {
    const change = delete_at ? undefined : EphemeralStoreSingleton.getPostChangeSince(serverUrl, id, changeCount);
    if (!change) continue;
    if (!change.deleted) void fetchPostById(serverUrl, id);
    if (change.deleted || (await getPostById(database, id))) outdated.add(id);
  }
  return posts.filter(({ id }) => !outdated.has(id));
}
