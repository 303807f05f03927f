import type { Observable } from 'rxjs';
import type { MarkdownScope } from '@/components/markdown/markdown_scope';
import { readScope } from '@/components/markdown/observe_scope';
import { CHANNEL_RECORDS, PARTICIPANTS_OF_THREAD, POSTS, THREADS, USERS } from '@/components/post/rows/row_lookups';
import type { ChannelModel } from '@/database/models/channel';
import type { ThreadModel } from '@/database/models/thread';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import { deriveEach, type Get } from '@/database/objects/derive';
import { namesIn } from '@/utils/markdown/names';
import { shorten } from '@/utils/text/characters';

/** All data that a thread's row shows. The object stays the same until any of it changes. */
export interface ThreadRow {
  thread: ThreadModel;
  channel: ChannelModel;
  author?: UserModel;
  isDeleted: boolean;
  /** The beginning of the first post's text. */
  preview: string;
  /** The author of the first post comes first. Empty if the author isn't stored. */
  participants: UserModel[];
  scope: MarkdownScope;
}

/** The rows of the threads. A thread gets its row when its first post and its channel are stored. */
export const observeThreadRows = (database: Database, lists: Observable<readonly ThreadModel[]>) =>
  deriveEach(database, lists, readThread);

function readThread({ id }: ThreadModel, get: Get, last?: ThreadRow): ThreadRow | undefined {
  const thread = get(THREADS, id);
  const post = get(POSTS, id);
  const joined = new Set(get(PARTICIPANTS_OF_THREAD, id)?.map(({ userId }) => userId));
  if (!thread || !post) return undefined;
  const channel = get(CHANNEL_RECORDS, post.channelId);
  const author = get(USERS, post.userId);
  const others = [...joined].flatMap((userId) => (userId !== post.userId && get(USERS, userId)) || []).reverse();
  const isDeleted = post.deleteAt > 0;
  const preview = isDeleted ? '' : shorten(post.message, PREVIEW_LENGTH);
  const scope = readScope(namesIn([preview]), get, last?.scope);
  const participants = author && joined.size ? [author, ...others] : [];
  return channel && { thread, channel, author, isDeleted, preview, participants, scope };
}

const PREVIEW_LENGTH = 100;
