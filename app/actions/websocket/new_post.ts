/** Handles events about new posts. Stores the posts at once, then fetches what is missing, such as their authors. */

import { attempt, attemptLocally } from '@/actions/attempt';
import { isChannelShown, isChannelWatched } from '@/actions/local/main_pane';
import { isKeptInThread, prepareLastPostAt, prepareListing, prepareNewPosts } from '@/actions/local/new_post';
import { inSharedPostTurn } from '@/actions/local/post_turn';
import { fetchPostById } from '@/actions/remote/post';
import { fetchPostAuthors } from '@/actions/remote/post_author';
import { openChannelsIfNeeded } from '@/actions/remote/preference';
import { prepareReadByWriting, refreshChannel } from '@/actions/remote/refresh_channel';
import { Events, Post } from '@/constants';
import { DatabaseManagerSingleton, type ServerDatabase } from '@/database/manager/database_manager';
import type { MyChannelModel } from '@/database/models/my_channel';
import { mostlyEmpty, notEq, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { getMyChannel } from '@/database/queries/channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getPostById, queryPostsById, queryPostsChunk } from '@/database/queries/post';
import { getCurrentChannelId, getCurrentUserId } from '@/database/queries/system';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { noteServerTime } from '@/state/server_clock';
import type { ApiPost } from '@/types/post';
import type { WebsocketEventMessage } from '@/types/websocket';
import { gather } from '@/utils/async/gather';
import { DeviceEvents } from '@/utils/device_events';
import { isFromWebhook, isSystemMessage, shouldIgnorePost } from '@/utils/post/post';
import { ensureString, groupBy, pluckUnique } from '@/utils/values';
import { addChannel } from './channel';
import { storeAll } from './handle';
import { parsePost } from './post';

/** How many posts are stored at once, so that the page isn't blocked for long. */
const MOST_AT_ONCE = 200;

interface NewPost {
  post: ApiPost;
  /** The ids of the mentioned users, as a text. */
  mentions: string;
}

/** New posts have arrived in a channel. Some may be for this user alone. */
export const handleNewPostEvents = (serverUrl: string, messages: WebsocketEventMessage[]) =>
  attemptLocally('Failed handleNewPostEvents', serverUrl, async (server) => {
    const news = messages.flatMap(({ data }) => {
      const post = parsePost(data.post);
      return post ? { post, mentions: ensureString(data.mentions) } : [];
    });
    const newest = news.at(-1)?.post.create_at;
    if (newest) noteServerTime(serverUrl, newest);
    const missing = news.length ? await storeNewPosts(serverUrl, news) : new Set();
    const homeless = news.filter(({ post }) => missing.has(post.channel_id));
    if (!homeless.length) return {};
    for (const channelId of new Set(homeless.map(({ post }) => post.channel_id)))
      await addChannel(serverUrl, server, channelId);
    await storeNewPosts(serverUrl, homeless);
    return {};
  });

/** Resolves to the ids of channels that aren't stored, whose posts it leaves out. */
const storeNewPosts = inSharedPostTurn(async (serverUrl, news: NewPost[]): Promise<ReadonlySet<string>> => {
  const server = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
  const { database } = server;
  const missing = new Set<string>();
  const findMissing = async (channelId: string) => {
    if (!(await getMyChannel(database, channelId))) missing.add(channelId);
  };
  await Promise.all(pluckUnique('channel_id')(news.map(({ post }) => post)).map(findMissing));
  const placed = news.filter(({ post }) => !missing.has(post.channel_id));
  const posts = placed.map(({ post }) => post);
  const known = new Set(await queryPostsById(database, pluckUnique('id')(posts)).fetchIds());
  for (const run of runsOf(placed, known)) {
    const areKnown = known.has(run[0]?.post.id ?? '');
    const unseen = await storeAll('storeNewPosts', run, (part) =>
      storeRun(serverUrl, server, { news: part, areKnown }),
    );
    if (unseen.length && DatabaseManagerSingleton.getTrouble(serverUrl)?.reason === 'refused')
      void keepUnread(serverUrl, unseen);
  }
  void fetchMissing(serverUrl, posts);
  return missing;
});

/** The databases for which `keepUnread` was called. */
const full = new WeakSet<Database>();

/**
 * Call it with posts that a full device can't store. The app may have told the server that the current channel is read,
 * which includes what nobody has seen. It is then marked as unread from the first of these posts.
 */
const keepUnread = (serverUrl: string, unseen: NewPost[]) =>
  attempt('error on keepUnread', serverUrl, async ({ client, database }) => {
    const channelId = await getCurrentChannelId(database);
    const first = unseen.find(({ post }) => post.channel_id === channelId);
    if (!first || full.has(database)) return {};
    full.add(database); // once, or it would undo what the user reads on another device
    const { last_viewed_at } = await client.getMyChannelMember(channelId);
    const isRead = last_viewed_at >= first.post.create_at;
    if (isRead) await client.markPostAsUnread(await getCurrentUserId(database), first.post.id);
    return {};
  });

/** Splits posts into runs of which each is stored at once. A reply isn't stored together with its thread's first post. */
function runsOf(news: NewPost[], known: ReadonlySet<string>): NewPost[][] {
  const runs: NewPost[][] = [];
  let run: NewPost[] = [];
  for (const one of news) {
    const { id, root_id } = one.post;
    const mustWait = run.some(
      ({ post }) => post.id === root_id || post.id === id || known.has(post.id) !== known.has(id),
    );
    if (mustWait || !run.length || run.length === MOST_AT_ONCE) {
      run = [];
      runs.push(run);
    }
    run.push(one);
  }
  return runs;
}

/**
 * Stores posts and updates their channels' counts. Posts that were stored before (`areKnown`) only join their channels'
 * lists.
 */
async function storeRun(
  serverUrl: string,
  { database, operator }: ServerDatabase,
  { news, areKnown }: { news: NewPost[]; areKnown: boolean },
) {
  // The event may come after an answer that has told of the post's deletion.
  const isDeleted = ({ id }: ApiPost) => EphemeralStoreSingleton.getPostChangeSince(serverUrl, id, 0)?.deleted;
  const posts = news.map(({ post }) => post).filter((post) => !isDeleted(post));
  for (const { root_id, reply_count } of posts)
    if (root_id && reply_count) EphemeralStoreSingleton.noteReplyCount(serverUrl, root_id, reply_count);
  const isCRTEnabled = await getIsCRTEnabled(database);
  const models = await (areKnown ? prepareListing : prepareNewPosts)(operator, { posts, isCRTEnabled });
  for (const [channelId, ofChannel] of groupBy(news, ({ post }) => post.channel_id)) {
    const channel = await getMyChannel(database, channelId);
    if (!channel) continue;
    const isShown = await isChannelShown(serverUrl, database, channelId);
    const hasLine = isShown && (await hasLineAbove(ofChannel[0]?.post, channel, { isCRTEnabled }));
    for (const one of ofChannel) {
      const isWatched = isShown && isSeenArriving(serverUrl, one.post);
      if (concernsCounts(one.post, { isCRTEnabled }))
        models.push(...(await prepareCounts(serverUrl, channel, { ...one, isShown, isWatched })));
      // The line "New Messages" stays below the posts that the user watches arriving, unless it already stands above
      // earlier ones.
      if (isWatched && !hasLine && !channel.messageCount) models.push(prepareLineBelow(channel, one.post));
      models.push(...(await prepareLastPostAt(database, one.post, { isCRTEnabled })));
    }
  }
  await operator.batchRecords(models, 'handleNewPostEvents');
}

interface Options {
  isCRTEnabled: boolean;
}

const concernsCounts = (post: ApiPost, { isCRTEnabled }: Options): boolean =>
  !shouldIgnorePost(post) && post.type !== Post.POST_TYPES.EPHEMERAL && !isKeptInThread(post, { isCRTEnabled });

const isSeenArriving = (serverUrl: string, { create_at }: ApiPost): boolean =>
  isChannelWatched() && !EphemeralStoreSingleton.isFromBeforeLook(serverUrl, create_at);

/** Whether the line "New Messages" stands somewhere above a post. */
async function hasLineAbove(post: ApiPost | undefined, channel: MyChannelModel, { isCRTEnabled }: Options) {
  const { database, id, lastPostAt, viewedAt } = channel;
  const latest = Math.min(lastPostAt, (post?.create_at ?? 0) - 1);
  if (!viewedAt || latest <= viewedAt) return false;
  const isNew = [
    where('user_id', notEq(await getCurrentUserId(database))),
    ...(isCRTEnabled ? [where('root_id', mostlyEmpty)] : []),
  ];
  const below = queryPostsChunk(database, id, { earliest: viewedAt + 1, latest, limit: 1 }).extend(...isNew);
  return (await below.fetchIds()).length > 0;
}

const prepareLineBelow = (channel: MyChannelModel, { create_at }: ApiPost) =>
  channel.prepareUpdate((row) => {
    row.viewedAt = Math.max(row.viewedAt, create_at);
  });

async function prepareCounts(
  serverUrl: string,
  channel: MyChannelModel,
  { post, mentions, isShown, isWatched }: NewPost & { isShown: boolean; isWatched: boolean },
): Promise<MyChannelModel[]> {
  const userId = await getCurrentUserId(channel.database);
  if (post.user_id === userId && !isSystemMessage(post) && !isFromWebhook(post)) {
    // If the user posted from this device, the line above new messages stays.
    const isFromHere =
      post.create_at <= channel.lastPostAt || (await getPostById(channel.database, post.pending_post_id));
    return prepareReadByWriting(serverUrl, channel, { post, keepViewTimes: Boolean(isFromHere) });
  }
  if (post.create_at <= channel.lastPostAt) {
    // An answer has brought this post, or a newer one, before the event. If the answer was the channel's record, the
    // counts already include the post; if it was a page of posts, they don't. So fetch the right counts.
    void refreshChannel(serverUrl, channel.id);
    return [];
  }
  return [
    channel.prepareUpdate((row) => {
      row.mentionsCount += mentions.includes(userId) ? 1 : 0;
      // While the user watches the channel, the line stays above the messages that were new when the channel was
      // opened, and only these are counted. But in a channel that was marked as unread, all that follows stays unread.
      if (!isWatched || row.manuallyUnread) countUnread(row, post, { isShown });
      row.isUnread = true;
    }),
  ];
}

function countUnread(row: MyChannelModel, { create_at }: ApiPost, { isShown }: { isShown: boolean }) {
  // The event may come so late that the user has opened the channel since the message was written. The line then stands
  // above the message already. It also does while the channel is being opened, which takes a moment.
  const isBelowLine =
    EphemeralStoreSingleton.isSwitchingToChannel(row.id) ||
    (isShown && (create_at <= row.lastViewedAt || row.viewedAt === row.lastViewedAt));
  if (!isBelowLine) {
    // If the user has looked at the channel since the message was written, they were offline and haven't seen it.
    row.lastViewedAt = Math.min(row.lastViewedAt, create_at - 1);
    row.viewedAt = row.lastViewedAt;
    if (!row.isUnread) row.messageCount = 0; // it keeps its value when the channel is read
  }
  row.messageCount += 1;
}

/**
 * Gathers conversations and opens them together: opening each one by itself would hold up the messages in the others.
 */
const withNews = gather(500, openChannelsIfNeeded);

/** Fetches the posts' authors and the first posts of their threads, and shows their conversations in the list. */
const fetchMissing = (serverUrl: string, posts: ApiPost[]) =>
  attemptLocally('Failed fetchMissing', serverUrl, async ({ database }) => {
    void fetchPostAuthors(serverUrl, posts);
    const channelId = await getCurrentChannelId(database);
    for (const post of posts) if (post.channel_id === channelId) stopTyping(post);
    const heard = posts.filter((post) => !shouldIgnorePost(post));
    for (const id of pluckUnique('channel_id')(heard)) withNews.add(serverUrl, id);
    const rootIds = pluckUnique('root_id')(posts).filter(Boolean);
    const stored = rootIds.length ? await queryPostsById(database, rootIds).fetchIds() : [];
    for (const id of rootIds) if (!stored.includes(id)) void fetchPostById(serverUrl, id);
    return {};
  });

const stopTyping = ({ channel_id: channelId, root_id: rootId, user_id: userId }: ApiPost) =>
  DeviceEvents.emit(Events.USER_STOP_TYPING, { channelId, rootId, userId, now: Date.now() });
