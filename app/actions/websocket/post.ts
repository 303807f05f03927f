/** Handles events about posts. Stores the post at once, then fetches what is missing, such as its author. */

import { AppState } from 'react-native';
import { attemptLocally } from '@/actions/attempt';
import { isChannelShown } from '@/actions/local/main_pane';
import { isKeptInThread, newPostType, prepareListing, prepareNewPost } from '@/actions/local/new_post';
import { addPostAcknowledgement, markPostAsDeleted, removePostAcknowledgement } from '@/actions/local/post';
import { inPostTurn } from '@/actions/local/post_turn';
import { updateThread } from '@/actions/local/thread';
import { fetchChannelStats } from '@/actions/remote/load_channels';
import { fetchPostById } from '@/actions/remote/post';
import { fetchPostAuthors } from '@/actions/remote/post_author';
import { openChannelIfNeeded } from '@/actions/remote/preference';
import { markUnreadFrom, prepareReadByWriting, refreshChannel } from '@/actions/remote/refresh_channel';
import { fetchThread } from '@/actions/remote/thread';
import { fetchMissingProfilesByIds } from '@/actions/remote/user';
import { orResync } from '@/actions/resync';
import { Events, Post } from '@/constants';
import type { ServerDatabase } from '@/database/manager/database_manager';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getChannelById, getMyChannel } from '@/database/queries/channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getPostById } from '@/database/queries/post';
import { getCurrentChannelId, getCurrentTeamId, getCurrentUserId } from '@/database/queries/system';
import { getThreadById } from '@/database/queries/thread';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiPost, ApiPostAcknowledgement } from '@/types/post';
import type { WebSocketMessage } from '@/types/websocket';
import { DeviceEvents } from '@/utils/device_events';
import { isFromWebhook, isSystemMessage, shouldIgnorePost } from '@/utils/post/post';
import { ensureNumber, ensureString, safeParseJSON } from '@/utils/values';
import { addChannel } from './channel';
import { handleInPostTurn } from './handle';

/** A new post has arrived, which may be one that only this user sees. */
export const handleNewPostEvent = (serverUrl: string, { data }: WebSocketMessage) =>
  attemptLocally('Failed handleNewPostEvent', serverUrl, async (server) => {
    const { database } = server;
    const post = readPost(data.post);
    if (!post) return {};
    const store = () =>
      inPostTurn(serverUrl, () => storeNewPost(serverUrl, server, { post, mentions: ensureString(data.mentions) }));
    if (!(await store())) {
      if (!(await addChannel(serverUrl, server, post.channel_id))) return {};
      await store();
    }

    if (post.channel_id === (await getCurrentChannelId(database))) stopTyping(post);
    if (post.root_id && !(await getPostById(database, post.root_id))) void fetchPostById(serverUrl, post.root_id);
    void fetchPostAuthors(serverUrl, [post]);
    if (!shouldIgnorePost(post)) void openChannelIfNeeded(serverUrl, post.channel_id);
    return {};
  });

/**
 * Stores a new post and updates the channel's counts. `mentions` holds the ids of the mentioned users. Resolves to
 * false if the channel isn't stored.
 */
async function storeNewPost(
  serverUrl: string,
  { database, operator }: ServerDatabase,
  { post, mentions }: { post: ApiPost; mentions: string },
) {
  const channel = await getMyChannel(database, post.channel_id);
  if (!channel) return false;
  const models: Model[] = (await concernsCounts(database, post))
    ? await prepareCounts(serverUrl, channel, { post, mentions })
    : [];
  const prepare = (await getPostById(database, post.id)) ? prepareListing : prepareNewPost;
  models.push(...(await prepare(serverUrl, operator, post)));
  await operator.batchRecords(models, 'handleNewPostEvent');
  return true;
}

async function concernsCounts(database: Database, post: ApiPost): Promise<boolean> {
  if (shouldIgnorePost(post) || post.type === Post.POST_TYPES.EPHEMERAL) return false;
  return !isKeptInThread(post, { isCRTEnabled: await getIsCRTEnabled(database) });
}

async function prepareCounts(
  serverUrl: string,
  channel: MyChannelModel,
  { post, mentions }: { post: ApiPost; mentions: string },
) {
  const userId = await getCurrentUserId(channel.database);
  if (post.user_id === userId && !isSystemMessage(post) && !isFromWebhook(post)) {
    // If the user posted from this device, the line above new messages stays.
    const isFromHere =
      post.create_at <= channel.lastPostAt || (await getPostById(channel.database, post.pending_post_id));
    return prepareReadByWriting(serverUrl, channel, { post, keepViewTimes: Boolean(isFromHere) });
  }
  if (post.create_at <= channel.lastPostAt) {
    // The post, or a newer one, was stored from an answer before this event. A stored channel includes the post in its
    // counts, a page of posts doesn't change them. So fetch the right counts.
    void refreshChannel(serverUrl, channel.id);
    return [];
  }
  const isShown = await isChannelShown(serverUrl, channel.database, channel.id);
  const isFromBefore = EphemeralStoreSingleton.isFromBeforeLook(post.create_at);
  const isWatched = isShown && !isFromBefore && AppState.currentState === 'active';
  return [
    channel.prepareUpdate((row) => {
      row.mentionsCount += mentions.includes(userId) ? 1 : 0;
      // Who is reading here keeps the line above the messages that were new when the channel was opened, and their count.
      if (!isWatched) countUnread(row, post, { isShown });
      row.isUnread = true;
    }),
  ];
}

function countUnread(row: MyChannelModel, { create_at }: ApiPost, { isShown }: { isShown: boolean }) {
  // An event may come so late that the channel was opened since. The line then stands above its message already.
  const isBelowLine = isShown && (create_at <= row.lastViewedAt || row.viewedAt === row.lastViewedAt);
  if (!isBelowLine) {
    row.viewedAt = row.lastViewedAt;
    if (!row.isUnread) row.messageCount = 0; // it keeps its value when the channel is read
  }
  row.messageCount += 1;
}

const stopTyping = ({ channel_id: channelId, root_id: rootId, user_id: userId }: ApiPost) =>
  DeviceEvents.emit(Events.USER_STOP_TYPING, { channelId, rootId, userId, now: Date.now() });

export const handlePostEdited = (serverUrl: string, { data }: WebSocketMessage) =>
  handleInPostTurn('handlePostEdited', serverUrl, async ({ database, operator }) => {
    const post = readPost(data.post);
    if (!post) return;
    EphemeralStoreSingleton.addPostChange(serverUrl, post.id);
    const stored = await getPostById(database, post.id);
    if (!stored || stored.deleteAt) return;
    if (stored.isPinned !== Boolean(post.is_pinned)) void fetchChannelStats(serverUrl, post.channel_id);
    const actionType = newPostType(post, { isCRTEnabled: await getIsCRTEnabled(database) });
    await operator.handlePosts({ actionType, order: [post.id], posts: [post] });
    void fetchPostAuthors(serverUrl, [post]);
  });

/**
 * Marks the post as deleted. Updates the thread of a reply, even if the reply isn't stored. Deletes the thread of a
 * first post.
 */
export const handlePostDeleted = (serverUrl: string, { data }: WebSocketMessage) =>
  handleInPostTurn('handlePostDeleted', serverUrl, async ({ database, operator }) => {
    const post = readPost(data.post);
    if (!post) return;
    EphemeralStoreSingleton.addPostChange(serverUrl, post.id, { deleted: true });
    const hasThread = isKeptInThread(post, { isCRTEnabled: await getIsCRTEnabled(database) });
    const { model } = (await getPostById(database, post.id))
      ? await markPostAsDeleted(serverUrl, post, { prepareRecordsOnly: true })
      : {};
    const thread = hasThread ? await prepareThread(serverUrl, database, post) : undefined;
    await operator.batchRecords(
      [model, thread].flatMap((record) => record ?? []),
      'handlePostDeleted',
    );
    if (hasThread) await refreshThread(serverUrl, database, post);
    if (!post.root_id) await destroyThread(operator, post.id);
  });

const destroyThread = (operator: ServerDataOperator, id: string) =>
  operator.handleThreads({ threads: [{ id, reply_count: 0, delete_at: Date.now() }] });

/** The event's `reply_count` still includes the deleted reply. */
async function prepareThread(serverUrl: string, database: Database, { root_id, reply_count }: ApiPost) {
  if (!reply_count || !(await getThreadById(database, root_id))) return undefined;
  return (
    await updateThread(serverUrl, root_id, { changes: { reply_count: reply_count - 1 }, prepareRecordsOnly: true })
  ).model;
}

async function refreshThread(serverUrl: string, database: Database, { channel_id, root_id }: ApiPost) {
  const channel = await getChannelById(database, channel_id);
  if (!channel || !(await getThreadById(database, root_id))) return;
  void orResync(serverUrl, fetchThread(serverUrl, channel.teamId || (await getCurrentTeamId(database)), root_id));
}

/**
 * The user has marked a post as unread. The event doesn't tell how many messages are now unread, so fetch the channel.
 */
export const handlePostUnread = (serverUrl: string, { broadcast, data }: WebSocketMessage) =>
  handleInPostTurn('handlePostUnread', serverUrl, async ({ database }) => {
    const channel = await getMyChannel(database, broadcast.channel_id ?? '');
    if (!channel) return;
    await markUnreadFrom(serverUrl, channel, ensureNumber(data.last_viewed_at) + 1);
    void refreshChannel(serverUrl, channel.id);
  });

export const handlePostAcknowledgementAdded = (serverUrl: string, { data }: WebSocketMessage) =>
  changeAcknowledgement('handlePostAcknowledgementAdded', serverUrl, {
    data,
    change: ({ acknowledged_at, post_id, user_id }) => {
      void fetchMissingProfilesByIds(serverUrl, [user_id]);
      return addPostAcknowledgement(serverUrl, post_id, { userId: user_id, acknowledgedAt: acknowledged_at ?? 0 });
    },
  });

export const handlePostAcknowledgementRemoved = (serverUrl: string, { data }: WebSocketMessage) =>
  changeAcknowledgement('handlePostAcknowledgementRemoved', serverUrl, {
    data,
    change: ({ post_id, user_id }) => removePostAcknowledgement(serverUrl, post_id, user_id),
  });

interface ChangeAcknowledgementOptions {
  data: WebSocketMessage['data'];
  change: (acknowledgement: ApiPostAcknowledgement) => Promise<unknown>;
}

const changeAcknowledgement = (name: string, serverUrl: string, { data, change }: ChangeAcknowledgementOptions) =>
  handleInPostTurn(name, serverUrl, async ({ database }) => {
    const acknowledgement = safeParseJSON(data.acknowledgement);
    if (!isAcknowledgement(acknowledgement)) return;
    EphemeralStoreSingleton.addPostChange(serverUrl, acknowledgement.post_id);
    if (await getPostById(database, acknowledgement.post_id)) await change(acknowledgement);
  });

function readPost(text: unknown): ApiPost | undefined {
  const value = safeParseJSON(text);
  return isPost(value) ? value : undefined;
}

const isPost = (value: unknown): value is ApiPost =>
  typeof value === 'object' && value !== null && 'id' in value && 'channel_id' in value;

const isAcknowledgement = (value: unknown): value is ApiPostAcknowledgement =>
  typeof value === 'object' && value !== null && 'post_id' in value && 'user_id' in value;
