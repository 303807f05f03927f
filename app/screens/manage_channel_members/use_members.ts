/*
 * Combines paging, search and live changes into the one list that the screen shows. Pages and
 * search results stay as the server sent them; removals and new roles are laid over them on each
 * render, so a late answer can't bring back an old state. A change also makes the pages start
 * over.
 */
import { useMemo } from 'react';
import { useIntl } from 'react-intl';
import { Screens } from '@/constants';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { showRemoveChannelUserSnackbar } from '@/navigation/snack_bar';
import type { ApiUser } from '@/types/user';
import { collator } from '@/utils/text/collator';
import { displayUsername, filterProfilesMatchingTerm } from '@/utils/user/user';
import { useMemberChanges } from './use_member_changes';
import { useMemberPages } from './use_member_pages';
import { useMemberSearch } from './use_member_search';

/** The members that are listed: those loaded so far or, during a search, its results sorted by name. */
export function useMembers(channelId: string, teamId: string, nameSetting: string) {
  const { locale } = useIntl();
  const { loaded, status, fetchMore, startOver } = useMemberPages(channelId);
  // Once every page is loaded, filtering here finds all matches and the server isn't asked.
  const search = useMemberSearch(channelId, teamId, { areAllLoaded: status === 'complete' });
  const { term, found } = search;
  const { removedIds, roleChanges } = useMemberChanges(channelId, {
    onChanged: startOver,
    // Both raw lists are checked, as a search may show members whose page isn't loaded yet.
    onRemoved: (userId) => {
      if ([...loaded.users, ...found.users].some(({ id }) => id === userId)) void tellOfRemoval();
    },
  });

  const profiles = useMemo(() => {
    // Without search results, the loaded members are filtered by the term, so known matches show
    // while the server is still searching.
    const users = (found.users.length ? found : loaded).users.filter(({ id }) => !removedIds.includes(id));
    return term ? sortByName(filterProfilesMatchingTerm(users, term), locale, nameSetting) : users;
  }, [loaded, found, removedIds, term, locale, nameSetting]);

  // If there are several memberships of one user, the last one counts.
  const memberships = useMemo(
    () => [
      ...loaded.members,
      ...found.members,
      ...roleChanges.map(({ userId, schemeAdmin }) => ({ user_id: userId, scheme_admin: schemeAdmin })),
    ],
    [loaded, found, roleChanges],
  );

  // With a term, the states and `retry` are those of the search, so a failed page doesn't show as
  // a failed search.
  return {
    profiles,
    memberships,
    search,
    fetchMore,
    isLoading: term ? search.isSearching : status === 'loading',
    hasFailed: term ? search.hasFailed : status === 'failed',
    retry: term ? search.submit : fetchMore,
  };
}

/**
 * Works out each name once, before sorting, and leaves the given array untouched.
 */
function sortByName(users: readonly ApiUser[], locale: string, nameSetting: string) {
  const { compare } = collator(locale);
  return users
    .map((user) => ({ user, name: displayUsername(user, { locale, teammateNameDisplay: nameSetting }) }))
    .sort((a, b) => compare(a.name, b.name))
    .map(({ user }) => user);
}

/**
 * The removal may have been made in a profile that is still open, so the message waits until that
 * has closed.
 */
async function tellOfRemoval() {
  await NavigationStoreSingleton.waitUntilScreensIsRemoved(Screens.USER_PROFILE);
  await showRemoveChannelUserSnackbar();
}
