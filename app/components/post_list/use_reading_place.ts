import { useEffect, useState } from 'react';
import { START_OF_NEW_MESSAGES, THREAD_OVERVIEW } from '@/utils/post/post_list';
import { type Item, keyOfItem, VIEWABILITY_CONFIG } from './list_items';

/** How far up the user has read, compared to the line above the new messages. */
export interface ReadingPlace {
  /** Whether the first new message is in the list. Otherwise, older ones that aren't loaded may be new as well. */
  hasFirst: boolean;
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

/** Whether the first new message has come on screen, or lies below it. */
export const hasReachedLine = (place?: ReadingPlace) => place?.hasFirst === true && !place.above;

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
  const lastKnown = hasReachedLine(place) ? undefined : place; // what has come since may be above the screen
  const next = hasReachedLine(found) && settledAfter !== pushedBy ? lastKnown : found;
  if (JSON.stringify(next) !== JSON.stringify(place)) setPlace(next);
  return next;
}

/** The first new message is known only below a post that was read, or at the beginning. */
function findReadingPlace(items: readonly Item[], { topKey, beginsHere = false }: Look): ReadingPlace | undefined {
  const line = items.findLastIndex(({ type }) => type === START_OF_NEW_MESSAGES);
  const top = line < 0 ? -1 : items.findLastIndex((item) => keyOfItem(item) === topKey);
  if (top < 0) return undefined;
  const start = items.findIndex(({ type }) => type === THREAD_OVERVIEW) + 1; // older replies may be missing above it
  const hasFirst = beginsHere || items.slice(start, line).some(isOfPosts);
  const countPosts = (from: number, to?: number) => items.slice(from, to).filter(({ type }) => type === 'post').length;
  return { hasFirst, seen: countPosts(top + 1), above: countPosts(line, Math.max(line, top)) };
}

/** Unlike other items, posts keep their place when older ones are loaded. */
export const isOfPosts = ({ type }: Item) => type === 'post' || type === 'user-activity';
