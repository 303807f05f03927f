import { useTab } from '@platform/navigation/Tabs';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useServerUrl } from '@/hooks/server_context';

export type FetchPosts = (serverUrl: string) => Promise<{ error?: unknown; order?: string[] }>;

/** How long stored posts take to reach the list. Until then the tab must not say that there are none. */
const ARRIVAL_MS = 500;

/**
 * Fetches whenever the tab is opened, and on `load` or `refresh`. `state` is that of the newest fetch, `order` the server's
 * last answer.
 */
export function useTabFetch(fetchPosts: FetchPosts) {
  const serverUrl = useServerUrl();
  const { isFocused } = useTab();
  const [state, setState] = useState<'loading' | 'loaded' | 'failed'>('loading');
  const [answer, setAnswer] = useState<string[]>();
  const [isRefreshing, setRefreshing] = useState(false);
  const newest = useRef(0);

  const fetchAndTell = useCallback(async () => {
    const number = ++newest.current;
    const { error, order } = await fetchPosts(serverUrl);
    if (order && number === newest.current) setAnswer(order);
    const tell = () => number === newest.current && setState(error ? 'failed' : 'loaded');
    if (order?.length) setTimeout(tell, ARRIVAL_MS);
    else tell();
  }, [fetchPosts, serverUrl]);

  const load = useCallback(() => {
    setState('loading');
    void fetchAndTell();
  }, [fetchAndTell]);

  async function refresh() {
    setRefreshing(true);
    await fetchAndTell();
    setRefreshing(false);
  }

  useEffect(() => {
    if (isFocused) load();
  }, [isFocused, load]);

  return { state, order: answer, load, isRefreshing, refresh };
}
