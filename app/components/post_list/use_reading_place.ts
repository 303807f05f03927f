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

interface Look {
  /** The key of the uppermost post on screen, as the list has last reported it. */
  topKey?: string;
  /** Whether the newest posts are out of sight. New ones then push nothing up. */
  isFar: boolean;
  /** Whether the server has no older posts. */
  beginsHere?: boolean;
}

/** After so many milliseconds without a push, the list has reported what is on screen. */
const SETTLED_AFTER = 3 * VIEWABILITY_CONFIG.minimumViewTime;

/**
 * Follows how far up the user has read. Many new posts at once push away what was on screen, and the line may seem
 * reached until the list reports what is there now. So that counts only once the list has settled.
 */
export function useReadingPlace(items: readonly Item[], look: Look): ReadingPlace | undefined {
  const newest = items.findLast(isOfPosts);
  const pushedBy = newest && !look.isFar ? keyOfItem(newest) : undefined;
  const [settledAfter, setSettledAfter] = useState(pushedBy);
  useEffect(() => {
    const timer = setTimeout(() => setSettledAfter(pushedBy), SETTLED_AFTER);
    return () => clearTimeout(timer);
  }, [pushedBy]);

  const [place, setPlace] = useState<ReadingPlace>();
  const found = findReadingPlace(items, look);
  const next = found?.hasReachedLine && settledAfter !== pushedBy ? place : found;
  if (JSON.stringify(next) !== JSON.stringify(place)) setPlace(next);
  return next;
}

/** Older posts may be unread as well. So the line is the true one only below a post that was read or the beginning. */
function findReadingPlace(items: readonly Item[], { topKey, beginsHere = false }: Look): ReadingPlace | undefined {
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
