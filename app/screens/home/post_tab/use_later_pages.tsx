import { useTab } from '@platform/navigation/Tabs';
import { useEffect, useRef, useState } from 'react';
import { PER_PAGE_DEFAULT } from '@/client/rest/constants';
import { OlderPosts } from '@/components/post_list/paging/OlderPosts';
import { useServerUrl } from '@/hooks/server_context';
import type { FetchPosts } from './use_tab_fetch';

/** Fetches one page. The first page has the number 0. */
export type FetchPage = (serverUrl: string, page: number) => ReturnType<FetchPosts>;

type State = 'idle' | 'loading' | 'failed' | 'complete';

/**
 * `load` fetches pages after the first one until there is a new post. `footer` tells of that below the list. Each visit
 * to the tab starts again.
 */
export function useLaterPages(listed: readonly { id: string }[], fetchPage?: FetchPage) {
  const serverUrl = useServerUrl();
  const { isFocused } = useTab();
  const [state, setState] = useState<State>('idle');
  const isLoading = useRef(false);
  const nextPage = useRef(1);

  useEffect(() => {
    if (!isFocused) return;
    nextPage.current = 1;
    setState((last) => (last === 'complete' ? 'idle' : last));
  }, [isFocused]);

  async function loadUntilOneIsNew(fetch: FetchPage, known: ReadonlySet<string>, last = ''): Promise<State> {
    const { error, order = [] } = await fetch(serverUrl, nextPage.current);
    if (error) return 'failed';
    // A server that knows no pages gives the same answer again and again.
    if (order.length < PER_PAGE_DEFAULT || String(order) === last) return 'complete';
    nextPage.current++;
    return order.every((id) => known.has(id)) ? loadUntilOneIsNew(fetch, known, String(order)) : 'idle';
  }

  async function load() {
    const fullPages = Math.floor(listed.length / PER_PAGE_DEFAULT);
    if (!fetchPage || !fullPages || isLoading.current || state === 'complete') return;
    nextPage.current = Math.min(nextPage.current, fullPages); // posts that left the list moved others up
    isLoading.current = true;
    setState('loading');
    setState(await loadUntilOneIsNew(fetchPage, new Set(listed.map(({ id }) => id))));
    isLoading.current = false;
  }

  const hasFailed = state === 'failed';
  const footer = hasFailed || state === 'loading' ? <OlderPosts {...{ hasFailed }} onRetry={load} /> : undefined;
  return { hasMore: state !== 'complete' && listed.length >= PER_PAGE_DEFAULT, load, footer };
}
