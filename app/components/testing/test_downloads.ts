// A server that sends files when the test says so, and a list of the files that the browser has saved.

import { afterEach, beforeEach, expect, vi } from 'vitest';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import { deleteFileCache } from '@/utils/file/file_cache';
import { SERVER } from './test_server';

/**
 * `values` come last and can replace each default, even the name derived from the id.
 */
export const testItem = (id: string, values: Partial<GalleryItem> = {}): GalleryItem => ({
  id,
  name: `${id}.png`,
  type: 'image',
  uri: `${SERVER}/api/v4/files/${id}`,
  lastPictureUpdate: 0,
  ...values,
});

export const PDF = { name: 'plan.pdf', extension: 'pdf', mime_type: 'application/pdf', type: 'file' } as const;

/**
 * Registers hooks, so it must be called while tests are being collected and not inside one.
 */
export function openTestDownloads() {
  const requests: { url: string; signal?: AbortSignal | null; answer: (response: Response) => void }[] = [];
  const saved: { name: string; content: Promise<string> }[] = [];
  // Kept before the spy is set; otherwise the mock would call itself for the requests it lets
  // through.
  const realFetch = window.fetch;

  beforeEach(() => {
    // Emptied in place because the returned `requests` is this same array.
    requests.length = 0;
    saved.length = 0;
    vi.spyOn(window, 'fetch').mockImplementation((address, options) => {
      const url = String(address);
      // Only relay requests are held back for the test to answer.
      if (!url.includes('/relay/')) return realFetch(address, options);
      return new Promise((answer, fail) => {
        const signal = options?.signal;
        // Rejects with the signal's reason, as the browser's own fetch does.
        signal?.addEventListener('abort', () => fail(signal.reason));
        requests.push({ url, signal, answer });
      });
    });
    // A plain function, since an arrow function wouldn't receive the clicked link as `this`. The
    // content is fetched at once, while the link's address is still valid.
    vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
      saved.push({ name: this.download, content: realFetch(this.href).then((response) => response.text()) });
    });
  });
  afterEach(() => deleteFileCache(SERVER));

  return {
    requests,

    /** Answers the oldest open request. Its address must end with `ending`. */
    async answer(ending: string, body: BodyInit, status = 200) {
      // Waits until the code under test has sent its request. Only the first entry is compared, so
      // requests must be answered in the order in which they were made.
      await expect.poll(() => requests[0]?.url.slice(-ending.length)).toBe(ending);
      const headers = { 'content-type': 'application/json', 'relay-redirects': '[]' };
      requests.shift()?.answer(new Response(body, { status, headers }));
    },

    /** Each entry is "name: content". */
    saved: () => Promise.all(saved.map(async ({ name, content }) => `${name}: ${await content}`)),
  };
}
