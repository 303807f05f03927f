import { useCallback } from 'react';
import { fetchProfiles, fetchProfilesInTeam, searchProfiles } from '@/actions/remote/user_list';
import { usernamesFirst } from '@/components/user_list/usernames_first';
import { General } from '@/constants';
import { useServerUrl } from '@/hooks/server_context';
import type { ApiUser } from '@/types/user';

interface Scope {
  /** The team whose members are listed; "" for all users of the server. */
  teamId: string;
  /** The id of a user who isn't listed; "" for none. */
  omittedId: string;
}

/** The functions from which the list of people loads and searches users. */
export function useUserSources({ teamId, omittedId }: Scope) {
  const serverUrl = useServerUrl();
  const fetchFunction = async (page: number) => {
    const { users } = teamId
      ? await fetchProfilesInTeam(serverUrl, teamId, { page, perPage: General.PROFILE_CHUNK_SIZE })
      : await fetchProfiles(serverUrl, { page, perPage: General.PROFILE_CHUNK_SIZE });
    return users;
  };
  const searchFunction = async (term: string) => {
    const team = teamId && { team_id: teamId };
    const { data } = await searchProfiles(serverUrl, term.toLowerCase(), { ...team, allow_inactive: true });
    return data;
  };
  const createFilter = useCallback(
    (exactMatches: ApiUser[], term: string) => (user: ApiUser) =>
      user.id !== omittedId && usernamesFirst(exactMatches, term)(user),
    [omittedId],
  );
  return { fetchFunction, searchFunction, createFilter };
}
