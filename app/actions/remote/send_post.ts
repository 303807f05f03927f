/** Messages on their way to a server. Until it has them they are stored under ids of their own. */
import { attempt } from '@/actions/attempt';
import { isKeptInThread, newPostType, prepareNewPost } from '@/actions/local/new_post';
import { removePost } from '@/actions/local/post';
import { inPostTurn } from '@/actions/local/post_turn';
import { addRecentReaction } from '@/actions/local/reaction';
import type { Client } from '@/client/rest/client';
import { ServerErrors } from '@/constants';
import type { PostModel } from '@/database/models/post';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getMyChannel } from '@/database/queries/channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { queryCustomEmojisByName } from '@/database/queries/emoji';
import { getPostById } from '@/database/queries/post';
import { getCurrentUserId } from '@/database/queries/system';
import type { ApiFileInfo } from '@/types/file';
import type { ApiPost } from '@/types/post';
import { logDebug } from '@/utils/log';
import { isPostFailed } from '@/utils/post/post';
import { getFullErrorMessage, isServerError } from '@/utils/server/client_error';
import { prepareReadByWriting } from './refresh_channel';

type Draft = Pick<ApiPost, 'channel_id' | 'message'> & Partial<ApiPost>;

interface Sending {
  serverUrl: string;
  client: Client;
  operator: ServerDataOperator;
  /** Names the writes. */
  name: string;
  failure: string;
}

/** A server that answers so will never take the post. */
const REFUSALS: readonly string[] = [
  ServerErrors.DELETED_ROOT_POST_ERROR,
  ServerErrors.TOWN_SQUARE_READ_ONLY_ERROR,
  ServerErrors.PLUGIN_DISMISSED_POST_ERROR,
];

const isRefusal = (error: unknown) => isServerError(error) && REFUSALS.includes(error.server_error_id);

/**
 * Stores a post, which shows it, and sends it with its uploaded files.
 * - `failure`: it didn't get through. It stays, marked as failed.
 * - `error`: it couldn't be stored, or the server will never take it. The caller has to keep what was written.
 * - `data` is false when the post is on its way already.
 */
export const createPost = (serverUrl: string, post: Draft, files: ApiFileInfo[] = []) =>
  attempt('error on createPost', serverUrl, async ({ client, operator }) => {
    const pending = await inPostTurn(serverUrl, () => storePending(operator, post, files));
    if (!pending) return { data: false };
    const sending = { serverUrl, client, operator, name: 'createPost', failure: 'Error sending a post' };
    const [, error] = await Promise.all([
      rememberEmojis(serverUrl, operator.database, post.message),
      send(sending, { ...pending, create_at: 0 }),
    ]);
    if (!isRefusal(error)) return { data: true, failure: error };
    await removePost(serverUrl, pending);
    return { error };
  });

async function storePending(operator: ServerDataOperator, draft: Draft, files: ApiFileInfo[]) {
  const { database } = operator;
  const now = Date.now();
  const pendingId = draft.pending_post_id || (await freePendingId(database, now));
  const known = await getPostById(database, pendingId);
  if (known && !known.props?.failed) return undefined;

  const post: ApiPost = {
    edit_at: 0,
    original_id: '',
    root_id: '',
    type: '',
    user_id: await getCurrentUserId(database),
    ...draft,
    id: pendingId,
    pending_post_id: pendingId,
    create_at: now,
    update_at: now,
    delete_at: 0,
    ...(files.length && { file_ids: files.flatMap(({ id }) => id ?? []) }),
  };
  const own = files.map((file) => ({ ...file, post_id: pendingId }));
  const actionType = newPostType(post, { isCRTEnabled: await getIsCRTEnabled(database) });
  const models: Model[] = [
    ...(own.length ? await operator.handleFiles({ files: own, prepareRecordsOnly: true }) : []),
    ...(await operator.handlePosts({ actionType, order: [pendingId], posts: [post], prepareRecordsOnly: true })),
  ];
  await operator.batchRecords(models, 'createPost - initial');
  return post;
}

/** Two messages may be sent within a millisecond. */
async function freePendingId(database: Database, time: number): Promise<string> {
  const id = `${await getCurrentUserId(database)}:${time}`;
  return (await getPostById(database, id)) ? freePendingId(database, time + 1) : id;
}

/** Tries a failed post again. One that is on its way already, or was confirmed or removed meanwhile, isn't sent. */
export const retryFailedPost = (serverUrl: string, post: PostModel) =>
  attempt('error on retryFailedPost', serverUrl, async ({ client, operator }) => {
    if (post.isGone || !isPostFailed(post)) return {};
    const now = Date.now();
    post.prepareUpdate((row) => {
      row.props = { ...row.props, failed: false };
      row.updateAt = now;
    });
    const pending = { ...(await post.toApi()), create_at: now, update_at: now, delete_at: 0 };
    await operator.batchRecords([post], 'retryFailedPost - first update');
    const failure = 'error on retryFailedPost';
    const error = await send({ serverUrl, client, operator, name: 'retryFailedPost', failure }, pending);
    return error ? { error } : {};
  });

/** Marks a post that didn't get through as failed, and gives the error. The session goes on even when it is refused. */
async function send(sending: Sending, pending: ApiPost): Promise<Error | undefined> {
  const { serverUrl, client, operator, name, failure } = sending;
  try {
    const post = await client.createPost({ ...pending, id: '' });
    await inPostTurn(serverUrl, () => storeSent(serverUrl, operator, { post, pendingId: pending.id, name }));
    return undefined;
  } catch (error) {
    logDebug(failure, getFullErrorMessage(error));
    await markAsFailed(operator, pending, name);
    return error instanceof Error ? error : new Error(String(error));
  }
}

/**
 * Replaces the pending post with the server's copy. Does nothing when the pending post is gone, because the event
 * arrived first or the user has left the channel.
 */
async function storeSent(
  serverUrl: string,
  operator: ServerDataOperator,
  { post, pendingId, name }: { post: ApiPost; pendingId: string; name: string },
) {
  const { database } = operator;
  if (!(await getPostById(database, pendingId))) return;
  const channel = await getMyChannel(database, post.channel_id);
  const isInList = channel && !isKeptInThread(post, { isCRTEnabled: await getIsCRTEnabled(database) });
  const models = [
    ...(isInList ? await prepareReadByWriting(serverUrl, channel, { post, keepViewTimes: true }) : []),
    ...(await prepareNewPost(serverUrl, operator, post)),
  ];
  await operator.batchRecords(models, `${name} - success`);
}

/** Does nothing when a newer try is under way or got through. */
async function markAsFailed(operator: ServerDataOperator, { id, update_at }: ApiPost, name: string) {
  const post = await getPostById(operator.database, id);
  if (post?.updateAt !== update_at) return;
  post.prepareUpdate((row) => {
    row.props = { ...row.props, failed: true };
    row.updateAt = Date.now();
  });
  await operator.batchRecords([post], `${name} - failure`);
}

/** Puts the emoji of a message in front of those used lately. Their tables load when first needed. */
async function rememberEmojis(serverUrl: string, database: Database, message: string): Promise<void> {
  try {
    const { getValidEmojis, matchEmoticons } = await import('@/utils/emoji/emoji');
    const tokens = matchEmoticons(message);
    if (!tokens.length) return;
    const names = tokens.map((token) => token.replaceAll(':', ''));
    const customEmojis = await queryCustomEmojisByName(database, names).fetch();
    await addRecentReaction(serverUrl, getValidEmojis(tokens, customEmojis));
  } catch (error) {
    logDebug('error on rememberEmojis', getFullErrorMessage(error));
  }
}
