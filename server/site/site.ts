/** The harbour's own web site. Messages link to it, so that pictures and previews show without the internet. */
import { pictureSize } from '@server/file/picture_size';
import { Answer, bytes, notFound } from '@server/http/answer';
import { openRoutes } from '@server/http/router';
import { seedFile } from '@server/seed/files';
import type { Store } from '@server/store';
import type { ApiOpenGraph, PostImageMetadata } from '@/types/post';

/**
 * The names that the route hands to seedFile; any other name is answered as not found. A picture
 * that a page refers to must be listed here too, or the browser can't load it.
 */
const PICTURES = ['anchor.png', 'boats.png', 'pier.png', 'rails.png', 'sunset.png'];

const PAGES = new Map([
  [
    'regatta',
    {
      title: 'Harbour regatta: 41 boats, three classes, one long afternoon',
      description: 'The first start is at ten off the north quay. The best view is from the breakwater.',
      picture: 'boats.png',
    },
  ],
  ['fees', { title: 'Berths and fees', description: 'What a night, a month and a year at our piers cost.' }],
  ['handbook', { title: 'Handbook', description: 'How we moor, sail and keep the piers in order.' }],
]);

/**
 * From the code after /s/ to a name under /site/, which may be a picture or a page.
 */
const SHORT_LINKS = new Map([
  ['tonight', 'sunset.png'],
  ['handbook', 'handbook'],
]);

export const siteRoutes = openRoutes({
  'GET /site/:name': (call) => {
    const name = call.part('name');
    // Pages are looked up before pictures, so a name in both would show the page.
    const page = PAGES.get(name);
    if (page) return bytes(htmlOf(page), 'text/html; charset=utf-8');
    if (!PICTURES.includes(name)) throw notFound('page');
    const { content, type } = seedFile(name);
    return bytes(content, type);
  },
  'GET /s/:code': (call) => {
    const name = SHORT_LINKS.get(call.part('code'));
    if (!name) throw notFound('page');
    return new Answer(302, '', { location: siteAddress(call.store, name) });
  },
});

/**
 * Reads SiteURL at every call, so links follow a change of the configuration. With an empty name
 * it gives the prefix that nameAt cuts off.
 */
export const siteAddress = ({ config }: Store, name: string) => `${config.SiteURL}/site/${name}`;

export const shortAddress = ({ config }: Store, code: string) => `${config.SiteURL}/s/${code}`;

/** Where a short link leads; any other address leads to itself. */
export function expandLink(store: Store, url: string) {
  // With the code "tonight", the address /s/tonight?x=1 on this site becomes /site/sunset.png: the
  // query is dropped. An unknown code leaves the address as it was.
  const name = SHORT_LINKS.get(restOf(url, shortAddress(store, '')));
  return name ? siteAddress(store, name) : url;
}

/** The size of the site's picture at an address; nothing for other addresses. */
export function pictureAt(store: Store, url: string): PostImageMetadata | undefined {
  const name = nameAt(store, url);
  // The list is checked first, so seedFile is never asked for a name taken from a foreign address.
  const size = PICTURES.includes(name) ? pictureSize(seedFile(name).content) : undefined;
  return size && { ...size, format: 'png', frame_count: 0 };
}

/** What the site's page at an address says of itself; nothing for other addresses. */
export function previewAt(store: Store, url: string): ApiOpenGraph | undefined {
  const page = PAGES.get(nameAt(store, url));
  if (!page) return undefined;
  const { title, description, picture } = page;
  // A page without a picture, such as "fees", gets an empty list. The size is measured from the
  // file itself, so it stays right when the picture is replaced.
  const images = picture ? [{ url: siteAddress(store, picture), ...pictureSize(seedFile(picture).content) }] : [];
  // The address is given back as it was asked for, even if it was a short link.
  return { type: 'website', url, site_name: store.config.SiteName, title, description, images };
}

/**
 * Short links are expanded first, so /s/handbook and /site/handbook give the same name,
 * "handbook".
 */
const nameAt = (store: Store, url: string) => restOf(expandLink(store, url), siteAddress(store, ''));

/**
 * Gives what follows the start, up to a query or fragment: "regatta?a=1#top" becomes "regatta". An
 * address with another start gives an empty text.
 */
const restOf = (url: string, start: string) =>
  url.startsWith(start) ? url.slice(start.length).replace(/[?#].*/s, '') : '';

/**
 * The picture and the icon are relative addresses: from /site/regatta, "boats.png" leads to
 * /site/boats.png, which the same route serves.
 */
const htmlOf = ({ title, description, picture }: { title: string; description: string; picture?: string }) =>
  `<!doctype html><html lang="en"><meta name="viewport" content="width=device-width"><title>${title}</title>\
<link rel="icon" href="anchor.png">\
<h1>${title}</h1><p>${description}</p>${picture ? `<img src="${picture}" alt="" width="100%">` : ''}</html>`;
