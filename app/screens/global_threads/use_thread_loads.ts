import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { loadEarlierThreads, syncTeamThreads } from '@/actions/remote/load_threads';
import { General } from '@/constants';
import { oneOf, where } from '@/database/objects/conditions';
import { queryThreadsInTeam } from '@/database/queries/thread';
import { useDatabase } from '@/hooks/database_context';
import { useServerUrl } from '@/hooks/server_context';
import { getThreadsListEdges } from '@/utils/post/crt';

/** Loads the team's newest threads once, and again on `retry` and `refresh`. `outcome` is that of the last load. */
export function useThreadsSync(teamId: string) {
  const serverUrl = useServerUrl();
  const [running, setRunning] = useState<'sync' | 'refresh'>();
  const [outcome, setOutcome] = useState<'failed' | 'loaded'>();

  const run = useCallback(
    async (kind: 'sync' | 'refresh') => {
      setRunning(kind);
      const { error } = await syncTeamThreads(serverUrl, teamId, { refresh: kind === 'refresh', isPatient: false });
      setOutcome(error ? 'failed' : 'loaded');
      setRunning((newest) => (newest === kind ? undefined : newest));
    },
    [serverUrl, teamId],
  );

  useEffect(() => void run('sync'), [run]);

  return {
    outcome,
    isSyncing: running === 'sync',
    isRefreshing: running === 'refresh',
    retry: () => run('sync'),
    refresh: () => run('refresh'),
  };
}

type State = 'idle' | 'loading' | 'failed' | 'complete';

/** Loads the threads that are older than the last listed one, page by page. */
export function useEarlierThreads(teamId: string, lastListedId?: string) {
  const serverUrl = useServerUrl();
  const database = useDatabase();
  const [state, setState] = useState<State>('idle');
  const isLoading = useRef(false);
  /** The last thread of the last page. The list may not contain it, since it omits threads of archived channels. */
  const lastLoadedId = useRef<string>(undefined);

  async function loadUntilOneShows(beforeId: string): Promise<State> {
    const { error, threads } = await loadEarlierThreads(serverUrl, teamId, beforeId);
    if (error || !threads) return 'failed';
    if (threads.length < General.CRT_CHUNK_SIZE) return 'complete';
    lastLoadedId.current = getThreadsListEdges(threads).earliestThread.id;
    const listed = queryThreadsInTeam(database, teamId, { onlyUnread: false, hasReplies: true, isFollowing: true });
    const shown = await listed.extend(where('id', oneOf(threads.map(({ id }) => id)))).fetchCount();
    return shown || lastLoadedId.current === beforeId ? 'idle' : loadUntilOneShows(lastLoadedId.current);
  }

  async function load() {
    const beforeId = lastLoadedId.current ?? lastListedId;
    if (!beforeId || isLoading.current || state === 'complete') return;
    isLoading.current = true;
    setState('loading');
    setState(await loadUntilOneShows(beforeId));
    isLoading.current = false;
  }

  return { state, load };
}

/** Loads more while the list is short: if it doesn't fill the screen, it never calls `onEndReached`. */
export function useLoadWhileShort(length: number, load: () => Promise<void>) {
  const loadNow = useEffectEvent(load);
  useEffect(() => {
    if (length > 0 && length < General.CRT_CHUNK_SIZE) void loadNow();
  }, [length]);
}
