/*
 * Prepares the rows for posts and for the stretches of time that are complete in a channel or a
 * thread. A post's metadata and props first go through two helpers, which drop what the row
 * shouldn't hold. The stretches are written as they are given, so whoever joins or extends them
 * has to do so before.
 */
import { VL_TABLES } from '@/constants/database';
import { parsedAs } from '@/database/models/parsed_as';
import type { PostModel } from '@/database/models/post';
import type { PostsInChannelModel } from '@/database/models/posts_in_channel';
import type { PostsInThreadModel } from '@/database/models/posts_in_thread';
import { prepareBaseRecord, type TransformerArgs } from '@/database/operator/records';
import type { ApiPost, ApiPostMetadata } from '@/types/post';
import { isRecord } from '@/utils/values';

const { POST, POSTS_IN_CHANNEL, POSTS_IN_THREAD } = VL_TABLES.SERVER;

/** A stretch of time of which the device has all posts. Both ends are creation times of posts. */
interface RawRange {
  earliest: number;
  latest: number;
}

interface RawPostsInChannel extends RawRange {
  channel_id: string;
}

interface RawPostsInThread extends RawRange {
  root_id: string;
}

/** Without metadata in the raw record, the stored metadata stays. */
export const transformPostRecord = ({ database, value }: TransformerArgs<PostModel, ApiPost>): PostModel =>
  prepareBaseRecord({
    database,
    tableName: POST,
    value,
    fieldsMapper: (post) => {
      const { raw, record } = value;
      if (!record && raw.id) post.id = raw.id;
      post.channelId = raw.channel_id;
      post.createAt = raw.create_at;
      // Missing and null become 0, which stands for a post that isn't deleted.
      post.deleteAt = raw.delete_at || 0;
      post.editAt = raw.edit_at;
      post.updateAt = raw.update_at;
      post.isPinned = Boolean(raw.is_pinned);
      post.message = raw.message;
      post.messageSource = raw.message_source ?? '';
      // The check is on the raw metadata, not on the result: if only files and reactions came, the
      // helper returns undefined and the stored metadata is cleared.
      if (raw.metadata) post.metadata = ownMetadata(raw.metadata);
      post.userId = raw.user_id;
      post.originalId = raw.original_id;
      post.pendingPostId = raw.pending_post_id;
      post.previousPostId = raw.prev_post_id ?? '';
      post.rootId = raw.root_id;
      post.type = raw.type ?? '';
      post.props = ownProps(raw);
    },
  });

/** Without what has tables of its own. */
function ownMetadata(metadata: ApiPostMetadata): ApiPostMetadata | undefined {
  const parsed = parsedAs<ApiPostMetadata>(metadata);
  // Taking null or undefined apart would throw, so whatever isn't an object goes back as it came.
  if (!parsed || typeof parsed !== 'object') return parsed;
  const { reactions, files, emojis, ...others } = parsed;
  // `{ files, embeds }` leaves `{ embeds }`, while `{ files }` alone leaves nothing and gives
  // undefined rather than an empty object.
  return Object.keys(others).length ? others : undefined;
}

/** Only the device knows that it couldn't send a post: nobody else may say so. */
function ownProps({ id, pending_post_id, props }: ApiPost) {
  // Props that aren't a record are replaced by an empty one, so the row always gets an object.
  if (!isRecord(props)) return {};
  // A post whose id is still its pending id keeps the mark. Under any other id `failed` is
  // dropped, whatever its value.
  if (!('failed' in props) || id === pending_post_id) return props;
  // The rest goes into a new object, so the raw post keeps its props unchanged.
  const { failed, ...others } = props;
  return others;
}

export const transformPostsInChannelRecord = ({
  database,
  value,
}: TransformerArgs<PostsInChannelModel, RawPostsInChannel>): PostsInChannelModel =>
  prepareBaseRecord({
    database,
    tableName: POSTS_IN_CHANNEL,
    value,
    fieldsMapper: (range) => {
      range.channelId = value.raw.channel_id;
      // Both ends overwrite the stored ones without a comparison: a row from 100 to 200 given 150
      // and 300 becomes 150 to 300, not 100 to 300.
      range.earliest = value.raw.earliest;
      range.latest = value.raw.latest;
    },
  });

export const transformPostInThreadRecord = ({
  database,
  value,
}: TransformerArgs<PostsInThreadModel, RawPostsInThread>): PostsInThreadModel =>
  prepareBaseRecord({
    database,
    tableName: POSTS_IN_THREAD,
    value,
    fieldsMapper: (range) => {
      // No id is set for a stretch; it is tied to its thread by the root post's id.
      range.rootId = value.raw.root_id;
      range.earliest = value.raw.earliest;
      range.latest = value.raw.latest;
    },
  });
