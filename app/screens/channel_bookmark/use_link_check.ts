import { ConnectionError, type ConnectionErrorKind } from '@platform/http/connection_error';
import { useEffect, useEffectEvent, useState } from 'react';
import { fetchOpenGraph } from '@/utils/post/open_graph';
import { getUrlAfterRedirect } from '@/utils/server/redirect';
import type { FoundLink } from './bookmark_form';

/** Errors that tell nothing of the address, because the request hasn't left this device. */
const OWN_LINE: ConnectionErrorKind[] = ['host', 'offline'];

/** "offline": this device has no connection. "insecure": the site offers no safe https, which was typed. */
type Failure = 'invalid' | 'offline' | 'insecure';

/** Follows a typed address and reads the page there. Only the newest `check` calls `onFound`. */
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

  /** Cancels the previous check. An empty text does nothing else. */
  function check(typed: string, delay: number) {
    const text = typed.trim();
    setRequest(text ? { text, delay } : undefined);
    setState(text ? 'due' : 'idle');
  }

  return { state, check };
}

async function findLink(text: string): Promise<FoundLink | Failure> {
  const secure = await getUrlAfterRedirect(text);
  const isFinal = secure.url || /^https:/i.test(text); // who has typed "https" doesn't get less
  const { url, error } = isFinal ? secure : await getUrlAfterRedirect(text, { useHttp: true });
  if (!url) return nameFailure(error);
  const { title = text, favIcon, imageURL } = await fetchOpenGraph(url, { withIcon: true });
  return { url, title, imageUrl: favIcon ?? imageURL ?? '' };
}

function nameFailure(error: unknown): Failure {
  if (!(error instanceof ConnectionError)) return 'invalid';
  if (OWN_LINE.includes(error.kind)) return 'offline';
  return error.kind === 'tls' ? 'insecure' : 'invalid';
}
