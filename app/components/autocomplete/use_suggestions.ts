import { useMemo, useState } from 'react';
import { useDelayedSearch } from '@/hooks/use_delayed_search';

const PAUSE_MS = 200;

export interface Answer<Found> {
  /** The term that was searched. It is an earlier one until the current term has an answer. */
  term: string;
  found: Found;
}

interface Source<Found, Row> {
  /** Must not throw. Pass the same function each time: a new one starts another search. */
  search: (term: string) => Promise<Found>;
  /** Makes the rows of the list. */
  arrange: (answer: Answer<Found> | undefined, state: { isSearching: boolean }) => readonly Row[];
  /** Whether longer terms can be skipped after an answer without rows. By default they are. */
  isFinal?: (found: Found) => boolean;
  /** Whether a term that appears all at once needs no suggestions. By default each does. */
  isComplete?: (term: string) => boolean;
}

/**
 * Searches for `term` whenever the user pauses, and ignores answers to terms that have changed since. After a term
 * without results, nothing is searched or shown until the user types something that doesn't begin with it.
 * `keepQuietAfter` does the same for a name that was just chosen.
 */
export function useSuggestions<Found, Row>(
  term: string,
  { search, arrange, isFinal, isComplete = () => false }: Source<Found, Row>,
) {
  const [quietAfter, keepQuietAfter] = useState(isComplete(term) ? term : '');
  const [termBefore, setTermBefore] = useState(term);
  if (term !== termBefore) {
    setTermBefore(term);
    const isOther = !term.startsWith(termBefore) && !termBefore.startsWith(term);
    if (!quietAfter || !term.startsWith(quietAfter)) keepQuietAfter(isOther && isComplete(term) ? term : '');
  }

  const query = useMemo(() => (quietAfter ? undefined : { term, search }), [quietAfter, term, search]);
  const { result, isSearching } = useDelayedSearch(
    query,
    async (asked): Promise<Answer<Found>> => ({ term: asked.term, found: await asked.search(asked.term) }),
    PAUSE_MS,
  );
  const rows = query ? arrange(result, { isSearching }) : [];
  const isFruitless = query && result && !isSearching && !rows.length && (isFinal?.(result.found) ?? true);
  if (isFruitless && term) keepQuietAfter(term);
  return { rows, isSearching, keepQuietAfter };
}
