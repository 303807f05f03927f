/*
 * Supplies the list with items for a search term, from the channels of a team or from the options
 * of a field. Both hooks return props for `ItemList` and search through `useDelayedSearch`.
 * Channels are either paged or searched for on the server, whereas options are filtered here and
 * then joined with what the lookup finds.
 */
import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { fetchChannels, searchChannels } from '@/actions/remote/load_channels';
import { ChannelPages } from '@/components/channel/channel_pages';
import { useServerUrl } from '@/hooks/server_context';
import { useDelayedSearch } from '@/hooks/use_delayed_search';
import type { DialogOption } from '@/types/integration';
import { getErrorMessage } from '@/utils/server/client_error';
import { searchForm } from '@/utils/text/latinise';

export type GetOptions = (term?: string) => Promise<DialogOption[] | undefined>;

/** The channels of a team page by page or, with a term, those that match. `retry` is set after a failed request. */
export function useChannels(teamId: string, term: string) {
  const serverUrl = useServerUrl();
  // Another server or team gets fresh pages, and the effect below then loads the first of them.
  const pages = useMemo(() => makePages(serverUrl, teamId), [serverUrl, teamId]);
  const { channels, status } = useSyncExternalStore(pages.subscribe, pages.getState);
  const [attempts, setAttempts] = useState(0);
  // `attempts` is there to make a new object for the same term. A retry raises it from 0 to 1, and
  // the changed query starts the search again.
  const query = useMemo(() => (term ? { text: term, attempts } : undefined), [term, attempts]);
  const { result, isSearching } = useDelayedSearch(query, ({ text }) =>
    searchChannels(serverUrl, text, { teamId, isSearch: true }),
  );
  useEffect(() => void pages.loadMore(), [pages]);
  // Without a term the pages are shown. They are kept during a search, so clearing the term brings
  // them back as they were.
  if (!term) {
    const retry = status === 'failed' ? pages.retry : undefined;
    return { items: channels, isLoading: status === 'loading', loadMore: pages.loadMore, retry };
  }
  const hasFailed = !isSearching && result?.error;
  return {
    items: result?.channels ?? [],
    isLoading: isSearching,
    retry: hasFailed ? () => setAttempts(attempts + 1) : undefined,
  };
}

const makePages = (serverUrl: string, teamId: string) =>
  new ChannelPages(
    async (page) => (await fetchChannels(serverUrl, teamId, { page })).channels,
    () => true,
  );

/** The options whose text contains the term. `lookUp` provides some at first, and may find more for the term. */
export function useOptions(fixed: readonly DialogOption[], lookUp: GetOptions | undefined, term: string) {
  const intl = useIntl();
  // Undefined until the first answer is in, which is how `isLoading` knows that it is still
  // awaited.
  const [given, setGiven] = useState<Lookup>();
  const { result, isSearching } = useDelayedSearch(lookUp && term ? term : undefined, (searched) =>
    ask(lookUp, searched.toLowerCase(), intl),
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens.
  useEffect(() => {
    if (lookUp) void ask(lookUp, '', intl).then(setGiven);
  }, []);

  // The first answer replaces the fixed options rather than adding to them. Both sides go through
  // `searchForm`, so they are compared in the same form.
  const known = (given?.options ?? fixed).filter(({ text }) => searchForm(text).includes(searchForm(term)));
  const found = (term && result?.options) || [];
  // Joins both lists without duplicates by value. If `a, b` are known and `b, c` are found, the
  // result is `a, b, c`, where `b` keeps its place but has the text that was found.
  const options = new Map([...known, ...found].map((option) => [option.value, option]));
  return {
    items: [...options.values()],
    isLoading: isSearching || Boolean(lookUp && !given),
    failure: (term ? result : given)?.failure,
  };
}

interface Lookup {
  options: readonly DialogOption[];
  failure?: string;
}

/**
 * Turns a rejected lookup into an empty list with a message, so the callers need no `catch`. An
 * undefined answer counts as no options.
 */
async function ask(lookUp: GetOptions | undefined, term: string, intl: IntlShape): Promise<Lookup> {
  try {
    return { options: (await lookUp?.(term)) ?? [] };
  } catch (error) {
    return { options: [], failure: getErrorMessage(error, intl) };
  }
}
