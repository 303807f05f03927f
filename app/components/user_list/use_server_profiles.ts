import { type RefObject, useEffect, useRef, useState } from 'react';
import { General } from '@/constants';
import type { ApiUser } from '@/types/user';
import { debounce } from '@/utils/general';

interface Sources {
  /** Gives nothing when it fails, as `searchFunction` does. */
  fetchFunction: (page: number) => Promise<ApiUser[] | undefined>;
  searchFunction: (term: string) => Promise<ApiUser[] | undefined>;
  /** Which users of a page are listed; all, when absent. */
  isListed?: (user: ApiUser) => boolean;
  /** While there is one, no pages are fetched. */
  term: string;
}

/** For signals that come close together. */
const PAGE_WAIT = 100;

/** The server's users: page by page until an empty one, and those found by a term. */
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
  const [status, setStatus] = useState<'idle' | 'loading' | 'failed'>('idle');
  const [{ fetchMore, retry }] = useState(() => {
    let page = 0;
    let isOpen = true; // for the next request
    const fetchMore = debounce(async () => {
      if (!isOpen || !latest.current || latest.current.term) return;
      isOpen = false;
      setStatus('loading');
      const { fetchFunction, isListed } = latest.current;
      const users = await fetchFunction(page);
      setStatus(users ? 'idle' : 'failed');
      if (!users?.length) return;
      page++;
      isOpen = true;
      const listed = isListed ? users.filter(isListed) : users;
      if (listed.length) setProfiles((known) => [...known, ...listed]);
      else fetchMore(); // a list that hasn't grown doesn't ask again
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
  return { profiles, isLoading: status === 'loading', hasFailed: status === 'failed', fetchMore, retry };
}

/** After a pause in typing. An answer counts as long as its term does. */
function useSearch(latest: RefObject<Sources | undefined>, term: string) {
  const [answer, setAnswer] = useState<{ term: string; users?: ApiUser[] }>();
  const [isSearching, setSearching] = useState(false);
  const [attempts, setAttempts] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a further attempt is a new search.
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
