/** Converts posts to the items of a `ReverseList`. */
import { knownTimeZone } from '@platform/text/time_zone';
import type { ReactNode } from 'react';
import { Dimensions } from 'react-native';
import { keyOfRow, type PostRow } from '@/components/post/post_row';
import { Events } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { DeviceEvents } from '@/utils/device_events';
import type { PostListItem } from '@/utils/post/post_list';
import { getUserTimezone } from '@/utils/user/user';

/** An "edge" is drawn beyond the oldest or newest post. */
export type Item = PostListItem<PostRow> | { type: 'edge'; value: 'header' | 'footer'; content: ReactNode };

/** How many rows are drawn at a time. */
export const INITIAL_BATCH_TO_RENDER = 10;
/** New rows don't move those in view. Only a list that is scrolled to its beginning, or almost, follows them. */
export const SCROLL_POSITION_CONFIG = { minIndexForVisible: 0, autoscrollToTopThreshold: 60 };
export const VIEWABILITY_CONFIG = { itemVisiblePercentThreshold: 50, minimumViewTime: 500 };

/** The time zone whose days the list shows. Is first asked for with posts, since a browser's first answer takes time. */
export const zoneOf = ([row]: readonly PostRow[] = []): string | undefined =>
  row && knownTimeZone(getUserTimezone(row.currentUser));

export const keyOfItem = (item: Item): string => (item.type === 'post' ? keyOfRow(item.value) : item.value);

/** Rather too low than too high, or the first picture of a list would have a gap above its posts. */
export function estimateHeight(item: Item): number {
  if (item.type !== 'post') return item.type === 'user-activity' ? 60 : 28;
  const { post, isConsecutivePost } = item.value;
  const charactersInLine = Dimensions.get('window').width / 10;
  return (isConsecutivePost ? 6 : 36) + 22 * Math.min(20, Math.ceil(post.message.length / charactersInLine));
}

export const holdsPost = (item: Item, postId: string): boolean =>
  item.type === 'user-activity'
    ? item.entries.some(({ post }) => post.id === postId)
    : item.type === 'post' && item.value.post.id === postId;

/** Whether the post is one of `posts` and isn't deleted. A post that is being sent changes its id. */
export const includesPost = (posts: readonly PostModel[], postId: string): boolean =>
  posts.some(({ id, pendingPostId, deleteAt }) => !deleteAt && (id === postId || pendingPostId === postId));

/**
 * Tells the files of these posts that they are on screen, and those of the posts beside them: a photo may be in view
 * while most of its message isn't, which then isn't viewable. Their thumbnails are loaded then.
 */
export function announceViewable(location: string, viewable: readonly Item[], all: readonly Item[]): void {
  const viewableKeys = new Set(viewable.map(keyOfItem));
  const isViewable = all.map((item) => viewableKeys.has(keyOfItem(item)));
  const items = all.filter((_, at) => isViewable[at - 1] || isViewable[at] || isViewable[at + 1]);
  const keys = items.flatMap((item) => (item.type === 'post' ? `${location}-${item.value.post.id}` : []));
  DeviceEvents.emit(Events.ITEM_IN_VIEWPORT, Object.fromEntries(keys.map((key) => [key, true])));
}
