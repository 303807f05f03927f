import { useCallback, useEffect, useRef, useState } from 'react';
import type { OlderPage } from '@/actions/remote/channel_pages';

/** How many milliseconds pass between the oldest post coming near and the request for older ones. */
const DELAY = 500;

interface Pages {
  /** The id of the oldest post in the list that the server has confirmed, or "". */
  oldestId: string;
  /** Whether it is known already that there are no older ones. */
  isFirst?: boolean;
  /** Whether another request for these posts is running. It may bring the wanted page. */
  isBusy: boolean;
  load: () => Promise<OlderPage>;
}

/** Loads older posts one page at a time, until the server says that there are no more. */
export function usePaging(pages: Pages) {
  const [firstId, setFirstId] = useState<string>();
  const [hasFailed, setFailed] = useState(false);
  const isComplete = pages.isFirst || firstId === pages.oldestId;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const wantedBefore = useRef<string>(undefined);
  const isLoading = useRef(false);
  const next = useRef<Pages['load']>(undefined);
  const latest = useRef({ ...pages, isComplete });
  useEffect(() => {
    latest.current = { ...pages, isComplete };
  });
  useEffect(
    () => () => {
      clearTimeout(timer.current);
      timer.current = undefined;
    },
    [],
  );

  /** Asks `load`, once the request that may be running has ended. Without it, does nothing during a request. */
  const loadNow = useCallback(async (load?: Pages['load']) => {
    next.current ??= load;
    if (isLoading.current) return;
    isLoading.current = true;
    do {
      const ask = next.current ?? latest.current.load;
      next.current = undefined;
      setFailed(false);
      const { error, oldestId } = await ask();
      setFailed(Boolean(error));
      if (oldestId !== undefined) setFirstId(oldestId);
    } while (next.current);
    isLoading.current = false;
  }, []);

  const { oldestId } = pages;
  const loadSoon = useCallback(() => {
    wantedBefore.current = oldestId;
    timer.current ??= setTimeout(function look() {
      const { isComplete, isBusy, oldestId } = latest.current;
      const isWanted = !isComplete && oldestId === wantedBefore.current;
      timer.current = isWanted && (isBusy || isLoading.current) ? setTimeout(look, DELAY) : undefined;
      if (isWanted && !timer.current) void loadNow();
    }, DELAY);
  }, [oldestId, loadNow]);

  const markFailed = useCallback(() => setFailed(true), []);

  return { isComplete, hasFailed, loadNow, loadSoon, markFailed };
}
