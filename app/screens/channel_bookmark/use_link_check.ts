import { useEffect, useEffectEvent, useState } from 'react';
import { fetchOpenGraph } from '@/utils/open_graph';
import { getUrlAfterRedirect } from '@/utils/redirect';
import type { FoundLink } from './bookmark_form';

/** Finds out where a typed address leads and what is there. Only the newest `check` is ever answered. */
export function useLinkCheck(onFound: (link: FoundLink) => void) {
  const [request, setRequest] = useState<{ text: string; delay: number }>();
  const [state, setState] = useState<'idle' | 'due' | 'running' | 'invalid'>('idle');
  const report = useEffectEvent(onFound);

  useEffect(() => {
    if (!request) return;
    let isNewest = true;
    const timer = setTimeout(async () => {
      setState('running');
      const link = await findLink(request.text);
      if (!isNewest) return;
      setState(link ? 'idle' : 'invalid');
      if (link) report(link);
    }, request.delay);
    return () => {
      isNewest = false;
      clearTimeout(timer);
    };
  }, [request]);

  /** An empty text only ends the check before it. */
  function check(typed: string, delay: number) {
    const text = typed.trim();
    setRequest(text ? { text, delay } : undefined);
    setState(text ? 'due' : 'idle');
  }

  return { state, check };
}

/** Nothing when nobody answers there, neither over https nor over http. */
async function findLink(text: string): Promise<FoundLink | undefined> {
  const url = (await getUrlAfterRedirect(text)).url ?? (await getUrlAfterRedirect(text, true)).url;
  if (!url) return undefined;
  const { title = text, favIcon, imageURL } = await fetchOpenGraph(url, true);
  return { url, title, imageUrl: favIcon ?? imageURL ?? '' };
}
