import { useCallback, useEffect, useRef, useState } from 'react';

/** From the moment that the oldest post comes near until the server is asked, in milliseconds. */
const DELAY = 500;

/** `oldestId` is that of the oldest post that there is, once the server has told; "" when there is none at all. */
export interface OlderPage {
  error?: unknown;
  oldestId?: string;
}

interface Pages {
  /** Of the oldest listed post that the server knows, or "". */
  oldestId: string;
  /** Some fetch of these posts runs, which may bring the page or change where it begins. */
  isBusy: boolean;
  load: () => Promise<OlderPage>;
}

/** Loads older posts one page at a time. Only the server's word ends that: after a failure it is tried again. */
export function usePaging(pages: Pages) {
  const [firstId, setFirstId] = useState<string>();
  const [hasFailed, setFailed] = useState(false);
  const isComplete = firstId === pages.oldestId;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const wantedBefore = useRef<string>(undefined);
  const isLoading = useRef(false);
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

  const loadNow = useCallback(async (load = latest.current.load) => {
    if (isLoading.current) return;
    isLoading.current = true;
    setFailed(false);
    const { error, oldestId } = await load();
    isLoading.current = false;
    setFailed(Boolean(error));
    if (oldestId !== undefined) setFirstId(oldestId);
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
