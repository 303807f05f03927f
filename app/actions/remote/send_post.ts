/** Messages on their way to a server. Until it has them they are stored under ids of their own. */
import { attempt } from '@/actions/attempt';
import { moveOutOfDraft, restoreDraft, type Sent, type TakeFromDraft } from '@/actions/local/draft';
import { isKeptInThread, newPostType, prepareLastPostAt, prepareNewPosts } from '@/actions/local/new_post';
import { removePost } from '@/actions/local/post';
import { inPostTurn } from '@/actions/local/post_turn';
import { addRecentReaction } from '@/actions/local/reaction';
import type { Client } from '@/client/rest/client';
import { ServerErrors } from '@/constants';
import type { PostModel } from '@/database/models/post';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { prepareDeletePosts } from '@/database/operator/post_deletion';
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
const NEVER_TAKEN: readonly string[] = [
  ServerErrors.DELETED_ROOT_POST_ERROR,
  ServerErrors.TOWN_SQUARE_READ_ONLY_ERROR,
  ServerErrors.PLUGIN_DISMISSED_POST_ERROR,
];

const isNeverTaken = (error: unknown) => isServerError(error) && NEVER_TAKEN.includes(error.server_error_id);

interface Source {
  files?: ApiFileInfo[];
  /** What leaves its draft with the message. */
  draft?: Omit<Sent, 'pendingId'>;
  /** Is called once the post is stored, which shows it. */
  onStored?: () => void;
}

/**
 * Stores a post, which shows it, and sends it with its uploaded files.
 * - `failure`: it didn't get through. It stays, marked as failed.
 * - `error`: it couldn't be stored, or the server will never take it. The caller has to keep what was written.
 * - `data` is false when the post is on its way already.
 */
export const createPost = (serverUrl: string, post: Draft, { files = [], draft, onStored }: Source = {}) =>
  attempt('error on createPost', serverUrl, async ({ client, operator }) => {
    const pendingId = post.pending_post_id || newPendingId(post.user_id || (await getCurrentUserId(operator.database)));
    const store = (takeFromDraft?: TakeFromDraft) =>
      inPostTurn(serverUrl, () =>
        storePending(operator, { ...post, pending_post_id: pendingId }, { files, takeFromDraft }),
      );
    const pending = await (draft ? moveOutOfDraft({ ...draft, pendingId }, store) : store());
    onStored?.();
    if (!pending) return { data: false };
    const sending = { serverUrl, client, operator, name: 'createPost', failure: 'Error sending a post' };
    const [, error] = await Promise.all([
      rememberEmojis(serverUrl, operator.database, post.message),
      send(sending, { ...pending, create_at: 0 }),
    ]);
    if (!isNeverTaken(error)) return { data: true, failure: error };
    const unsent = { message: post.message, files, metadata: post.metadata ?? undefined };
    if (draft && (await restoreDraft(draft, unsent)).error) return { data: true, failure: error };
    await removePost(serverUrl, pending);
    return { error };
  });

const usedTimes = new Set<number>();

/** Two messages may be sent within a millisecond. */
function newPendingId(userId: string): string {
  let time = Date.now();
  while (usedTimes.has(time)) time++;
  usedTimes.add(time);
  return `${userId}:${time}`;
}

interface Pending {
  files: ApiFileInfo[];
  takeFromDraft?: TakeFromDraft;
}

async function storePending(
  operator: ServerDataOperator,
  draft: Draft & { pending_post_id: string },
  { files, takeFromDraft }: Pending,
) {
  const { database } = operator;
  const now = Date.now();
  const pendingId = draft.pending_post_id;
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
    ...((await takeFromDraft?.(operator)) ?? []),
  ];
  await operator.batchRecords(models, 'createPost - initial');
  return post;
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
  const pending = await getPostById(database, pendingId);
  if (!pending) return;
  const channel = await getMyChannel(database, post.channel_id);
  if (!channel) return operator.batchRecords(await prepareDeletePosts(database, [pending]), `${name} - left channel`);
  const isCRTEnabled = await getIsCRTEnabled(database);
  const isInList = !isKeptInThread(post, { isCRTEnabled });
  const models = [
    ...(isInList ? prepareReadByWriting(serverUrl, channel, { post, keepViewTimes: true }) : []),
    ...(await prepareNewPosts(operator, { posts: [post], isCRTEnabled })),
    ...(await prepareLastPostAt(database, post, { isCRTEnabled })),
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
