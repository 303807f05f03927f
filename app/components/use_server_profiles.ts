import { type RefObject, useEffect, useRef, useState } from 'react';
import { General } from '@/constants';
import type { ApiUser } from '@/types/user';
import { debounce } from '@/utils/general';

interface Sources {
  /** Gives nobody when it fails, as `searchFunction` does. */
  fetchFunction: (page: number) => Promise<ApiUser[]>;
  searchFunction: (term: string) => Promise<ApiUser[]>;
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
  return {
    profiles: pages.profiles,
    fetchMore: pages.fetchMore,
    found: search.answer?.users,
    isLoading: pages.isLoading || search.isSearching,
    isAnswered: search.answer?.term === term,
  };
}

function usePages(latest: RefObject<Sources | undefined>, term: string) {
  const [profiles, setProfiles] = useState<readonly ApiUser[]>([]);
  const [isLoading, setLoading] = useState(false);
  const [fetchMore] = useState(() => {
    let next: number | undefined = 0;
    return debounce(async () => {
      if (next === undefined || !latest.current || latest.current.term) return;
      const page = next;
      next = undefined;
      setLoading(true);
      const users = await latest.current.fetchFunction(page);
      if (users.length) next = page + 1;
      setLoading(false);
      setProfiles((known) => [...known, ...users]);
    }, PAGE_WAIT);
  });

  const isFirstMissing = !term && !profiles.length;
  useEffect(() => {
    if (isFirstMissing) fetchMore();
  }, [isFirstMissing, fetchMore]);
  return { profiles, isLoading, fetchMore };
}

/** After a pause in typing. An answer counts as long as its term does. */
function useSearch(latest: RefObject<Sources | undefined>, term: string) {
  const [answer, setAnswer] = useState<{ term: string; users: ApiUser[] }>();
  const [isSearching, setSearching] = useState(false);
  useEffect(() => {
    if (!term) return setAnswer(undefined);
    let isCurrent = true;
    const timer = setTimeout(async () => {
      setSearching(true);
      const users = (await latest.current?.searchFunction(term)) ?? [];
      if (!isCurrent) return;
      setSearching(false);
      setAnswer({ term, users });
    }, General.SEARCH_TIMEOUT_MILLISECONDS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
      setSearching(false);
    };
  }, [latest, term]);
  return { answer, isSearching };
}
