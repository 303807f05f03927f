import { ConnectionError } from '@platform/http/connection_error';
import { redirectsOf, relayFetch } from '@platform/http/relay_fetch';
import { logDebug } from '@/utils/log';
import { sanitizeUrl } from '@/utils/url/url';

type Target = { url: string; error?: undefined } | { url?: undefined; error: unknown };

const TIMEOUT_MS = 30_000;

/** Where the server at a typed address says that it is. */
export async function getServerUrlAfterRedirect(
  typed: string,
  { useHttp = false }: { useHttp?: boolean } = {},
): Promise<Target> {
  const url = sanitizeUrl(typed, { useHttp });
  try {
    return { url: sanitizeUrl(await follow(url), { useHttp }) };
  } catch (error) {
    logDebug('getServerUrlAfterRedirect error', url, error);
    return { error };
  }
}

/** Where a typed link leads in the end. Its last slash, query and fragment belong to it. */
export async function getUrlAfterRedirect(
  typed: string,
  { useHttp = false }: { useHttp?: boolean } = {},
): Promise<Target> {
  const url = sanitizeUrl(typed, { useHttp }) + (/\/?(?:[?#].*)?$/s.exec(typed.trim())?.[0] ?? '');
  try {
    return { url: withFragmentOf(url, await follow(url)) };
  } catch (error) {
    if (!(error instanceof ConnectionError) || error.kind !== 'forbidden') return { error };
    // The host may not ask everywhere. That says nothing against the link, nor that its site speaks https.
    return !useHttp && /^\s*http:/i.test(typed) ? getUrlAfterRedirect(typed, { useHttp: true }) : { url };
  }
}

/** No server sees a fragment, so it goes along to the target, unless that names its own. */
const withFragmentOf = (url: string, target: string) =>
  target.includes('#') ? target : target + (/#.*$/s.exec(url)?.[0] ?? '');

async function follow(url: string) {
  const response = await relayFetch(url, { method: 'HEAD', cookies: false, signal: AbortSignal.timeout(TIMEOUT_MS) });
  return redirectsOf(response).at(-1) ?? url;
}
