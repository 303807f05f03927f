/** Turns the posts of a list into its items. Both are in reading order: the topmost comes first. */

import { offsetAt } from '@platform/text/time_zone';
import { Post, PostTypes } from '@/constants/post';
import type { PostModel } from '@/database/models/post';
import { fieldsOf } from '@/utils/values';
import { isFromWebhook } from './post';

export const DATE_LINE = 'date-';
export const START_OF_NEW_MESSAGES = 'start-of-new-messages';
export const THREAD_OVERVIEW = 'thread-overview';
export const COMBINED_USER_ACTIVITY = 'user-activity-';
export const MAX_COMBINED_SYSTEM_POSTS = 100;

type Listed = Pick<PostModel, 'id' | 'type' | 'userId' | 'createAt' | 'deleteAt' | 'props'>;

/** A post together with all that its list has read for it. */
interface Entry {
  post: Listed;
}

export type PostListItem<E extends Entry> =
  | { type: 'post'; value: E }
  | { type: 'date'; value: string; timezone?: string }
  | { type: typeof START_OF_NEW_MESSAGES; value: string }
  | { type: typeof THREAD_OVERVIEW; value: string; root: E }
  /** Unlike the items, these entries are newest first, as are the ids in `value`. */
  | { type: 'user-activity'; value: string; entries: E[] };

export interface ListOptions {
  /** The line "New messages" is above the first post of another user after this time. 0 means no line. */
  lastViewedAt?: number;
  currentUserId?: string;
  currentUsername?: string;
  showJoinLeave?: boolean;
  /** The time zone whose days the date lines show. An empty or unknown one stands for the device's. */
  timezone?: string;
  /** Whether the first post is the root of the others. */
  isThreadScreen?: boolean;
}

/** The items of a conversation, oldest first. Consecutive posts about people joining and leaving become one item. */
export const preparePostList = <E extends Entry>(entries: readonly E[], options: ListOptions) =>
  combineUserActivityPosts(selectOrderedPosts(entries, options));

/** The posts that are shown, in the given order, with a date line before the first post of each day. */
export function selectOrderedPosts<E extends Entry>(entries: readonly E[], options: ListOptions): PostListItem<E>[] {
  const items: PostListItem<E>[] = [];
  let lastDay: number | undefined;
  let hasLine = false;
  const { timezone } = options;
  for (const entry of entries) {
    const { post } = entry;
    if (isHidden(post, options)) continue;
    const wallClock = post.createAt + offsetAt(post.createAt, timezone ?? '') * MINUTE;
    const day = Math.floor(wallClock / DAY);
    if (day !== lastDay) items.push({ type: 'date', value: DATE_LINE + wallClock, timezone });
    lastDay = day;
    if (!hasLine && isNew(post, options)) {
      items.push({ type: START_OF_NEW_MESSAGES, value: START_OF_NEW_MESSAGES });
      hasLine = true;
    }
    items.push({ type: 'post', value: entry });
    if (options.isThreadScreen && entry === entries[0]) {
      items.push({ type: THREAD_OVERVIEW, value: THREAD_OVERVIEW, root: entry });
    }
  }
  return items;
}

/**
 * The same, and each entry also has the posts before and after it, even if those are hidden. In a thread, the first reply
 * has none before it. @public
 */
export const selectOrderedPostsWithPrevAndNext = <E extends Entry>(entries: readonly E[], options: ListOptions) =>
  selectOrderedPosts(
    entries.map((entry, at) => ({
      ...entry,
      previousPost: options.isThreadScreen && at === 1 ? undefined : entries[at - 1]?.post,
      nextPost: entries[at + 1]?.post,
    })),
    options,
  );

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

const isNew = (post: Listed, { lastViewedAt = 0, currentUserId }: ListOptions) =>
  lastViewedAt !== 0 && post.createAt > lastViewedAt && (post.userId !== currentUserId || isFromWebhook(post));

const isHidden = (post: Listed, { isThreadScreen, showJoinLeave = false, currentUsername = '' }: ListOptions) =>
  (post.type === PostTypes.EPHEMERAL_ADD_TO_CHANNEL && !isThreadScreen) ||
  shouldFilterJoinLeavePost(post, currentUsername, { showJoinLeave });

const JOIN_LEAVE_TYPES: readonly string[] = [
  ...Post.USER_ACTIVITY_POST_TYPES,
  PostTypes.JOIN_LEAVE,
  PostTypes.ADD_REMOVE,
  PostTypes.COMBINED_USER_ACTIVITY,
];

/** Whether to hide a post about someone joining or leaving. It stays visible if it is about the current user. */
export const shouldFilterJoinLeavePost = (
  post: Listed,
  currentUsername: string,
  { showJoinLeave }: { showJoinLeave: boolean },
) => !showJoinLeave && JOIN_LEAVE_TYPES.includes(post.type) && !isJoinLeavePostForUsername(post, currentUsername);

function isJoinLeavePostForUsername(post: unknown, name: string): boolean {
  const { username, addedUsername, removedUsername, user_activity_posts: members } = fieldsOf(fieldsOf(post).props);
  if (Array.isArray(members) && members.some((member) => isJoinLeavePostForUsername(member, name))) return true;
  return name !== '' && [username, addedUsername, removedUsername].includes(name);
}

export const isUserActivityPost = ({ type, deleteAt }: Pick<Listed, 'type' | 'deleteAt'>) =>
  !deleteAt && Post.USER_ACTIVITY_POST_TYPES.includes(type);

/** Combines from the newest post on, so that an item keeps its posts and its value when older posts are loaded. */
function combineUserActivityPosts<E extends Entry>(items: PostListItem<E>[]): PostListItem<E>[] {
  const combined: PostListItem<E>[] = [];
  for (const item of items.toReversed()) {
    const last = combined.at(-1);
    if (item.type !== 'post' || !isUserActivityPost(item.value.post)) {
      combined.push(item);
    } else if (last?.type === 'user-activity' && last.entries.length < MAX_COMBINED_SYSTEM_POSTS) {
      last.value += `_${item.value.post.id}`;
      last.entries.push(item.value);
    } else {
      const value = COMBINED_USER_ACTIVITY + item.value.post.id;
      combined.push({ type: 'user-activity', value, entries: [item.value] });
    }
  }
  return combined.reverse();
}

/** The time at which a clock of UTC shows the date of the date line. */
export const getDateForDateLine = (value: string) => Number.parseInt(value.slice(DATE_LINE.length), 10);

/** Whether the post stands for several posts about people joining and leaving. */
export const isCombinedPost = ({ type, props }: { type: string; props?: Record<string, unknown> | null }) =>
  type === PostTypes.COMBINED_USER_ACTIVITY && Boolean(props?.system_post_ids);

/** The ids of the posts that a combined post stands for, from the combined post's id. */
export function getPostIdsForCombinedUserActivityPost(id: string): string[] {
  if (!id.startsWith(COMBINED_USER_ACTIVITY)) {
    throw new Error(`Invalid prefix, expected string to start with '${COMBINED_USER_ACTIVITY}'`);
  }
  return id.slice(COMBINED_USER_ACTIVITY.length).split('_');
}
