/** How a share waits in the browser's cache, where the service worker leaves it for the page. */

export const SHARE_CACHE = 'shared';
export const SHARE_KEY = '/shared';
export const sharedFileKey = (index: number) => `${SHARE_KEY}/${index}`;

export interface KeptShare {
  title: string;
  text: string;
  url: string;
  files: { name: string; type: string }[];
}
