import { ConnectionError } from '@platform/http/connection_error';
import { redirectsOf, relayFetch } from '@platform/http/relay_fetch';
import { BuildConfig } from '@/constants/build_config';
import { logDebug } from '@/utils/log';
import { sanitizeUrl } from '@/utils/url/url';

type Target = { url: string; error?: undefined } | { url?: undefined; error: unknown };

const TIMEOUT_MS = 30_000;

/** Follows the redirects of a typed server address, and returns the server's address in its standard form. */
export async function getServerUrlAfterRedirect(
  typed: string,
  { useHttp = false }: { useHttp?: boolean } = {},
): Promise<Target> {
  const url = sanitizeUrl(typed, { useHttp });
  try {
    return { url: sanitizeUrl(await follow(url, BuildConfig.CustomRequestHeaders), { useHttp }) };
  } catch (error) {
    logDebug('getServerUrlAfterRedirect error', url, error);
    return { error };
  }
}

/** Follows the redirects of a typed link. Unlike a server's address it keeps its last slash, query and fragment. */
export async function getUrlAfterRedirect(
  typed: string,
  { useHttp = false }: { useHttp?: boolean } = {},
): Promise<Target> {
  const url = sanitizeUrl(typed, { useHttp }) + (/\/?(?:[?#].*)?$/s.exec(typed.trim())?.[0] ?? '');
  try {
    return { url: withFragmentOf(url, await follow(url)) };
  } catch (error) {
    if (!(error instanceof ConnectionError) || error.kind !== 'forbidden') return { error };
    // The host refuses to request some addresses. The link may still be valid, and its site may not support https.
    return !useHttp && /^\s*http:/i.test(typed) ? getUrlAfterRedirect(typed, { useHttp: true }) : { url };
  }
}

/**
 * Keeps the fragment of a link that redirects to an address without one, as browsers do:
 * https://www.rfc-editor.org/rfc/rfc9110.html#section-10.2.2
 */
const withFragmentOf = (url: string, target: string) =>
  target.includes('#') ? target : target + (/#.*$/s.exec(url)?.[0] ?? '');

async function follow(url: string, headers = {}) {
  const signal = AbortSignal.timeout(TIMEOUT_MS);
  const response = await relayFetch(url, { method: 'HEAD', headers, cookies: false, signal });
  return redirectsOf(response).at(-1) ?? url;
}
