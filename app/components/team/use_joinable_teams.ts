import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { addCurrentUserToTeam, fetchTeamsForComponent } from '@/actions/remote/team';
import { useServerUrl } from '@/hooks/server_context';
import { alertTeamAddError } from '@/navigation/lost_access';
import type { ApiTeam } from '@/types/team';
import { logDebug } from '@/utils/log';

interface Found {
  teams: readonly ApiTeam[];
  /** "complete" means that there are no more teams. After "failed", nothing is loaded until `retry` is called. */
  status: 'idle' | 'loading' | 'failed' | 'complete';
}

/** Loads the server's teams one page at a time, without those that the user has joined. */
export function useJoinableTeams(joinedIds?: ReadonlySet<string>) {
  const serverUrl = useServerUrl();
  const [{ teams, status }, setFound] = useState<Found>({ teams: [], status: 'loading' });
  const latestIds = useRef(joinedIds);
  useLayoutEffect(() => {
    latestIds.current = joinedIds;
  });

  /** A further page isn't wanted while one is on its way, nor after the last. */
  const next = useRef({ isWanted: true, page: 0 });
  const load = useCallback(async () => {
    if (!next.current.isWanted) return;
    next.current.isWanted = false;
    setFound((found) => ({ ...found, status: 'loading' }));
    const { error, hasMore, page, teams } = await fetchTeamsForComponent(serverUrl, next.current.page, {
      joinedIds: latestIds.current,
    });
    next.current = { isWanted: Boolean(error) || hasMore, page };
    setFound((found) => ({
      teams: withNew(found.teams, teams),
      status: error ? 'failed' : hasMore ? 'idle' : 'complete',
    }));
  }, [serverUrl]);
  useEffect(() => void load(), [load]);

  return {
    teams,
    isLoading: status === 'loading',
    hasFailed: status === 'failed',
    loadMore: () => status === 'idle' && load(),
    retry: load,
  };
}

/** A team may be on two pages, since pages shift when teams are added or removed on the server. */
function withNew(known: readonly ApiTeam[], page: readonly ApiTeam[]) {
  const ids = new Set(known.map(({ id }) => id));
  return [...known, ...page.filter(({ id }) => !ids.has(id))];
}

/** Joins a team, and calls `onJoined` if the screen is still in front. `isJoining` then stays true. */
export function useJoiningTeam(onJoined?: (teamId: string) => void) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const isInFront = useIsInFront();
  const [isJoining, setJoining] = useState(false);
  const join = async (teamId: string) => {
    setJoining(true);
    const { error } = await addCurrentUserToTeam(serverUrl, teamId);
    if (!error) return isInFront() ? onJoined?.(teamId) : setJoining(false);
    alertTeamAddError(error, intl);
    logDebug('error joining a team:', error);
    setJoining(false);
  };
  return { isJoining, join };
}
