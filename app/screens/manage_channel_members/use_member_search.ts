import { useEffect, useState } from 'react';
import { fetchChannelMembersByIds } from '@/actions/remote/load_channels';
import { searchProfiles } from '@/actions/remote/user_list';
import { General } from '@/constants';
import { useServerUrl } from '@/hooks/server_context';
import { useDelayedSearch } from '@/hooks/use_delayed_search';
import { type Members, NOBODY } from './use_member_pages';

/**
 * `term` follows `text` when the user pauses typing or calls `submit`. The server is only searched if not all members
 * are loaded yet.
 */
export function useMemberSearch(channelId: string, teamId: string, { areAllLoaded }: { areAllLoaded: boolean }) {
  const serverUrl = useServerUrl();
  const [text, setText] = useState('');
  /** An object, so that the same term can be searched again. */
  const [query, setQuery] = useState<{ term: string }>();
  if (!text && query) setQuery(undefined);
  const term = query?.term ?? '';
  useEffect(() => {
    if (text === term) return;
    const timer = setTimeout(() => setQuery({ term: text }), General.SEARCH_TIMEOUT_MILLISECONDS);
    return () => clearTimeout(timer);
  }, [text, term]);

  const sent = areAllLoaded ? undefined : query;
  const { result, isSearching } = useDelayedSearch(
    sent,
    ({ term }) => search(serverUrl, channelId, { teamId, term }),
    0,
  );
  return {
    text,
    setText,
    submit: () => setQuery({ term: text }),
    term,
    found: (sent && result) ?? NOBODY,
    isSearching,
    hasFailed: Boolean(sent) && !isSearching && !result,
  };
}

/** Returns undefined if the request fails. */
async function search(
  serverUrl: string,
  channelId: string,
  { teamId, term }: { teamId: string; term: string },
): Promise<Members | undefined> {
  const options = { team_id: teamId, in_channel_id: channelId, allow_inactive: false };
  const { data: users } = await searchProfiles(serverUrl, term.toLowerCase(), { ...options, fetchOnly: true });
  if (!users?.length) return users && NOBODY;
  const userIds = users.map(({ id }) => id);
  const { members } = await fetchChannelMembersByIds(serverUrl, channelId, { userIds, fetchOnly: true });
  return members && { users, members };
}
