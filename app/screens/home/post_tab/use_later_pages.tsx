import { useEffect, useRef, useState } from 'react';
import { PER_PAGE_DEFAULT } from '@/client/rest/constants';
import { OlderPosts } from '@/components/post_list/paging/OlderPosts';
import type { PostModel } from '@/database/models/post';
import { useServerUrl } from '@/hooks/server_context';
import type { FetchPosts } from './use_tab_fetch';

/** Fetches one page. The first page has the number 0. */
export type FetchPage = (serverUrl: string, page: number) => ReturnType<FetchPosts>;

type State = 'idle' | 'loading' | 'failed' | 'complete';

interface Options {
  /** The ids on the server's first page, if it has answered. Whenever that comes anew, the pages after it do too. */
  first?: readonly string[];
  fetchPage?: FetchPage;
}

/** `load` fetches pages after the first one until there is a new post. `footer` tells of that below the list. */
export function useLaterPages(listed: readonly PostModel[], { first, fetchPage }: Options) {
  const serverUrl = useServerUrl();
  const [state, setState] = useState<State>('idle');
  const isLoading = useRef(false);
  const pages = useRef({ next: 1 });
  const takeLeft = useLeft(listed);
  const isPaged = (first ?? listed).length >= PER_PAGE_DEFAULT;

  useEffect(() => {
    if (!first) return;
    pages.current = { next: 1 };
    setState('idle');
  }, [first]);

  async function loadUntilOneIsNew(fetch: FetchPage, known: ReadonlySet<string>, last = ''): Promise<State> {
    const asked = pages.current;
    const { error, order = [] } = await fetch(serverUrl, asked.next);
    if (asked !== pages.current) return 'idle';
    if (error) return 'failed';
    // A server that knows no pages gives the same answer again and again.
    if (order.length < PER_PAGE_DEFAULT || String(order) === last) return 'complete';
    asked.next++;
    return order.every((id) => known.has(id)) ? loadUntilOneIsNew(fetch, known, String(order)) : 'idle';
  }

  /** Posts that have left moved others up, to pages that were fetched. The last one may have come after that. */
  function goBack(left: number) {
    pages.current.next = Math.max(0, pages.current.next - 1 - Math.ceil(left / PER_PAGE_DEFAULT));
  }

  async function load() {
    if (!fetchPage || !isPaged || isLoading.current) return;
    const left = takeLeft();
    if (state === 'complete' && !left) return;
    if (left) goBack(left);
    isLoading.current = true;
    setState('loading');
    setState(await loadUntilOneIsNew(fetchPage, new Set(listed.map(({ id }) => id))));
    isLoading.current = false;
  }

  const hasFailed = state === 'failed';
  const footer = hasFailed || state === 'loading' ? <OlderPosts {...{ hasFailed }} onRetry={load} /> : undefined;
  return { hasMore: isPaged && state !== 'complete', load, footer };
}

/**
 * Returns a function that tells how many posts have left the server's list since it was last called: by that many places
 * the later ones have moved up. A deleted post may stay in ours.
 */
function useLeft(listed: readonly PostModel[]) {
  const present = useRef(new Set<string>());
  useEffect(() => {
    for (const { id, deleteAt } of listed) if (!deleteAt) present.current.add(id);
  }, [listed]);
  return () => {
    const before = present.current;
    present.current = new Set(listed.filter(({ deleteAt }) => !deleteAt).map(({ id }) => id));
    return [...before].filter((id) => !present.current.has(id)).length;
  };
}
