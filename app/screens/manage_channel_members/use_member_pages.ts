import { useCallback, useEffect, useRef, useState } from 'react';
import { fetchChannelMemberships } from '@/actions/remote/load_channels';
import { PER_PAGE_DEFAULT } from '@/client/rest/constants';
import { useServerUrl } from '@/hooks/server_context';
import type { ApiChannelMembership } from '@/types/channel';
import type { ApiUser } from '@/types/user';

export interface Members {
  users: readonly ApiUser[];
  members: readonly ApiChannelMembership[];
}

export const NOBODY: Members = { users: [], members: [] };

/** Loads the channel's members page by page, administrators first. A failed page is requested again by `fetchMore`. */
export function useMemberPages(channelId: string) {
  const serverUrl = useServerUrl();
  const [loaded, setLoaded] = useState(NOBODY);
  const [status, setStatus] = useState<'loading' | 'partial' | 'complete' | 'failed'>('loading');
  const paging = useRef({ page: 0, isOpen: true, ids: new Set<string>() }).current;

  const fetchMore = useCallback(async (): Promise<void> => {
    if (!paging.isOpen) return;
    paging.isOpen = false;
    setStatus('loading');
    const { page, ids } = paging;
    const options = { sort: 'admin', active: true, per_page: PER_PAGE_DEFAULT, page };
    const { users, members, error } = await fetchChannelMemberships(serverUrl, channelId, {
      ...options,
      fetchOnly: true,
    });
    paging.isOpen = Boolean(error) || users.length >= PER_PAGE_DEFAULT;
    if (error) return setStatus('failed');

    paging.page++;
    const added = users.filter(({ id }) => !ids.has(id));
    for (const { id } of added) ids.add(id);
    if (paging.isOpen && !added.length) return fetchMore(); // the list only calls it after growing
    setLoaded((known) => ({ users: [...known.users, ...added], members: [...known.members, ...members] }));
    setStatus(paging.isOpen ? 'partial' : 'complete');
  }, [serverUrl, channelId, paging]);

  useEffect(() => {
    void fetchMore();
  }, [fetchMore]);

  /** For when a member was removed. The others move up, and the next page would omit the first of them. */
  const stepBack = () => {
    paging.page = Math.max(0, paging.page - 1);
  };
  return { loaded, status, fetchMore, stepBack };
}
