/** Makes the items of a list out of its posts. Posts and items stand in reading order: the topmost comes first. */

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

/** A post with whatever its list has read for it. */
interface Entry {
  post: Listed;
}

export type PostListItem<E extends Entry> =
  | { type: 'post'; value: E }
  | { type: 'date' | typeof START_OF_NEW_MESSAGES; value: string }
  | { type: typeof THREAD_OVERVIEW; value: string; root: E }
  /** Its entries, like the ids in its value, come newest first. */
  | { type: 'user-activity'; value: string; entries: E[] };

export interface ListOptions {
  /** The line of new messages stands above the first post of somebody else after this time. None for 0. */
  lastViewedAt?: number;
  currentUserId?: string;
  currentUsername?: string;
  showJoinLeave?: boolean;
  /** The one whose days the date lines tell; the device's when it is empty or unknown. */
  timezone?: string;
  /** The first post is the root of the others. */
  isThreadScreen?: boolean;
}

/** For a conversation, oldest first: people who come and go one after another share an item. */
export const preparePostList = <E extends Entry>(entries: readonly E[], options: ListOptions) =>
  combineUserActivityPosts(selectOrderedPosts(entries, options));

/** The posts that show, in the given order, with a date line above the first of each day. */
export function selectOrderedPosts<E extends Entry>(entries: readonly E[], options: ListOptions): PostListItem<E>[] {
  const items: PostListItem<E>[] = [];
  let lastDay: number | undefined;
  let hasLine = false;
  for (const entry of entries) {
    const { post } = entry;
    if (isHidden(post, options)) continue;
    const wallClock = post.createAt + offsetAt(post.createAt, options.timezone ?? '') * MINUTE;
    const day = Math.floor(wallClock / DAY);
    if (day !== lastDay) items.push({ type: 'date', value: DATE_LINE + onDeviceCalendar(wallClock) });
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

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

/** The instant at which the device's clock shows this date and time. */
function onDeviceCalendar(wallClock: number): number {
  const guess = wallClock + new Date(wallClock).getTimezoneOffset() * MINUTE;
  return wallClock + new Date(guess).getTimezoneOffset() * MINUTE;
}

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

/** Who doesn't want to see people come and go still sees it where it concerns themselves. */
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

/** From the newest on, so that an item keeps its posts and its value when older ones are loaded. */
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

/** An instant whose day on the device's calendar is the line's. */
export const getDateForDateLine = (value: string) => Number.parseInt(value.slice(DATE_LINE.length), 10);

/** Whether it is the post of a row about people coming and going, which stands for several. */
export const isCombinedPost = ({ type, props }: { type: string; props?: Record<string, unknown> | null }) =>
  type === PostTypes.COMBINED_USER_ACTIVITY && Boolean(props?.system_post_ids);

/** The posts that one row about people coming and going stands for, by the row's id. */
export function getPostIdsForCombinedUserActivityPost(id: string): string[] {
  if (!id.startsWith(COMBINED_USER_ACTIVITY)) {
    throw new Error(`Invalid prefix, expected string to start with '${COMBINED_USER_ACTIVITY}'`);
  }
  return id.slice(COMBINED_USER_ACTIVITY.length).split('_');
}
