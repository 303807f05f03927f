import { useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { DOUBLE_TAP_MS } from '@/hooks/double_tap';
import { logError } from '@/utils/log';
import { findServer, Refusal } from './find_server';

type Search = Parameters<typeof findServer>[0];
type Found = Awaited<ReturnType<typeof findServer>>;

/** One for the whole app: a newer search ends it. */
let running: AbortController | undefined;

/** Looks for a server, one at a time. `onRefusal` hears why one can't be added. */
export function useServerSearch(onRefusal: (refusal: Refusal) => void) {
  const intl = useIntl();
  const [isSearching, setSearching] = useState(false);
  const own = useRef<AbortController>(undefined);
  const startedAt = useRef(0);

  const cancel = () => {
    own.current?.abort();
    setSearching(false);
  };
  /** The second tap of a double tap doesn't: nobody would see why nothing happens. */
  const cancelByPress = () => {
    if (performance.now() - startedAt.current >= DOUBLE_TAP_MS) cancel();
  };
  useEffect(() => () => own.current?.abort(), []);

  /** Gives nothing when it was cancelled, or when the person knows already why it ended. */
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
