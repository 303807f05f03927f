import { type RefObject, useEffect, useRef, useState } from 'react';
import { General } from '@/constants';
import type { ApiUser } from '@/types/user';
import { debounce } from '@/utils/general';

interface Sources {
  /** Resolves to undefined if the request fails. The same applies to `searchFunction`. */
  fetchFunction: (page: number) => Promise<ApiUser[] | undefined>;
  searchFunction: (term: string) => Promise<ApiUser[] | undefined>;
  /** Filters the users of a page. By default all are listed. */
  isListed?: (user: ApiUser) => boolean;
  /** The search term. While there is one, no pages are fetched. */
  term: string;
}

/** How many milliseconds to wait, so that calls in quick succession cause one request. */
const PAGE_WAIT = 100;

/** Loads the server's users one page at a time, until a page is empty. With a `term`, searches for it instead. */
export function useServerProfiles(sources: Sources) {
  const { term } = sources;
  const latest = useRef<Sources>(undefined);
  useEffect(() => {
    latest.current = sources;
    return () => {
      latest.current = undefined;
    };
  });
  const pages = usePages(latest, term);
  const search = useSearch(latest, term);
  const shown = term ? search : pages;
  return {
    profiles: pages.profiles,
    isEmpty: pages.isEmpty,
    fetchMore: pages.fetchMore,
    found: search.answer?.users,
    isLoading: pages.isLoading || search.isSearching,
    isAnswered: search.answer?.term === term,
    hasFailed: shown.hasFailed,
    retry: shown.retry,
  };
}

function usePages(latest: RefObject<Sources | undefined>, term: string) {
  const [profiles, setProfiles] = useState<readonly ApiUser[]>([]);
  const [status, setStatus] = useState<'idle' | 'loading' | 'failed' | 'complete'>('idle');
  const [{ fetchMore, retry }] = useState(() => {
    let page = 0;
    let isOpen = true; // whether another request may start
    const fetchMore = debounce(async () => {
      if (!isOpen || !latest.current || latest.current.term) return;
      isOpen = false;
      setStatus('loading');
      const { fetchFunction, isListed } = latest.current;
      const users = await fetchFunction(page);
      setStatus(!users ? 'failed' : users.length ? 'idle' : 'complete');
      if (!users?.length) return;
      page++;
      isOpen = true;
      const listed = isListed ? users.filter(isListed) : users;
      if (listed.length) setProfiles((known) => [...known, ...listed]);
      else fetchMore(); // `onEndReached` isn't called again for a list that hasn't grown
    }, PAGE_WAIT);
    const retry = () => {
      isOpen = true;
      fetchMore();
    };
    return { fetchMore, retry };
  });

  const isFirstMissing = !term && !profiles.length;
  useEffect(() => {
    if (isFirstMissing) fetchMore();
  }, [isFirstMissing, fetchMore]);
  return {
    profiles,
    isLoading: status === 'loading',
    hasFailed: status === 'failed',
    isEmpty: status === 'complete' && !profiles.length,
    fetchMore,
    retry,
  };
}

/** Searches after a pause in typing. Ignores answers to earlier terms. */
function useSearch(latest: RefObject<Sources | undefined>, term: string) {
  const [answer, setAnswer] = useState<{ term: string; users?: ApiUser[] }>();
  const [isSearching, setSearching] = useState(false);
  const [attempts, setAttempts] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of `attempts` starts another search.
  useEffect(() => {
    if (!term) return setAnswer(undefined);
    let isCurrent = true;
    const timer = setTimeout(async () => {
      setSearching(true);
      const users = await latest.current?.searchFunction(term);
      if (!isCurrent) return;
      setSearching(false);
      setAnswer({ term, users });
    }, General.SEARCH_TIMEOUT_MILLISECONDS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
      setSearching(false);
    };
  }, [latest, term, attempts]);
  const hasFailed = answer !== undefined && !answer.users && answer.term === term;
  return { answer, isSearching, hasFailed, retry: () => setAttempts(attempts + 1) };
}
