import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { General } from '@/constants';

/**
 * Searches once the query has stayed the same for a while; without a query not at all. Only the newest search counts:
 * `result` is that of the one before until it has its own.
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
