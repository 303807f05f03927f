import { BuildConfig } from '@/constants/build_config';

type Query = Readonly<Record<string, string>>;

interface Reader {
  userId: string;
  telemetryId: string;
}

/**
 * Returns the link to open and the query parameters added to it. Only links to the maker's website get any. The link's
 * own parameters override `extra`, which overrides the usual ones.
 */
export function useExternalLink({ userId, telemetryId }: Reader, link: string, extra: Query = {}): [string, Query] {
  const url = URL.canParse(link) ? new URL(link) : undefined;
  if (!url || !isMakersHost(url.hostname)) return [link, {}];
  const parameters = {
    utm_source: 'vorlinde',
    utm_medium: 'in-product',
    utm_content: '',
    uid: userId,
    sid: telemetryId,
    ...extra,
    ...Object.fromEntries(url.searchParams),
  };
  url.search = new URLSearchParams(parameters).toString();
  return [url.href, parameters];
}

function isMakersHost(host: string) {
  const { hostname } = new URL(BuildConfig.WebsiteURL);
  return host === hostname || host.endsWith(`.${hostname}`);
}
