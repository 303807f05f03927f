/** Sends messages. Until the server has a message, it is stored under a pending id, which the app makes. */

import { firstValueFrom } from 'rxjs';
import { attempt, attemptLocally } from '@/actions/attempt';
import { moveOutOfDraft, restoreDraft, type Sent, type TakeFromDraft } from '@/actions/local/draft';
import { isKeptInThread, newPostType, prepareLastPostAt, prepareNewPosts } from '@/actions/local/new_post';
import { removePost } from '@/actions/local/post';
import { inPostTurn } from '@/actions/local/post_turn';
import { addRecentReaction } from '@/actions/local/reaction';
import { isNotFound, orFoundDone } from '@/actions/lost_answer';
import type { Client } from '@/client/rest/client';
import { Events, ServerErrors } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import { POST_TIME_TO_FAIL } from '@/constants/post';
import type { PostModel } from '@/database/models/post';
import { type RowChange, TableChanges } from '@/database/objects/changes';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { prepareDeletePost } from '@/database/operator/post_deletion';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getChannelById, getMyChannel } from '@/database/queries/channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { queryCustomEmojisByName } from '@/database/queries/emoji';
import { queryFilesForPost } from '@/database/queries/file';
import { getPostById, getTimeForNewPost, observePriorityOffer, queryPostsByPendingId } from '@/database/queries/post';
import { getCurrentUserId, getLastFullSync } from '@/database/queries/system';
import { getUnconfirmedPosts } from '@/database/queries/unsent';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { failedThreads, fetchingThreads, threadKey } from '@/state/fetching_thread';
import { serverNow } from '@/state/server_clock';
import type { ApiFileInfo } from '@/types/file';
import type { ApiPost } from '@/types/post';
import { inNextTurn } from '@/utils/async/in_turn';
import { DeviceEvents } from '@/utils/device_events';
import { logDebug } from '@/utils/log';
import { hasPriority, isPostFailed, offeredPriority, processPostsFetched } from '@/utils/post/post';
import {
  getErrorMessage,
  getFullErrorMessage,
  isErrorWithIntl,
  isErrorWithStatusCode,
  isServerError,
} from '@/utils/server/client_error';
import { groupBy } from '@/utils/values';
import { deletePost } from './change_post';
import { fetchPostById, fetchPostThread } from './post';
import { prepareReadByWriting } from './refresh_channel';
import { tellUnsent } from './unsent_alert';

const { CHANNEL, POST } = VL_TABLES.SERVER;

type Draft = Pick<ApiPost, 'channel_id' | 'message'> & Partial<ApiPost>;

interface Sending {
  serverUrl: string;
  client: Client;
  operator: ServerDataOperator;
  /** Names the writes. */
  name: string;
  failure: string;
}

/** With these errors a server says that it will never take the post. */
const NEVER_TAKEN: readonly string[] = [
  ServerErrors.DELETED_ROOT_POST_ERROR,
  ServerErrors.TOWN_SQUARE_READ_ONLY_ERROR,
  ServerErrors.PLUGIN_DISMISSED_POST_ERROR,
];

const isNeverTaken = (error: unknown) => isServerError(error) && NEVER_TAKEN.includes(error.server_error_id);

interface Source {
  files?: ApiFileInfo[];
  /** The draft that the message was written in, and what is sent of it. */
  draft?: Omit<Sent, 'pendingId'>;
  /** Is called once the post is stored, which shows it. */
  onStored?: () => void;
}

/**
 * Stores a post, which shows it, and sends it with its uploaded files. If it doesn't get through, it stays, marked as
 * failed, and the user is told.
 * - `error`: the post couldn't be stored, or the server will never take it. What was written is back in the `draft`;
 *   without a `draft`, the caller has to keep it.
 * - `data` is false when the post is on its way already.
 */
export const createPost = (serverUrl: string, post: Draft, { files = [], draft, onStored }: Source = {}) =>
  attempt('error on createPost', serverUrl, async ({ client, operator }) => {
    const pendingId = post.pending_post_id || newPendingId(post.user_id || (await getCurrentUserId(operator.database)));
    const store = (takeFromDraft?: TakeFromDraft) =>
      inPostTurn(serverUrl, () =>
        storePending(operator, { ...post, pending_post_id: pendingId }, { serverUrl, files, takeFromDraft }),
      );
    const pending = await (draft ? moveOutOfDraft({ ...draft, pendingId }, store) : store());
    onStored?.();
    if (!pending) return { data: false };
    const sending = { serverUrl, client, operator, name: 'createPost', failure: 'Error sending a post' };
    const [, error] = await Promise.all([
      rememberEmojis(serverUrl, operator.database, post.message),
      send(sending, { ...pending, create_at: 0 }),
    ]);
    const unsent = { message: post.message, files, metadata: post.metadata ?? undefined };
    const isReturned = isNeverTaken(error) && !(draft && (await restoreDraft(draft, unsent)).error);
    if (!isReturned) {
      if (error) await tellFailure(serverUrl, operator.database, { post: pending, error });
      return { data: true };
    }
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
  serverUrl: string;
  files: ApiFileInfo[];
  takeFromDraft?: TakeFromDraft;
}

async function storePending(
  operator: ServerDataOperator,
  draft: Draft & { pending_post_id: string },
  { serverUrl, files, takeFromDraft }: Pending,
) {
  const { database } = operator;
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
    create_at: await getTimeForNewPost(database, draft, serverNow(serverUrl)),
    update_at: Date.now(),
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
    const pending = { ...(await post.toApi()), create_at: serverNow(serverUrl), update_at: now, delete_at: 0 };
    await operator.batchRecords([post], 'retryFailedPost - first update');
    const failure = 'error on retryFailedPost';
    const error = await send({ serverUrl, client, operator, name: 'retryFailedPost', failure }, pending);
    if (error) await tellFailure(serverUrl, operator.database, { post: pending, error });
    return error ? { error } : {};
  });

/**
 * Moves a failed post back into its draft, where it can be changed. If the post got through meanwhile, resolves to the
 * server's copy as `sent` instead.
 */
export const returnToDraft = (serverUrl: string, post: PostModel) =>
  attemptLocally('error on returnToDraft', serverUrl, async ({ database }) => {
    if (post.isGone) return { sent: await findSentCopy(post) };
    if (!isPostFailed(post)) return {};
    const { channelId, rootId, message, metadata, userId } = post;
    const place = { serverUrl, channelId, rootId };
    const files = await queryFilesForPost(database, post.id).fetch();
    const unsent = {
      message,
      files: files.map((file) => ({ ...file.toFileInfo(userId), clientId: file.id })),
      metadata: metadata?.priority && { priority: metadata.priority },
    };
    DeviceEvents.emit(Events.REPLY_RETURNED, place, message);
    const { error } = await restoreDraft(place, unsent);
    return error ? { error } : discardPost(serverUrl, post);
  });

const findSentCopy = async ({ database, id }: PostModel): Promise<PostModel | undefined> =>
  (await queryPostsByPendingId(database, id).fetch())[0];

/** The pending ids of posts that the user has taken back. */
const takenBack = new Set<string>();

/** Deletes a failed post. If it has got through meanwhile, or still does, it is deleted at the server too. */
export async function discardPost(serverUrl: string, post: PostModel) {
  takenBack.add(post.id);
  const sent = post.isGone ? await findSentCopy(post) : undefined;
  return sent ? deletePost(serverUrl, sent) : removePost(serverUrl, post);
}

/** The pending ids of messages that this page is sending, or moving back into their drafts. */
const underWay = new Set<string>();

/**
 * Tells the user that a message wasn't sent. If its channel or thread is gone, nobody could send it again from there,
 * so it becomes a draft first.
 */
async function tellFailure(serverUrl: string, database: Database, failure: { post: ApiPost; error?: Error }) {
  const post = await getPostById(database, failure.post.id);
  const isDraft = post && !(await hasConversation(serverUrl, database, post));
  if (!post || post.isGone || underWay.has(post.id)) return;
  if (isDraft) {
    underWay.add(post.id);
    await returnToDraft(serverUrl, post);
    underWay.delete(post.id);
  }
  void tellUnsent({ ...failure, serverUrl, isDraft });
}

/**
 * Whether the channel and the thread of a message are still there for the user. They aren't when the channel was
 * archived, the user is no longer in it, or the thread's first post was deleted. Until the first full sync has ended, a
 * channel that isn't stored may still come.
 */
async function hasConversation(serverUrl: string, database: Database, { channelId, rootId }: PostModel) {
  const channel = (await getMyChannel(database, channelId)) && (await getChannelById(database, channelId));
  if (!channel) return !(await getLastFullSync(database));
  if (channel.deleteAt) return false;
  if (!rootId || !(await getIsCRTEnabled(database))) return true;
  const root = await getPostById(database, rootId);
  // If the thread's first post isn't stored, it was deleted while this device wasn't told, or it isn't loaded yet. The
  // request tells which, and loads the post.
  return root ? !root.deleteAt : !isNotFound((await fetchPostById(serverUrl, rootId)).error);
}

/**
 * Moves failed posts back into their drafts if their channel or thread is gone, since no list would show them any more.
 * `followDeletions` calls this whenever one may have gone.
 */
const returnHomeless = (serverUrl: string) =>
  inNextTurn('return messages', serverUrl, () =>
    attemptLocally('error on returnHomeless', serverUrl, async ({ database }) => {
      const failed = (await getUnconfirmedPosts(database)).filter(isPostFailed);
      const homeless: PostModel[] = [];
      // The oldest is asked about first, since a thread may go meanwhile, and returns last, since each is put in front of
      // what its draft holds.
      for (const post of failed.sort((one, other) => one.createAt - other.createAt))
        if (!(await hasConversation(serverUrl, database, post))) homeless.unshift(post);
      for (const post of homeless) await tellFailure(serverUrl, database, { post: await post.toApi() });
      return {};
    }),
  );

const followed = new WeakSet<Database>();

/** Calls `returnHomeless` after each write by which posts or channels go, whatever code has made it. */
function followDeletions(serverUrl: string, database: Database) {
  if (followed.has(database)) return;
  followed.add(database);
  const mayDelete = (table: string, { rows, unknown } = new TableChanges()) => {
    const deleteAt = database.get(table).columns.indexOf('delete_at');
    const isGone = ({ before, after }: RowChange) => before && (!after || (after[deleteAt] && !before[deleteAt]));
    return unknown || [...rows.values()].some(isGone);
  };
  database.changes.subscribe(({ tables }) => {
    if ([CHANNEL, POST].some((table) => mayDelete(table, tables.get(table)))) void returnHomeless(serverUrl);
  });
}

/**
 * Sends a stored post. If it doesn't get through, marks it as failed and resolves to the error. After
 * `POST_TIME_TO_FAIL` without an answer, marks it too, though the answer may still come. Never logs the user out, not
 * even if the server refuses the session.
 */
async function send(sending: Sending, pending: ApiPost): Promise<Error | undefined> {
  const { serverUrl, client, operator, name, failure } = sending;
  const { id, channel_id: channelId } = pending;
  const fail = (error?: unknown) => inPostTurn(serverUrl, () => markAsFailed(operator, pending, { name, error }));
  const deadline = setTimeout(() => void fail(), POST_TIME_TO_FAIL);
  underWay.add(id);
  try {
    const post = await orFoundDone(
      async () => client.createPost({ ...(await withOfferedPriority(operator.database, pending)), id: '' }),
      async () => (await fetchOwnPosts(client, channelId, pending.user_id)).get(id),
    );
    if (takenBack.has(id)) await client.deletePost(post.id);
    else await inPostTurn(serverUrl, () => storeSent(serverUrl, operator, { post, pendingId: id, name }));
    fetchFailedThread(serverUrl, post.root_id);
    return undefined;
  } catch (error) {
    logDebug(failure, getFullErrorMessage(error));
    await fail(error);
    return error instanceof Error ? error : new Error(String(error));
  } finally {
    clearTimeout(deadline);
    underWay.delete(id);
  }
}

/** Call it when the server has answered: a thread that couldn't be fetched may be waiting for minutes until its next try. */
function fetchFailedThread(serverUrl: string, rootId: string) {
  const key = threadKey(serverUrl, rootId);
  if (failedThreads.get(key) && !fetchingThreads.get(key)) void fetchPostThread(serverUrl, rootId);
}

/** The server may have switched the post's priority off since it was chosen, for instance before a second try. */
async function withOfferedPriority(database: Database, post: ApiPost): Promise<ApiPost> {
  if (!post.metadata?.priority) return post;
  const priority = offeredPriority(post.metadata.priority, await firstValueFrom(observePriorityOffer(database)));
  return { ...post, metadata: { ...post.metadata, priority: hasPriority(priority) ? priority : undefined } };
}

/** The user's posts among the channel's newest ones, by the pending id with which they were sent. */
async function fetchOwnPosts(client: Client, channelId: string, userId: string): Promise<Map<string, ApiPost>> {
  const { posts } = processPostsFetched(await client.getPosts(channelId));
  return new Map(posts.flatMap((post) => (post.user_id === userId ? [[post.pending_post_id, post]] : [])));
}

/** How long `settleUnsent` waits while the server is asked which messages it has, in milliseconds. */
const PATIENCE = 5000;

/**
 * Finds out what became of messages without an answer. Runs after a start and after each connection. Messages that have
 * reached the server are replaced by its copies. The others count as failed, since the page that was sending them has
 * ended. But another window may be sending them right now, so they first get `POST_TIME_TO_FAIL`.
 */
export const settleUnsent = (serverUrl: string) =>
  attempt('error on settleUnsent', serverUrl, async ({ database, operator }) => {
    followDeletions(serverUrl, database);
    const isLeft = (post: PostModel) => !post.isGone && !isPostFailed(post) && !underWay.has(post.id);
    const left = (await getUnconfirmedPosts(operator.database)).filter(isLeft);
    const age = Math.max(0, Date.now() - Math.max(...left.map(({ updateAt }) => updateAt))); // a clock may be put back
    if (left.length) await pause(POST_TIME_TO_FAIL - age);
    await Promise.race([findSent(serverUrl), pause(PATIENCE)]);
    for (const post of left.filter(isLeft)) {
      const pending = await post.toApi();
      const isFailed = await inPostTurn(serverUrl, () => markAsFailed(operator, pending, { name: 'settleUnsent' }));
      if (isFailed) await tellFailure(serverUrl, database, { post: pending });
    }
    return returnHomeless(serverUrl);
  });

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

const findSent = (serverUrl: string) =>
  attempt('error on findSent', serverUrl, async ({ client, operator }) => {
    const unsent = (await getUnconfirmedPosts(operator.database)).filter(({ id }) => !underWay.has(id));
    for (const [channelId, posts] of groupBy(unsent, (post) => post.channelId)) {
      if (!(await getMyChannel(operator.database, channelId))) continue;
      const sent = await fetchOwnPosts(client, channelId, posts[0]?.userId ?? '');
      for (const { id } of posts) {
        const post = sent.get(id);
        const store = (copy: ApiPost) =>
          storeSent(serverUrl, operator, { post: copy, pendingId: id, name: 'findSent' });
        if (post) await inPostTurn(serverUrl, () => store(post));
      }
    }
    return {};
  });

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
  if (!channel) {
    return operator.batchRecords(await prepareDeletePost(pending), `${name} - left channel`);
  }
  const isCRTEnabled = await getIsCRTEnabled(database);
  const isInList = !isKeptInThread(post, { isCRTEnabled });
  const { root_id, reply_count } = post;
  if (root_id && reply_count) EphemeralStoreSingleton.noteReplyCount(serverUrl, root_id, reply_count);
  const models = [
    ...(isInList ? prepareReadByWriting(serverUrl, channel, { post, keepViewTimes: true }) : []),
    ...(await prepareNewPosts(operator, { posts: [post], isCRTEnabled })),
    ...(await prepareLastPostAt(database, post, { isCRTEnabled })),
  ];
  await operator.batchRecords(models, `${name} - success`);
}

/** With these answers a server says what is wrong with a post, or with its author. */
const REFUSALS = [400, 403];

/**
 * Does nothing, and gives false, when a newer try is under way or got through. A try is known by its `updateAt`. If the
 * server has refused the post, the mark holds its reason.
 */
async function markAsFailed(
  operator: ServerDataOperator,
  { id, update_at }: ApiPost,
  { name, error }: { name: string; error?: unknown },
) {
  const isRefused = isErrorWithStatusCode(error) && REFUSALS.includes(error.status_code);
  const reason = isRefused && !isErrorWithIntl(error) && getErrorMessage(error);
  const post = await getPostById(operator.database, id);
  if (post?.updateAt !== update_at || (isPostFailed(post) && !reason)) return false;
  post.prepareUpdate((row) => {
    row.props = { ...row.props, failed: reason || true };
  });
  await operator.batchRecords([post], `${name} - failure`);
  return true;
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
