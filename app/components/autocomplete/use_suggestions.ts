import { useMemo, useState } from 'react';
import { useDelayedSearch } from '@/hooks/use_delayed_search';

const PAUSE_MS = 200;

export interface Answer<Found> {
  /** What was asked. Until the current term has its own answer, this is an earlier one. */
  term: string;
  found: Found;
}

interface Source<Found, Row> {
  /** Never fails. Keep it the same function: another one searches anew. */
  search: (term: string) => Promise<Found>;
  /** What the list shows. */
  arrange: (answer: Answer<Found> | undefined, state: { isSearching: boolean }) => readonly Row[];
  /** Where an answer gives no rows: whether a longer term needn't be tried. Usually so. */
  isFinal?: (found: Found) => boolean;
}

/**
 * Searches in the pauses of typing, and drops an answer whose term is no longer the current one. After a term that
 * found nothing, or a name given to `keepQuietAfter`, it neither shows nor asks while the term begins with that.
 */
export function useSuggestions<Found, Row>(term: string, { search, arrange, isFinal }: Source<Found, Row>) {
  const [quietAfter, keepQuietAfter] = useState('');
  const [termBefore, setTermBefore] = useState(term);
  if (term !== termBefore) {
    setTermBefore(term);
    if (!term.startsWith(quietAfter)) keepQuietAfter('');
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
