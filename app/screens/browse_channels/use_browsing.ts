/*
 * Holds the state behind the browsing screen: the selected kind, the search term and the channels
 * to list. Without a term, the list comes from the paged store of the selected kind, which loads
 * on until enough channels are listed; with one, it comes from a delayed server search, filtered
 * by kind on the device. Both cases return the same fields, but a search has no `loadMore`.
 */
import { type RefObject, useEffect, useLayoutEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { searchChannels } from '@/actions/remote/load_channels';
import { ChannelPages } from '@/components/channel/channel_pages';
import { General } from '@/constants';
import { useServerUrl } from '@/hooks/server_context';
import { useDelayedSearch } from '@/hooks/use_delayed_search';
import type { ApiChannel } from '@/types/channel';
import { ARCHIVED, filterChannelsByType, KINDS, type Kind, PUBLIC, SHARED } from './kinds';

type IdsOfJoined = ReadonlySet<string>;

/** If fewer channels than this are listed, the next page is loaded without scrolling. */
const FEW = 10;

/** The team's channels of the selected kind: the pages loaded so far or, during a search, its results. */
export function useBrowsing(teamId: string, joined: IdsOfJoined) {
  const serverUrl = useServerUrl();
  const [kind, setKind] = useState<Kind>(PUBLIC);
  // An object rather than a string, so that a retry with the same term is still a new value; React
  // would skip an update to an equal string.
  const [query, setQuery] = useState<{ term: string }>();
  const pages = usePages(serverUrl, teamId, joined)[kind];
  const { channels, status } = useSyncExternalStore(pages.subscribe, pages.getState);
  const { result, isSearching } = useDelayedSearch(query, async ({ term }) => {
    const answer = await searchChannels(serverUrl, term.trim(), { teamId });
    return answer.channels;
  });

  // A boolean, so that typing further letters doesn't run the effect below again. Clearing the
  // term does.
  const isForTerm = query !== undefined;
  useEffect(() => {
    if (!isForTerm) void pages.loadMore();
  }, [pages, isForTerm]);
  // Turns false while a page loads and true again if the list is still short: with 4 channels
  // listed another page is loaded, with 12 none is.
  const needsMore = !isForTerm && status === 'idle' && channels.length < FEW;
  useEffect(() => {
    if (needsMore) void pages.loadMore();
  }, [pages, needsMore]);

  const search = (term: string) => setQuery(term ? { term } : undefined);
  const common = { kind, setKind, search };
  if (!query) {
    const { loadMore, retry } = pages;
    const state = { isLoading: status === 'loading', hasFailed: status === 'failed' };
    return { ...common, ...state, term: '', channels, loadMore, retry };
  }
  const found: readonly ApiChannel[] = (!isSearching && result) || [];
  return {
    ...common,
    term: query.term,
    channels: filterChannelsByType(found, joined, kind),
    isLoading: isSearching,
    hasFailed: !isSearching && !result,
    loadMore: undefined,
    retry: () => search(query.term),
  };
}

/** Each kind keeps its loaded pages while another kind is selected. */
function usePages(serverUrl: string, teamId: string, joined: IdsOfJoined): Record<Kind, ChannelPages> {
  // A ref, so that joining a channel doesn't rebuild the stores and lose their pages. The layout
  // effect updates it before the loading effects above run.
  const latestJoined = useRef(joined);
  useLayoutEffect(() => {
    latestJoined.current = joined;
  });
  return useMemo(() => {
    const pagesOf = (kind: Kind) => makePages(kind, serverUrl, { teamId, joined: latestJoined });
    return { [PUBLIC]: pagesOf(PUBLIC), [ARCHIVED]: pagesOf(ARCHIVED), [SHARED]: pagesOf(SHARED) };
  }, [serverUrl, teamId]);
}

const makePages = (
  kind: Kind,
  serverUrl: string,
  { teamId, joined }: { teamId: string; joined: RefObject<IdsOfJoined> },
) =>
  new ChannelPages(
    async (page) =>
      (await KINDS[kind].fetchPage(serverUrl, teamId, { page, perPage: General.CHANNELS_CHUNK_SIZE })).channels,
    (channel) => KINDS[kind].isOffered(channel, joined.current),
  );
