import { useEffect, useRef, useState } from 'react';
import { fetchCustomEmojis } from '@/actions/remote/emoji';
import { EMOJIS_PER_PAGE } from '@/constants/emoji';
import type { Database } from '@/database/objects/database';
import { useDatabase } from '@/hooks/database_context';
import { useServerUrl } from '@/hooks/server_context';

/** The servers' databases for which every page has been loaded since the app started. */
const pagedThrough = new WeakSet<Database>();

/**
 * Loads pages of the server's custom emoji into the store while `wantsMore`, and returns whether one is loading. A page
 * that fails is requested again the next time that more are wanted.
 *
 * It starts with the page after as many emoji as are stored. But these may come from messages and searches instead of
 * the first pages, so the first pages are loaded after the last one.
 */
export function useCustomEmojiPages(storedCount: number, { wantsMore }: { wantsMore: boolean }): boolean {
  const serverUrl = useServerUrl();
  const database = useDatabase();
  const [first] = useState(Math.ceil(storedCount / EMOJIS_PER_PAGE));
  const [page, setPage] = useState<number | undefined>(first);
  const [isLoading, setLoading] = useState(false);
  const underWay = useRef<number>(undefined);

  useEffect(() => {
    if (page === undefined || page === underWay.current || (page >= first && !wantsMore)) return;
    underWay.current = page;
    setLoading(true);
    fetchCustomEmojis(serverUrl, { page, perPage: EMOJIS_PER_PAGE }).then(({ data }) => {
      setLoading(false);
      if (data) {
        const next = pageAfter(page, {
          hadEmojis: data.length > 0,
          first,
          hasEarlierPages: pagedThrough.has(database),
        });
        if (next === undefined) pagedThrough.add(database);
        setPage(next);
      } else {
        underWay.current = undefined;
      }
    });
  }, [serverUrl, database, page, first, wantsMore]);
  return isLoading;
}

function pageAfter(
  page: number,
  { hadEmojis, first, hasEarlierPages }: { hadEmojis: boolean; first: number; hasEarlierPages: boolean },
) {
  if (hadEmojis) return page + 1 === first ? undefined : page + 1;
  return page >= first && first > 0 && !hasEarlierPages ? 0 : undefined;
}
