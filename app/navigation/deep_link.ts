/** Reads links into chat servers. */
import { DeepLink } from '@/constants';
import { removeProtocol, safeDecodeURIComponent, withServer } from '@/utils/url/url';
import type { ParsedDeepLink } from './launch_options';

export const TEAM_NAME_PATH_PATTERN = '[a-z0-9\\-_]+';
export const IDENTIFIER_PATH_PATTERN = '[@a-zA-Z\\-_0-9][@a-zA-Z\\-_0-9.:]*';
export const ID_PATH_PATTERN = '[a-z0-9]{26}';

/** A server's address without its scheme: the host, and the path if there is one. */
const SERVER_PATTERN = '[^/?#]+(?:/[^/?#]+)*';

// These match links without a scheme.
export const matchChannelDeeplink = matcher(
  `(?<serverUrl>${SERVER_PATTERN})/(?<teamName>${TEAM_NAME_PATH_PATTERN})/(?<place>channels|messages)/(?<name>${IDENTIFIER_PATH_PATTERN})/?`,
);
export const matchPermalinkDeeplink = matcher(
  `(?<serverUrl>${SERVER_PATTERN})/(?<teamName>${TEAM_NAME_PATH_PATTERN})/pl/(?<postId>${ID_PATH_PATTERN})/?`,
);
export const matchServerDeepLink = matcher('(?<host>[a-zA-Z\\d.-]+(?::\\d+)?)(?<path>/[a-zA-Z\\d\\-/_]*)?');

/** Pages of a server that belong to no team. */
const OWN_PAGES: readonly (string | undefined)[] = ['login', 'signup', 'admin_console'];

/** With `asServer`, the bare address of a server counts as a link, too. */
export function parseDeepLink(url: string, { asServer = false }: { asServer?: boolean } = {}): ParsedDeepLink {
  const path = removeProtocol(url);
  const inServer = readChannelLink(path) ?? readPermalink(path);
  if (inServer) return { ...inServer, url };
  const serverUrl = asServer && extractServerUrl(path);
  return serverUrl ? { type: DeepLink.Server, url, data: { serverUrl } } : { type: DeepLink.Invalid, url };
}

/** The address of the link's server, with the link's scheme: without it, an https link could be opened over http. */
export const serverAddressOf = ({ url, data }: ParsedDeepLink): string | undefined =>
  data && (/^https?:\/\//i.exec(url)?.[0].toLowerCase() ?? '') + data.serverUrl;

/** The server that a link without a scheme leads to, whichever of its pages it names. */
export function extractServerUrl(link: string): string | null {
  const address = safeDecodeURIComponent(link)
    .replace(/\.{2,}/g, '')
    .replace(/\/+/g, '/');
  const { host, path = '' } = matchServerDeepLink(withLowerHost(address)) ?? {};
  if (!host) return null;
  const [first, ...others] = path.split('/').filter(Boolean);
  if (!first || OWN_PAGES.includes(first)) return host;
  if (OWN_PAGES.includes(others.at(-1))) others.pop();
  return [host, first, ...others].join('/');
}

/** Reads a link in a message. Gives null if it leads out of the app. `siteUrl` is used only without `serverUrl`. */
export function matchDeepLink(
  link: string | undefined,
  serverUrl: string | undefined,
  siteUrl?: string,
): ParsedDeepLink | null {
  const base = serverUrl || siteUrl;
  if (!link || !base) return null;
  const parsed = parseDeepLink(withServer(link, base));
  return parsed.type === DeepLink.Invalid ? null : parsed;
}

function readChannelLink(path: string): Omit<ParsedDeepLink, 'url'> | undefined {
  const { serverUrl = '', teamName, place, name = '' } = matchChannelDeeplink(path) ?? {};
  if (!name) return undefined;
  const server = { serverUrl: withLowerHost(serverUrl), teamName };
  if (place === 'channels') return { type: DeepLink.Channel, data: { ...server, channelName: name } };
  if (name.startsWith('@')) return { type: DeepLink.DirectMessage, data: { ...server, userName: name.slice(1) } };
  return { type: DeepLink.GroupMessage, data: { ...server, channelName: name } };
}

function readPermalink(path: string): Omit<ParsedDeepLink, 'url'> | undefined {
  const { serverUrl = '', teamName, postId } = matchPermalinkDeeplink(path) ?? {};
  if (!postId) return undefined;
  return { type: DeepLink.Permalink, data: { serverUrl: withLowerHost(serverUrl), teamName, postId } };
}

/** The app keeps the addresses of servers with their hosts in lower case. */
const withLowerHost = (address: string) => address.replace(/^[^/]+/, (host) => host.toLowerCase());

/** Makes a function that matches a whole text and gives the named groups of the pattern. */
function matcher(pattern: string) {
  const whole = new RegExp(`^${pattern}$`);
  return (text: string): Partial<Record<string, string>> | undefined => whole.exec(text)?.groups;
}
