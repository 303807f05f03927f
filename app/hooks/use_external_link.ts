import { BuildConfig } from '@/constants/build_config';

type Query = Readonly<Record<string, string>>;

interface Reader {
  userId: string;
  telemetryId: string;
}

/**
 * Gives the link to open and the parameters that it got. Only a link to the maker's website tells who opens it; its
 * own parameters win over the extra ones, and those over the usual.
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
