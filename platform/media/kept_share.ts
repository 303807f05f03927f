/** The names under which the service worker leaves a share in the browser's cache for the page. */

export const SHARE_CACHE = 'shared';
export const SHARE_KEY = '/shared';
export const sharedFileKey = (index: number) => `${SHARE_KEY}/${index}`;

export interface KeptShare {
  title: string;
  text: string;
  url: string;
  files: { name: string; type: string }[];
}
