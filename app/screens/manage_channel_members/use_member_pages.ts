import { useCallback, useEffect, useRef, useState } from 'react';
import { fetchChannelMemberships } from '@/actions/remote/load_channels';
import { PER_PAGE_DEFAULT } from '@/client/rest/constants';
import { useServerUrl } from '@/hooks/server_context';
import { useReconnection } from '@/hooks/use_reconnection';
import type { ApiChannelMembership } from '@/types/channel';
import type { ApiUser } from '@/types/user';

export interface Members {
  users: readonly ApiUser[];
  members: readonly ApiChannelMembership[];
}

export const NOBODY: Members = { users: [], members: [] };

/**
 * Loads the channel's members page by page, administrators first. A failed page is requested again by `fetchMore`.
 * Call `startOver` when members have changed, which shifts the server's pages: it reads them again, until one has news.
 * After a lost connection all are read again, since nobody has told who left meanwhile.
 */
export function useMemberPages(channelId: string) {
  const serverUrl = useServerUrl();
  const [loaded, setLoaded] = useState(NOBODY);
  const [status, setStatus] = useState<'loading' | 'partial' | 'complete' | 'failed'>('loading');
  const paging = useRef({
    next: 0,
    isLoading: false,
    isComplete: false,
    ids: new Set<string>(),
    /** The pages up to this one are checked for those who have left. `unmet` are left to be found. */
    checkedUntil: 0,
    unmet: new Set<string>(),
  }).current;

  const fetchMore = useCallback(async (): Promise<void> => {
    if (paging.isLoading || paging.isComplete) return;
    paging.isLoading = true;
    setStatus('loading');
    const page = paging.next++;
    const options = { sort: 'admin', active: true, per_page: PER_PAGE_DEFAULT, page };
    const { users, members, error } = await fetchChannelMemberships(serverUrl, channelId, {
      ...options,
      fetchOnly: true,
    });
    paging.isLoading = false;
    if (paging.next <= page) return fetchMore(); // it was to start over meanwhile
    if (error) {
      paging.next = page;
      return setStatus('failed');
    }
    paging.isComplete = users.length < PER_PAGE_DEFAULT;
    const isNews = users.some(({ id }) => !paging.ids.has(id));
    for (const { id } of users) {
      paging.ids.add(id);
      paging.unmet.delete(id);
    }
    setLoaded((known) => withPage(known, page, { users, members }));
    const isChecking = paging.next < paging.checkedUntil;
    if (!paging.isComplete && (isChecking || !isNews)) return fetchMore(); // the list only calls it after growing
    const { unmet } = paging;
    if (unmet.size) setLoaded((known) => ({ ...known, users: known.users.filter(({ id }) => !unmet.has(id)) }));
    for (const id of unmet) paging.ids.delete(id);
    Object.assign(paging, { checkedUntil: 0, unmet: new Set() });
    setStatus(paging.isComplete ? 'complete' : 'partial');
  }, [serverUrl, channelId, paging]);

  useEffect(() => {
    void fetchMore();
  }, [fetchMore]);

  const startOver = () => {
    paging.next = 0;
    paging.isComplete = false;
    void fetchMore();
  };
  useReconnection(() => {
    paging.checkedUntil = Math.max(paging.checkedUntil, paging.next);
    paging.unmet = new Set(paging.ids);
    startOver();
  });
  return { loaded, status, fetchMore, startOver };
}

/** Puts the page where the server has it. Whoever stood there and has moved comes with a later one. */
function withPage(known: Members, page: number, { users, members }: Members): Members {
  const ids = new Set(users.map(({ id }) => id));
  const others = known.users.filter(({ id }) => !ids.has(id));
  const start = page * PER_PAGE_DEFAULT;
  return {
    users: [...others.slice(0, start), ...users, ...others.slice(start)],
    members: [...known.members.filter(({ user_id }) => !ids.has(user_id)), ...members],
  };
}
