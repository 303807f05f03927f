/** Handles events about changes to posts. `new_post.ts` handles new ones. */

import { isKeptInThread, newPostType } from '@/actions/local/new_post';
import { addPostAcknowledgement, markPostAsDeleted, removePostAcknowledgement } from '@/actions/local/post';
import { updateThread } from '@/actions/local/thread';
import { fetchChannelStats } from '@/actions/remote/load_channels';
import { fetchPostAuthors } from '@/actions/remote/post_author';
import { markUnreadFrom, refreshChannel } from '@/actions/remote/refresh_channel';
import { fetchThread } from '@/actions/remote/thread';
import { fetchMissingProfilesByIds } from '@/actions/remote/user';
import { orResync } from '@/actions/resync';
import type { Database } from '@/database/objects/database';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getChannelById, getMyChannel } from '@/database/queries/channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getPostById } from '@/database/queries/post';
import { getCurrentTeamId } from '@/database/queries/system';
import { getThreadById } from '@/database/queries/thread';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiPost, ApiPostAcknowledgement } from '@/types/post';
import type { WebSocketMessage } from '@/types/websocket';
import { ensureNumber, safeParseJSON } from '@/utils/values';
import { handleInPostTurn } from './handle';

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

export function readPost(text: unknown): ApiPost | undefined {
  const value = safeParseJSON(text);
  return isPost(value) ? value : undefined;
}

const isPost = (value: unknown): value is ApiPost =>
  typeof value === 'object' && value !== null && 'id' in value && 'channel_id' in value;

const isAcknowledgement = (value: unknown): value is ApiPostAcknowledgement =>
  typeof value === 'object' && value !== null && 'post_id' in value && 'user_id' in value;
