import { useEffect, useState } from 'react';
import { START_OF_NEW_MESSAGES } from '@/utils/post/post_list';
import { type Item, keyOfItem, VIEWABILITY_CONFIG } from './list_items';

/** How far up the user has read, compared to the line above the new messages. */
export interface ReadingPlace {
  /** Whether the first new message has come on screen, or lies below it. */
  hasReachedLine: boolean;
  /** How many posts are below the uppermost one on screen. */
  seen: number;
  /** How many posts are above that one and below the line. */
  above: number;
}

/** After so many milliseconds without a new post, the list has reported what is on screen. */
const SETTLED_AFTER = 2 * VIEWABILITY_CONFIG.minimumViewTime;

/**
 * Follows how far up the user has read. New posts push the others up, so the place stays what it was until the list has
 * settled. `topKey` is the key of the uppermost post on screen. `beginsHere` says that the server has no older posts.
 */
export function useReadingPlace(
  items: readonly Item[],
  { topKey, beginsHere = false }: { topKey?: string; beginsHere?: boolean },
): ReadingPlace | undefined {
  const newest = items.findLast(isOfPosts);
  const newestKey = newest && keyOfItem(newest);
  const [settledKey, setSettledKey] = useState(newestKey);
  useEffect(() => {
    const timer = setTimeout(() => setSettledKey(newestKey), SETTLED_AFTER);
    return () => clearTimeout(timer);
  }, [newestKey]);

  const [place, setPlace] = useState<ReadingPlace>();
  const next = settledKey === newestKey ? findReadingPlace(items, { topKey, beginsHere }) : place;
  if (JSON.stringify(next) !== JSON.stringify(place)) setPlace(next);
  return next;
}

/** Older posts may be unread as well. So the line is the true one only below a post that was read or the beginning. */
function findReadingPlace(
  items: readonly Item[],
  { topKey, beginsHere }: { topKey?: string; beginsHere: boolean },
): ReadingPlace | undefined {
  const line = items.findLastIndex(({ type }) => type === START_OF_NEW_MESSAGES);
  const top = line < 0 ? -1 : items.findLastIndex((item) => keyOfItem(item) === topKey);
  if (top < 0) return undefined;
  const isTrueLine = beginsHere || items.slice(0, line).some(isOfPosts);
  const countPosts = (from: number, to?: number) => items.slice(from, to).filter(({ type }) => type === 'post').length;
  const above = countPosts(line, Math.max(line, top));
  return { hasReachedLine: isTrueLine && !above, seen: countPosts(top + 1), above };
}

/** Unlike other items, posts keep their place when older ones are loaded. */
export const isOfPosts = ({ type }: Item) => type === 'post' || type === 'user-activity';
