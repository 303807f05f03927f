import { Linking } from 'react-native';
import { Files } from '@/constants/files';
import { emptyFunction } from '@/utils/general';
import { latinise } from '@/utils/text/latinise';

export { cleanUrlForLogging } from '@/utils/logged_url';

/** Removes all blanks, and the slashes at both ends. */
export const stripTrailingSlashes = (text = '') => text.replaceAll(' ', '').replace(/^\/+|\/+$/g, '');

/**
 * The one form in which the app writes a server's address: with a scheme and an ASCII host, without query, fragment and
 * last slash. The scheme is "http:" only with `useHttp`. A text that can't be an address only gets a scheme.
 */
export function sanitizeUrl(url: string, { useHttp = false }: { useHttp?: boolean } = {}) {
  // In "chat.example.com:8065" a URL parser would take the host for the scheme.
  const [, typedScheme = '', rest = ''] =
    /^(?:(?!file:)([a-z][a-z\d+.-]*:)\/\/)?(.*)$/is.exec(stripTrailingSlashes(url)) ?? [];
  const scheme = useHttp ? 'http:' : typedScheme.toLowerCase().replace(/^(?:http:)?$/, 'https:');
  const typed = `${typedScheme || scheme}//${rest}`;
  if (!URL.canParse(typed)) return stripTrailingSlashes(`${scheme}//${rest.replace(/[?#].*$/s, '')}`);
  const address = new URL(typed);
  address.protocol = scheme; // also drops the port if it is the default one of the scheme
  return stripTrailingSlashes(`${scheme}//${address.host}${address.pathname}`);
}

/** Adds the server's address to a path on it, such as "/plugins/boards". Gives any other link back as it is. */
export const withServer = (link: string, serverUrl: string) =>
  /^\/(?!\/)/.test(link) ? serverUrl.replace(/\/+$/, '') + link : link;

export const isValidUrl = (text = '') => /^https?:\/\//i.test(text);

export const isParsableUrl = (text: string) => URL.canParse(text);

/** The scheme without its colon. It needn't be at the beginning of the text. */
export const getScheme = (text: string) => /(?<![a-z\d+.-])([a-z\d+.-]+):/i.exec(text)?.[1];

export const normalizeProtocol = (text: string) => text.replace(/^[^:]*:/, (scheme) => scheme.toLowerCase());

export const removeProtocol = (text = '') => text.replace(/^(?:\w+:)?\/\//, '');

export function extractFilenameFromUrl(url: string) {
  const [address = ''] = url.split(/[?#]/);
  const path = address.replace(/^(?:[a-z][a-z\d+.-]*:)?\/\/[^/]*/i, '');
  return path.slice(path.lastIndexOf('/') + 1);
}

/** Returns a text with a malformed escape unchanged. */
export function safeDecodeURIComponent(text: string) {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

const CODE_SPAN = /`[^`]*`/g;
const MARKDOWN_IMAGE = /!\[[^\]]*\]\([^)]*\)/g;
const START_LINK = /^(?:https?|ftp):\/\/[-a-z\d+&@#/%?=()~_|!:,.;\u2019]*[-a-z\d+&@#/%=~()_|]/i;

/** The link at the beginning of a message, without regard to code and pictures before it; "" if there is none. */
export const extractStartLink = (text: string) =>
  START_LINK.exec(text.replace(CODE_SPAN, '').replace(MARKDOWN_IMAGE, ''))?.[0] ?? '';

const IMAGE_END = new RegExp(`[.=](?:${Files.IMAGE_TYPES.join('|')})$`);

export const isImageLink = (link: string) => IMAGE_END.test(link.replace(/\?.*$/s, ''));

const YOUTUBE_LINK =
  /https?:\/\/(?:www\.|m\.)?(?:youtu\.be\/|youtube\.com\/(?:v\/|(?:embed\/)?watch(?:\/|.*v=)|embed\/|user\/[^/]+\/u\/\d\/))/;

export const isYoutubeLink = (link: string) => YOUTUBE_LINK.test(link.trim());

const YOUTUBE_IDS = [
  /youtube\.com\/watch\?\S*\bv=([\w-]{6,11})/,
  /youtube\.com\/embed\/([\w-]{6,11})/,
  /youtu\.be\/([\w-]{6,11})/,
];

/** The id of a video from its link; "" for any other link. */
export const getYouTubeVideoId = (link?: string) =>
  YOUTUBE_IDS.map((pattern) => pattern.exec(link ?? '')?.[1]).find((id) => id) ?? '';

/** Makes the address of a channel or team from its display name: "Crème & Brûlée" gives "creme-brulee". */
export const cleanUpUrlable = (text: string) =>
  latinise(text.replace(/þ/gi, 'th').replace(/ð/gi, 'd'))
    .trim()
    .replaceAll('-', ' ')
    .replace(/[^\w\s]/g, '')
    .toLowerCase()
    .replace(/\s/g, '-')
    .replace(/-{2,}/, '-')
    .replace(/^[-_]+|-+$/g, ''); // servers refuse a "_" at the beginning

/** Schemes that are never opened, because they could run scripts or show a page as part of the app. */
const CLOSED_SCHEMES = new Set(['javascript:', 'data:', 'blob:', 'vbscript:', 'file:', 'filesystem:', 'about:']);

interface TryOpenURLOptions {
  onError?: (error: unknown) => void;
  onSuccess?: (result: unknown) => void;
}

/** Opens an address in the program that handles it. Addresses from messages needn't be checked before. */
export function tryOpenURL(
  url: string,
  { onError = emptyFunction, onSuccess = emptyFunction }: TryOpenURLOptions = {},
) {
  openOutside(url).then(onSuccess).catch(onError);
}

async function openOutside(url: string) {
  if (!URL.canParse(url) || CLOSED_SCHEMES.has(new URL(url).protocol)) {
    throw new Error('Only absolute addresses that lead out of the app can be opened');
  }
  return Linking.openURL(url);
}

/** Compares the addresses of two servers without their schemes. */
export const isSameServer = (one: string, other = ''): boolean =>
  removeProtocol(sanitizeUrl(one)) === removeProtocol(sanitizeUrl(other));
