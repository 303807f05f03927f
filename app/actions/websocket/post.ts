/** What a server tells of posts. Stores are changed in turn; requests are made before, so that none holds others up. */
import { DeviceEventEmitter } from 'react-native';
import { attemptLocally } from '@/actions/attempt';
import { markChannelAsViewed } from '@/actions/local/channel';
import { isKeptInThread, newPostType, prepareNewPost } from '@/actions/local/new_post';
import { addPostAcknowledgement, markPostAsDeleted, removePostAcknowledgement } from '@/actions/local/post';
import { inPostTurn } from '@/actions/local/post_turn';
import { inThreadTurn, updateThread } from '@/actions/local/thread';
import { fetchChannelStats } from '@/actions/remote/load_channels';
import { fetchPostById } from '@/actions/remote/post';
import { fetchPostAuthors, findUnknownAuthors } from '@/actions/remote/post_author';
import { openChannelIfNeeded } from '@/actions/remote/preference';
import { refreshChannel, refreshUnreadChannel } from '@/actions/remote/refresh_channel';
import { fetchThread } from '@/actions/remote/thread';
import { fetchMissingProfilesByIds } from '@/actions/remote/user';
import { Events, Post } from '@/constants';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getChannelById, getMyChannel } from '@/database/queries/channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getPostById, queryPostsById } from '@/database/queries/post';
import { getCurrentChannelId, getCurrentTeamId, getCurrentUserId } from '@/database/queries/system';
import { getThreadById } from '@/database/queries/thread';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiPost, ApiPostAcknowledgement } from '@/types/post';
import type { ApiUser } from '@/types/user';
import type { WebSocketMessage } from '@/types/websocket';
import { isFromWebhook, isSystemMessage, replacesPendingPost, shouldIgnorePost } from '@/utils/post';
import { ensureNumber, ensureString, safeParseJSON } from '@/utils/values';
import { bringChannel } from './channel';

interface NewPost {
  serverUrl: string;
  operator: ServerDataOperator;
  post: ApiPost;
  /** The ids of those whom it mentions, as a text. */
  mentions: string;
}

interface Receipt {
  isStored: boolean;
  /** False where only the server knows how much is unread. */
  isCounted: boolean;
}

/** Also for what the server says to this person alone. */
export async function handleNewPostEvent(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  await attemptLocally('Failed handleNewPostEvent', serverUrl, async ({ database, operator }) => {
    const post = readPost(data.post);
    if (!post) return {};
    const event: NewPost = { serverUrl, operator, post, mentions: ensureString(data.mentions) };
    // Nothing is waited for before: messages count in the order in which they come, and so does what the user reads.
    const receipt = (await inPostTurn(serverUrl, () => receive(event))) ?? (await receiveInNewChannel(event));
    if (!receipt) return {};

    if (post.channel_id === (await getCurrentChannelId(database))) stopTyping(post);
    if (post.root_id && !(await getPostById(database, post.root_id))) void fetchPostById(serverUrl, post.root_id);
    if (!receipt.isStored) {
      const { authors = [] } = await fetchPostAuthors(serverUrl, [post], true);
      await inPostTurn(serverUrl, () => storeNewPost(event, authors));
    }
    if (!receipt.isCounted) await refreshChannel(serverUrl, post.channel_id);
    if (!shouldIgnorePost(post)) void openChannelIfNeeded(serverUrl, post.channel_id);
    return {};
  });
}

/** Counts the post, and stores it unless its people have to be asked for. Gives nothing for an unknown channel. */
async function receive(event: NewPost): Promise<Receipt | undefined> {
  const { operator, post } = event;
  const { database } = operator;
  const channel = await getMyChannel(database, post.channel_id);
  if (!channel) return undefined;
  const isForCount = await concernsCounts(database, post);
  if (await isKnown(database, post)) {
    return { isStored: true, isCounted: !isForCount || (await countKnown(event, channel)) };
  }
  // The stored counts may hold it already.
  const isLate = post.create_at <= channel.lastPostAt;
  const models: Model[] = isForCount && !isLate ? await prepareCounts(event, channel) : [];
  const { ids, usernames } = await findUnknownAuthors(database, [post]);
  const isStored = !ids.length && !usernames.length;
  if (isStored) models.push(...(await preparePost(event)));
  await operator.batchRecords(models, 'handleNewPostEvent');
  return { isStored, isCounted: !isForCount || !isLate };
}

async function receiveInNewChannel({ serverUrl, operator, post }: NewPost): Promise<Receipt | undefined> {
  const arrival = await bringChannel(serverUrl, post.channel_id);
  if (!arrival) return undefined;
  return { isStored: false, isCounted: arrival === 'new' || !(await concernsCounts(operator.database, post)) };
}

/** Stored, or on its way from this device, which stores the answer. It doesn't once it has given the post up. */
async function isKnown(database: Database, post: ApiPost): Promise<boolean> {
  const known = await queryPostsById(database, [post.id, post.pending_post_id || post.id]).fetch();
  return known.some((stored) => stored.id === post.id || (replacesPendingPost(post, stored) && !stored.props?.failed));
}

async function concernsCounts(database: Database, post: ApiPost): Promise<boolean> {
  if (shouldIgnorePost(post) || post.type === Post.POST_TYPES.EPHEMERAL) return false;
  return !isKeptInThread(post, await getIsCRTEnabled(database));
}

const isOwnWriting = async (database: Database, post: ApiPost): Promise<boolean> =>
  post.user_id === (await getCurrentUserId(database)) && !isSystemMessage(post) && !isFromWebhook(post);

/**
 * A page of the channel may have brought a post before its event did, and pages count nothing. What this device sent
 * itself has read the channel up to there, also those messages of which it heard only now. Tells whether that is all.
 */
async function countKnown({ serverUrl, operator, post }: NewPost, channel: MyChannelModel): Promise<boolean> {
  if (!(await isOwnWriting(operator.database, post))) return false;
  if (!channel.isUnread || channel.manuallyUnread) return true;
  if (channel.lastPostAt > post.create_at) return false;
  await markChannelAsViewed(serverUrl, channel.id, true);
  return true;
}

/** Who writes on another device has read the channel there; what they marked as unread by hand stays so. */
async function prepareCounts({ serverUrl, operator, post, mentions }: NewPost, channel: MyChannelModel) {
  if (await isOwnWriting(operator.database, post)) {
    if (channel.manuallyUnread) return [];
    await markChannelAsViewed(serverUrl, channel.id, false, true);
    return [channel];
  }
  const mentionsMe = mentions.includes(await getCurrentUserId(operator.database));
  return [
    channel.prepareUpdate((row) => {
      // Reading a channel leaves the count of what was new in it.
      row.messageCount = (row.isUnread ? row.messageCount : 0) + 1;
      row.mentionsCount += mentionsMe ? 1 : 0;
      row.isUnread = true;
      row.viewedAt = row.lastViewedAt;
    }),
  ];
}

const preparePost = async ({ serverUrl, operator, post }: NewPost): Promise<Model[]> =>
  (await prepareNewPost(serverUrl, operator, post)).models;

/** Unless it has come in another way, or the user has left the channel. */
async function storeNewPost(event: NewPost, users: ApiUser[]): Promise<void> {
  const { operator, post } = event;
  const { database } = operator;
  if (!(await getMyChannel(database, post.channel_id)) || (await isKnown(database, post))) return;
  const models = await preparePost(event);
  if (users.length) models.push(...(await operator.handleUsers({ users, prepareRecordsOnly: true })));
  await operator.batchRecords(models, 'handleNewPostEvent');
}

const stopTyping = ({ channel_id: channelId, root_id: rootId, user_id: userId }: ApiPost) =>
  DeviceEventEmitter.emit(Events.USER_STOP_TYPING, { channelId, rootId, userId, now: Date.now() });

export async function handlePostEdited(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  await attemptLocally('Failed handlePostEdited', serverUrl, async ({ database, operator }) => {
    const post = readPost(data.post);
    if (!post) return {};
    const stored = await inPostTurn(serverUrl, async () => {
      const found = await getPostById(database, post.id);
      if (!found) EphemeralStoreSingleton.addEditingPost(serverUrl, post);
      return found;
    });
    if (!stored) return {};
    if (stored.isPinned !== Boolean(post.is_pinned)) void fetchChannelStats(serverUrl, post.channel_id);
    const { authors = [] } = await fetchPostAuthors(serverUrl, [post], true);
    await inPostTurn(serverUrl, () => storeEdited(operator, post, authors));
    return {};
  });
}

/** Unless the post was deleted meanwhile. */
async function storeEdited(operator: ServerDataOperator, post: ApiPost, users: ApiUser[]): Promise<void> {
  const { database } = operator;
  const stored = await getPostById(database, post.id);
  if (!stored || stored.deleteAt) return;
  const actionType = newPostType(post, await getIsCRTEnabled(database));
  const models: Model[] = [
    ...(users.length ? await operator.handleUsers({ users, prepareRecordsOnly: true }) : []),
    ...(await operator.handlePosts({ actionType, order: [post.id], posts: [post], prepareRecordsOnly: true })),
  ];
  await operator.batchRecords(models, 'handlePostEdited');
}

/** The thread of a reply shrinks, whether the reply itself is stored or not. That of a first post is gone. */
export async function handlePostDeleted(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  await attemptLocally('Failed handlePostDeleted', serverUrl, async ({ database, operator }) => {
    const post = readPost(data.post);
    if (!post) return {};
    EphemeralStoreSingleton.addPostChange(serverUrl, post.id, true);
    const hasThread = isKeptInThread(post, await getIsCRTEnabled(database));
    await inPostTurn(serverUrl, async () => {
      const isStored = (await getPostById(database, post.id)) !== undefined;
      if (!isStored) EphemeralStoreSingleton.addRemovingPost(serverUrl, post.id);
      const { model } = isStored ? await markPostAsDeleted(serverUrl, post, true) : {};
      const thread = hasThread ? await prepareThread(serverUrl, database, post) : undefined;
      await operator.batchRecords(
        [model, thread].flatMap((record) => record ?? []),
        'handlePostDeleted',
      );
    });
    if (hasThread) await refreshThread(serverUrl, database, post);
    if (!post.root_id) await inThreadTurn(serverUrl, () => destroyThread(operator, post.id));
    return {};
  });
}

const destroyThread = (operator: ServerDataOperator, id: string) =>
  operator.handleThreads({ threads: [{ id, reply_count: 0, delete_at: Date.now() }] });

/** The server counts the reply that it deletes. */
async function prepareThread(serverUrl: string, database: Database, { root_id, reply_count }: ApiPost) {
  if (!reply_count || !(await getThreadById(database, root_id))) return undefined;
  return (await updateThread(serverUrl, root_id, { reply_count: reply_count - 1 }, true)).model;
}

async function refreshThread(serverUrl: string, database: Database, { channel_id, root_id }: ApiPost) {
  const channel = await getChannelById(database, channel_id);
  if (!channel || !(await getThreadById(database, root_id))) return;
  void fetchThread(serverUrl, channel.teamId || (await getCurrentTeamId(database)), root_id);
}

/** The user wants to read on from a post, and said so on another device. */
export async function handlePostUnread(serverUrl: string, { broadcast, data }: WebSocketMessage): Promise<void> {
  await attemptLocally('Failed handlePostUnread', serverUrl, async ({ database }) => {
    const { channel_id: channelId = '' } = broadcast;
    const lastViewedAt = ensureNumber(data.last_viewed_at);
    const known = await getMyChannel(database, channelId);
    if (known?.manuallyUnread && known.lastViewedAt === lastViewedAt) return {};
    return refreshUnreadChannel(serverUrl, channelId, lastViewedAt + 1);
  });
}

// What this device does itself, its own actions store.

export async function handlePostAcknowledgementAdded(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  await attemptLocally('Failed handlePostAcknowledgementAdded', serverUrl, async ({ database }) => {
    const { acknowledged_at, post_id, user_id } = readAcknowledgement(data.acknowledgement) ?? {};
    if (!post_id || !user_id) return {};
    const isOwn = user_id === (await getCurrentUserId(database));
    if (isOwn && EphemeralStoreSingleton.isAcknowledgingPost(post_id)) return {};
    void fetchMissingProfilesByIds(serverUrl, [user_id]);
    return addPostAcknowledgement(serverUrl, post_id, user_id, acknowledged_at ?? 0);
  });
}

export async function handlePostAcknowledgementRemoved(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  await attemptLocally('Failed handlePostAcknowledgementRemoved', serverUrl, async ({ database }) => {
    const { post_id, user_id } = readAcknowledgement(data.acknowledgement) ?? {};
    if (!post_id || !user_id) return {};
    const isOwn = user_id === (await getCurrentUserId(database));
    if (isOwn && EphemeralStoreSingleton.isUnacknowledgingPost(post_id)) return {};
    return removePostAcknowledgement(serverUrl, post_id, user_id);
  });
}

function readPost(text: unknown): ApiPost | undefined {
  const value = safeParseJSON(text);
  return isPost(value) ? value : undefined;
}

function readAcknowledgement(text: unknown): ApiPostAcknowledgement | undefined {
  const value = safeParseJSON(text);
  return isAcknowledgement(value) ? value : undefined;
}

const isPost = (value: unknown): value is ApiPost =>
  typeof value === 'object' && value !== null && 'id' in value && 'channel_id' in value;

const isAcknowledgement = (value: unknown): value is ApiPostAcknowledgement =>
  typeof value === 'object' && value !== null && 'post_id' in value && 'user_id' in value;
