import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { General } from '@/constants';

/**
 * Calls `search` once `query` has stayed the same for `delayMs`, and never while it is undefined. `result` stays that
 * of the search before until the newest search has answered; answers to older queries are dropped.
 */
export function useDelayedSearch<Query, Result>(
  query: Query | undefined,
  search: (query: Query) => Promise<Result>,
  delayMs: number = General.SEARCH_TIMEOUT_MILLISECONDS,
): { result?: Result; isSearching: boolean } {
  const [answer, setAnswer] = useState<{ query: Query; result: Result }>();
  const latest = useRef(search);
  useLayoutEffect(() => {
    latest.current = search;
  });
  useEffect(() => {
    if (query === undefined) return;
    let isNewest = true;
    const timer = setTimeout(async () => {
      const result = await latest.current(query);
      if (isNewest) setAnswer({ query, result });
    }, delayMs);
    return () => {
      isNewest = false;
      clearTimeout(timer);
    };
  }, [query, delayMs]);
  return { result: answer?.result, isSearching: query !== undefined && answer?.query !== query };
}
