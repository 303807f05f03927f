import { useEffect, useRef, useState } from 'react';
import { fetchCustomEmojis } from '@/actions/remote/emoji';
import { EMOJIS_PER_PAGE } from '@/constants/emoji';
import type { Database } from '@/database/objects/database';
import { useDatabase } from '@/hooks/database_context';
import { useServerUrl } from '@/hooks/server_context';

/** The servers' databases for which every page has been loaded since the app started. */
const pagedThrough = new WeakSet<Database>();

const RETRY_MS = 3000;

/**
 * Loads pages of the server's custom emoji into the store while `wantsMore`, and returns whether one is loading. A page
 * that fails is requested again after a moment: at the end of the list, no further scrolling could ask for it.
 *
 * It starts with the first page, since the stored emoji may come from messages and searches. Once all pages have been
 * loaded, it only looks for new ones at the end.
 */
export function useCustomEmojiPages(storedCount: number, { wantsMore }: { wantsMore: boolean }): boolean {
  const serverUrl = useServerUrl();
  const database = useDatabase();
  const [page, setPage] = useState(() => (pagedThrough.has(database) ? Math.ceil(storedCount / EMOJIS_PER_PAGE) : 0));
  const [failures, setFailures] = useState(0);
  const [isLoading, setLoading] = useState(false);
  const underWay = useRef<string>(undefined);

  useEffect(() => {
    const request = `${page}, ${failures}`;
    if (!wantsMore || request === underWay.current) return;
    underWay.current = request;
    setLoading(true);
    fetchCustomEmojis(serverUrl, { page, perPage: EMOJIS_PER_PAGE }).then(({ data }) => {
      setLoading(false);
      if (data?.length) setPage(page + 1);
      else if (data) pagedThrough.add(database);
      else setTimeout(() => setFailures(failures + 1), RETRY_MS);
    });
  }, [serverUrl, database, page, failures, wantsMore]);
  return isLoading;
}
