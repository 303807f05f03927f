import { ActionType, Post } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { FileModel } from '@/database/models/file';
import { parsedAs } from '@/database/models/parsed_as';
import type { PostModel } from '@/database/models/post';
import { between, mostlyEmpty, notIn, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { getIsCRTEnabled } from '@/database/queries/crt';
import type { ApiCustomEmoji } from '@/types/emoji';
import type { ApiFileInfo } from '@/types/file';
import type { ApiPost, ApiPostMetadata } from '@/types/post';
import { readFileInfo } from '@/utils/file/file_record';
import { replacesPendingPost } from '@/utils/post/post';
import { groupBy, isRecord, recordsIn } from '@/utils/values';
import type { BaseDataOperator } from './base_operator';
import { handleCustomEmojis } from './emoji';
import { isEmptyInput } from './empty_input';
import { handleFiles } from './file';
import { prepareDeletePosts } from './post_deletion';
import { createPostsChain, getPostListEdges, handlePostsInChannel, type PostsActionType } from './posts_in_channel';
import { handlePostsInThread } from './posts_in_thread';
import { handleReactions, type PostReactions } from './reaction';
import { getUniqueRawsBy, retrieveRecords, transformerOf } from './records';

const { FILE, POST } = VL_TABLES.SERVER;
const { RECEIVED_BEFORE, RECEIVED_IN_CHANNEL, RECEIVED_IN_THREAD, RECEIVED_NEW } = ActionType.POSTS;
const { EPHEMERAL, EPHEMERAL_ADD_TO_CHANNEL } = Post.POST_TYPES;

const PAGES: (PostsActionType | '')[] = [RECEIVED_BEFORE, RECEIVED_IN_CHANNEL];

export interface HandlePosts {
  /** "" for posts that don't follow each other, such as saved ones. */
  actionType: PostsActionType | '';
  /** Ids of the posts that follow each other in their channel, newest first. New posts may be from several channels. */
  order?: string[];
  posts: ApiPost[] | undefined;
  /** If the posts are all that have changed since a time, that time. */
  since?: number;
  /** The id of the post before the oldest one. */
  previousPostId?: string;
  /** Posts with a `delete_at` are deleted at once, also with `true`. */
  prepareRecordsOnly: boolean;
}

/**
 * Stores posts with their reactions, files and emojis. All posts enter the store here.
 *
 * The server's copy replaces the pending post that the device had stored. A copy that is older than the stored post
 * doesn't change it.
 */
export async function handlePosts(operator: BaseDataOperator, options: HandlePosts): Promise<Model[]> {
  const { actionType, order, posts, since = 0, previousPostId, prepareRecordsOnly } = options;
  if (isEmptyInput(posts, 'posts', 'handlePosts method')) return [];
  // A record without `delete_at` is incomplete, and would overwrite stored fields with empty ones.
  const received = getUniqueRawsBy({ raws: posts, key: 'id' }).filter(({ delete_at }) => delete_at >= 0);
  const stored = await readStored(operator.database, received);
  const deletedIds = received.flatMap(({ id, delete_at }) => (delete_at > 0 ? id : []));
  await deleteWithReplies(operator.database, deletedIds, stored);
  const live = received.filter((post) => post.delete_at === 0 && !isOutdated(post, stored.get(post.id)));
  const replacing = received.filter((post) => replacesPendingPost(post, stored.get(post.pending_post_id)));
  const { reactions, files, emojis } = contentOf(live);
  const chainOf = (followers: ApiPost[]) => createPostsChain({ order, posts: followers, previousPostId });

  const processing = operator.processRecords<PostModel, ApiPost>({
    fieldName: 'id',
    createOrUpdateRawValues: live,
    deleteRawValues: replacing.map((post) => ({ ...post, id: post.pending_post_id })),
    stored: [...stored.values()],
    transformer: transformPostRecord,
    shouldUpdate: (record, raw) => raw.update_at > record.updateAt,
  });
  // An event about a stored post, such as an edit, doesn't tell whether the posts before it are stored.
  const joining = processing.then(({ createRaws }) =>
    actionType === RECEIVED_NEW ? createRaws.map(({ raw }) => raw) : received,
  );
  const prepared = await Promise.all([
    processing.then((records) => operator.prepareRecords({ ...records, transformer: transformPostRecord })),
    reactions.length ? handleReactions(operator, { postsReactions: reactions, prepareRecordsOnly: true }) : [],
    files.length ? handleFiles(operator, { files, prepareRecordsOnly: true }) : [],
    prepareStaleFiles(operator.database, live, files),
    PAGES.includes(actionType) ? prepareGonePosts(operator.database, received, order) : [],
    emojis.length ? handleCustomEmojis(operator, { emojis, prepareRecordsOnly: true }) : [],
    joining.then((joined) => {
      const chain = actionType === RECEIVED_IN_THREAD ? [] : chainOf(joined);
      return chain.length ? handlePostsInChannel(operator, chain, { actionType, prepareRecordsOnly: true }) : [];
    }),
    joining.then((joined) => {
      // Older replies came because they were changed, perhaps without those after them.
      const replies = joined.filter(({ root_id, create_at }) => root_id && create_at >= since);
      const byThread = groupBy(replies, ({ root_id }) => root_id);
      return replies.length ? handlePostsInThread(operator, byThread, { actionType, prepareRecordsOnly: true }) : [];
    }),
  ]);
  const models = prepared.flat();
  if (!prepareRecordsOnly) await operator.batchRecords(models, 'handlePosts');
  return models;
}

/** Gives, by id, the stored versions of the posts, and the pending posts that they replace. */
async function readStored(database: Database, posts: ApiPost[]): Promise<Map<string, PostModel>> {
  const ids = posts.flatMap(({ id, pending_post_id }) => (pending_post_id ? [id, pending_post_id] : id));
  return new Map(
    (await retrieveRecords<PostModel>(database, POST, { column: 'id', values: ids })).map((post) => [post.id, post]),
  );
}

const isOutdated = (copy: ApiPost, stored?: PostModel): boolean =>
  stored !== undefined && copy.update_at < stored.updateAt;

/**
 * Deletes posts with their replies: while threads are collapsed, no page of the channel lists replies, so that nothing
 * else would delete them.
 */
async function deleteWithReplies(database: Database, ids: string[], stored: Map<string, PostModel>): Promise<void> {
  if (!ids.length) return;
  const replies = await retrieveRecords<PostModel>(database, POST, { column: 'root_id', values: ids });
  const gone = [...new Set([...ids.flatMap((id) => stored.get(id) ?? []), ...replies])];
  if (!gone.length) return;
  await database.write(async () => database.batch(await prepareDeletePosts(database, gone)), 'destroy deleted posts');
}

/** The reactions, files and emojis of posts, which have tables of their own. */
function contentOf(posts: ApiPost[]) {
  const reactions: PostReactions[] = [];
  const files: ApiFileInfo[] = [];
  const emojis: ApiCustomEmoji[] = [];
  for (const { id, metadata } of posts) {
    const content = parsedAs<ApiPostMetadata>(metadata) ?? {};
    if (Array.isArray(content.reactions)) reactions.push({ post_id: id, reactions: recordsIn(content.reactions) });
    files.push(...recordsIn(content.files).flatMap((file) => readFileInfo(file) ?? []));
    emojis.push(...recordsIn(content.emojis));
  }
  return { reactions, files, emojis };
}

/**
 * Deletes stored posts that the server no longer has: a page lists all posts between its first and its last, so others
 * of that time were deleted while this device wasn't told. Posts of the same millisecond as the first or last one may
 * stand on the next page, and stay.
 */
async function prepareGonePosts(database: Database, posts: ApiPost[], order: string[] = []): Promise<Model[]> {
  const listed = new Set(order);
  const page = posts.filter(({ id }) => listed.has(id));
  const [first] = page;
  if (!first) return [];
  const { firstPost, lastPost } = getPostListEdges(page);
  const stored = await database
    .get<PostModel>(POST)
    .query(
      where('channel_id', first.channel_id),
      where('create_at', between(firstPost.create_at + 1, lastPost.create_at - 1)),
      where('type', notIn([EPHEMERAL, EPHEMERAL_ADD_TO_CHANNEL])),
      ...((await getIsCRTEnabled(database)) ? [where('root_id', mostlyEmpty)] : []),
    )
    .fetch();
  const gone = stored.filter(({ id }) => !listed.has(id));
  return prepareDeletePosts(database, gone);
}

/** Deletes the stored files that the posts no longer have. */
async function prepareStaleFiles(database: Database, posts: ApiPost[], files: ApiFileInfo[]): Promise<FileModel[]> {
  const postIds = posts.map(({ id }) => id);
  const listed = new Set([...posts.flatMap(({ file_ids }) => file_ids ?? []), ...files.map(({ id }) => id)]);
  const stored = await retrieveRecords<FileModel>(database, FILE, { column: 'post_id', values: postIds });
  return stored.filter(({ id }) => !listed.has(id)).map((file) => file.prepareDestroyPermanently());
}

/** Keeps the stored metadata when the raw record has none. */
export const transformPostRecord = transformerOf<PostModel, ApiPost>(POST, (post, raw) => {
  post.channelId = raw.channel_id;
  post.createAt = raw.create_at;
  post.deleteAt = raw.delete_at || 0;
  post.editAt = raw.edit_at;
  post.updateAt = raw.update_at;
  post.isPinned = Boolean(raw.is_pinned);
  post.message = raw.message;
  post.messageSource = raw.message_source ?? '';
  if (raw.metadata) post.metadata = ownMetadata(raw.metadata);
  post.userId = raw.user_id;
  post.originalId = raw.original_id;
  post.pendingPostId = raw.pending_post_id;
  post.previousPostId = raw.prev_post_id ?? '';
  post.rootId = raw.root_id;
  post.type = raw.type ?? '';
  post.props = ownProps(raw);
});

/** The metadata without reactions, files and emojis, which have tables of their own. */
function ownMetadata(metadata: ApiPostMetadata): ApiPostMetadata | undefined {
  const parsed = parsedAs<ApiPostMetadata>(metadata);
  if (!parsed || typeof parsed !== 'object') return parsed;
  const { reactions, files, emojis, ...others } = parsed;
  return Object.keys(others).length ? others : undefined;
}

/** Removes `failed` from a post of the server: only this device sets it, on its own pending posts. */
function ownProps({ id, pending_post_id, props }: ApiPost) {
  if (!isRecord(props)) return {};
  if (!('failed' in props) || id === pending_post_id) return props;
  const { failed, ...others } = props;
  return others;
}
