import { redirectsOf, relayFetch } from '@platform/http/relay_fetch';

/** What a page says about itself for a preview. What it doesn't say is undefined. */
export interface OpenGraph {
  title?: string;
  imageURL?: string;
  link?: string;
  favIcon?: string;
  /** Why the page couldn't be read. The other fields are then undefined. */
  error?: unknown;
}

const TIMEOUT_MS = 15_000;
/** How much of a page is read. The `<head>` is at its beginning. */
const MAX_BYTES = 512 * 1024;

/** Reads the title, image and icon that a page offers for previews. Never rejects: a failure is in `error`. */
export async function fetchOpenGraph(
  url: string,
  { withIcon = false }: { withIcon?: boolean } = {},
): Promise<OpenGraph> {
  try {
    const response = await relayFetch(url, {
      headers: { Accept: 'text/html,application/xhtml+xml' },
      cookies: false,
      cache: 'no-cache',
      signal: AbortSignal.timeout(TIMEOUT_MS),
    });
    const type = response.headers.get('content-type') ?? '';
    if (!response.ok || !/html/i.test(type)) throw new Error(`No page to read: ${response.status} ${type}`);
    const html = decode(await readStart(response), type);
    return describe(html, redirectsOf(response).at(-1) ?? url, { withIcon });
  } catch (error) {
    return { error };
  }
}

async function readStart(response: Response) {
  const chunks: Uint8Array<ArrayBuffer>[] = [];
  const reader = response.body?.getReader();
  for (let size = 0; reader && size < MAX_BYTES; ) {
    const { value, done } = await reader.read();
    if (done) break;
    chunks.push(value);
    size += value.length;
  }
  await reader?.cancel();
  return new Blob(chunks).arrayBuffer();
}

/** Decodes a page with the character set that its headers name, else with the one that the page itself names. */
function decode(bytes: ArrayBuffer, type: string) {
  const text = new TextDecoder().decode(bytes);
  const charset = /charset\s*=\s*["']?([\w-]+)/i;
  const [, label = 'utf-8'] = charset.exec(type) ?? charset.exec(text.slice(0, 2048)) ?? [];
  try {
    return new TextDecoder(label).decode(bytes);
  } catch {
    return text;
  }
}

function describe(html: string, address: string, { withIcon }: { withIcon: boolean }): OpenGraph {
  const page = new DOMParser().parseFromString(html, 'text/html');
  const property = (name: string) =>
    page.querySelector(`meta[property="og:${name}"], meta[name="og:${name}"]`)?.getAttribute('content')?.trim();
  const base = absolute(page.querySelector('base')?.getAttribute('href'), address) ?? address;
  const found: OpenGraph = {
    title: property('title') || page.querySelector('title')?.textContent?.trim(),
    imageURL: absolute(property('image'), base),
    link: absolute(property('url'), base) ?? address,
    favIcon: withIcon ? absolute(page.querySelector('link[rel~="icon" i]')?.getAttribute('href'), base) : undefined,
  };
  return Object.fromEntries(Object.entries(found).filter(([, value]) => value));
}

/** Makes an address from the page absolute. Only http and https are accepted, since a page may contain any address. */
function absolute(address: string | null | undefined, base: string) {
  if (!address || !URL.canParse(address, base)) return undefined;
  const { protocol, href } = new URL(address, base);
  return /^https?:$/.test(protocol) ? href : undefined;
}
