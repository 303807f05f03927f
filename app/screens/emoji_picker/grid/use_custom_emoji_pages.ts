import { useEffect, useRef, useState } from 'react';
import { fetchCustomEmojis } from '@/actions/remote/emoji';
import { EMOJIS_PER_PAGE } from '@/constants/emoji';
import type { Database } from '@/database/objects/database';
import { useDatabase } from '@/hooks/database_context';
import { useServerUrl } from '@/hooks/server_context';
import { useReconnection } from '@/hooks/use_reconnection';

/** The servers' databases for which every page has been loaded since the app started. */
const pagedThrough = new WeakSet<Database>();

/**
 * Loads pages of the server's custom emoji into the store while `wantsMore`, and returns whether one is loading. A page
 * that fails is requested again when `reach` changes or the server is connected again.
 *
 * It starts with the first page, since the stored emoji may come from messages and searches. Once all pages have been
 * loaded, it only looks for new ones at the end.
 */
export function useCustomEmojiPages(
  storedCount: number,
  { wantsMore, reach }: { wantsMore: boolean; reach: number },
): boolean {
  const serverUrl = useServerUrl();
  const database = useDatabase();
  const [page, setPage] = useState(() => (pagedThrough.has(database) ? Math.ceil(storedCount / EMOJIS_PER_PAGE) : 0));
  const [connections, setConnections] = useState(0);
  const [isLoading, setLoading] = useState(false);
  const underWay = useRef<number>(undefined);
  useReconnection(() => setConnections(connections + 1));

  // biome-ignore lint/correctness/useExhaustiveDependencies: after a failure, a scroll or a new connection tries again.
  useEffect(() => {
    if (!wantsMore || page === underWay.current) return;
    underWay.current = page;
    setLoading(true);
    fetchCustomEmojis(serverUrl, { page, perPage: EMOJIS_PER_PAGE }).then(({ data }) => {
      setLoading(false);
      if (data?.length) setPage(page + 1);
      else if (data) pagedThrough.add(database);
      else underWay.current = undefined;
    });
  }, [serverUrl, database, page, wantsMore, reach, connections]);
  return isLoading;
}
