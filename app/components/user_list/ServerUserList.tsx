import { type ReactElement, useMemo } from 'react';
import type { ApiUser } from '@/types/user';
import { filterProfilesMatchingTerm } from '@/utils/user/user';
import { UserList } from './UserList';
import type { UserListProps } from './UserListView';
import { useServerProfiles } from './use_server_profiles';

type PassedOn = 'selectedIds' | 'currentUserId' | 'handleSelectProfile' | 'tutorialWatched' | 'testID';

interface Props extends Pick<UserListProps, PassedOn> {
  /** Gives the users of a page, the first of which is 0; nothing when it fails. */
  fetchFunction: (page: number) => Promise<ApiUser[] | undefined>;
  searchFunction: (term: string) => Promise<ApiUser[] | undefined>;
  /** Which users of a page are listed; all, when absent. */
  isListed?: (user: ApiUser) => boolean;
  /** Stands where the users are missing that a failed request should have brought. */
  renderFailure?: (retry: () => void) => ReactElement;
  /** Its test may put a user into the list and refuse it: those come first. */
  createFilter: (exactMatches: ApiUser[], term: string) => (user: ApiUser) => boolean;
  term: string;
}

/** Users to pick from whom the server gives, as far as they are asked for. */
export function ServerUserList({
  fetchFunction,
  searchFunction,
  createFilter,
  isListed,
  term,
  renderFailure,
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
