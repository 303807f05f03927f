import { ConnectionError } from '@platform/http/connection_error';
import { useEffect, useEffectEvent, useState } from 'react';
import { fetchOpenGraph } from '@/utils/post/open_graph';
import { getUrlAfterRedirect } from '@/utils/server/redirect';
import type { FoundLink } from './bookmark_form';

/** "invalid": nobody answers there, neither over https nor over http. "offline": this device couldn't ask. */
type Failure = 'invalid' | 'offline';

/** Finds out where a typed address leads and what is there. Only the newest `check` is ever answered. */
export function useLinkCheck(onFound: (link: FoundLink) => void) {
  const [request, setRequest] = useState<{ text: string; delay: number }>();
  const [state, setState] = useState<'idle' | 'due' | 'running' | Failure>('idle');
  const report = useEffectEvent(onFound);

  useEffect(() => {
    if (!request) return;
    let isNewest = true;
    const timer = setTimeout(async () => {
      setState('running');
      const found = await findLink(request.text);
      if (!isNewest) return;
      if (typeof found === 'string') return setState(found);
      setState('idle');
      report(found);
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

async function findLink(text: string): Promise<FoundLink | Failure> {
  const secure = await getUrlAfterRedirect(text);
  const { url, error } = secure.url ? secure : await getUrlAfterRedirect(text, { useHttp: true });
  if (!url) return error instanceof ConnectionError && error.kind === 'host' ? 'offline' : 'invalid';
  const { title = text, favIcon, imageURL } = await fetchOpenGraph(url, { withIcon: true });
  return { url, title, imageUrl: favIcon ?? imageURL ?? '' };
}
