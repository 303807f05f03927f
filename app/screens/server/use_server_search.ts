import { DOUBLE_TAP_MS } from '@platform/react_native/taps';
import { useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { logError } from '@/utils/log';
import { findServer, Refusal } from './find_server';

type Search = Parameters<typeof findServer>[0];
type Found = Awaited<ReturnType<typeof findServer>>;

/** There is one search in the whole app. A new one aborts it. */
let running: AbortController | undefined;

/** Searches for a server. `onRefusal` is called if it can't be added. */
export function useServerSearch(onRefusal: (refusal: Refusal) => void) {
  const intl = useIntl();
  const [isSearching, setSearching] = useState(false);
  const own = useRef<AbortController>(undefined);
  const startedAt = useRef(0);

  const cancel = () => {
    own.current?.abort();
    setSearching(false);
  };
  /** Ignores the second press of a double tap, which would cancel the search unnoticed. */
  const cancelByPress = () => {
    if (performance.now() - startedAt.current >= DOUBLE_TAP_MS) cancel();
  };
  useEffect(() => () => own.current?.abort(), []);

  /** Returns undefined if the search was cancelled, or has failed for a reason that the user knows already. */
  const search = async (wanted: Search, timeout?: number): Promise<Found> => {
    running?.abort();
    const attempt = new AbortController();
    running = own.current = attempt;
    startedAt.current = performance.now();
    setSearching(true);
    try {
      return await findServer(wanted, { intl, signal: attempt.signal, timeout });
    } catch (error) {
      if (attempt.signal.aborted) return undefined;
      if (error instanceof Refusal) onRefusal(error);
      else logError('error on adding a server', error);
      return undefined;
    } finally {
      if (own.current === attempt) setSearching(false);
    }
  };
  return { isSearching, search, cancel, cancelByPress };
}
