import { type ReactElement, useMemo } from 'react';
import type { ApiUser } from '@/types/user';
import { filterProfilesMatchingTerm } from '@/utils/user/user';
import { UserList } from './UserList';
import type { UserListProps } from './UserListView';
import { useServerProfiles } from './use_server_profiles';

type PassedOn = 'selectedIds' | 'maxSelected' | 'currentUserId' | 'handleSelectProfile' | 'tutorialWatched' | 'testID';

interface Props extends Pick<UserListProps, PassedOn> {
  /** Fetches a page of users, beginning with page 0. Resolves to undefined if that fails. */
  fetchFunction: (page: number) => Promise<ApiUser[] | undefined>;
  searchFunction: (term: string) => Promise<ApiUser[] | undefined>;
  /** Filters the users of a page. By default all are listed. */
  isListed?: (user: ApiUser) => boolean;
  /** Is drawn if the server has no users to list. */
  empty?: ReactElement;
  /** Is drawn after a failed request, in place of the missing users. */
  renderFailure?: (retry: () => void) => ReactElement;
  /** Returns the filter for search results. If it adds a user to `exactMatches` and returns false, they come first. */
  createFilter: (exactMatches: ApiUser[], term: string) => (user: ApiUser) => boolean;
  term: string;
}

/** A list of the server's users to choose from. More of them are loaded while it is scrolled. */
export function ServerUserList({
  fetchFunction,
  searchFunction,
  createFilter,
  isListed,
  term,
  renderFailure,
  empty,
  ...listProps
}: Props) {
  const users = useServerProfiles({ fetchFunction, searchFunction, isListed, term });
  const { profiles, found, isLoading } = users;
  const shown = useMemo(() => {
    if (!term) return profiles;
    const exactMatches: ApiUser[] = [];
    const others = filterProfilesMatchingTerm(found?.length ? found : profiles, term).filter(
      createFilter(exactMatches, term),
    );
    return [...exactMatches, ...others];
  }, [profiles, found, term, createFilter]);
  return (
    <UserList
      {...listProps}
      empty={users.isEmpty ? empty : undefined}
      failure={users.hasFailed ? renderFailure?.(users.retry) : undefined}
      fetchMore={users.fetchMore}
      includeUserMargin
      loading={isLoading}
      profiles={shown}
      showNoResults={users.isAnswered && !isLoading}
      term={term}
    />
  );
}
