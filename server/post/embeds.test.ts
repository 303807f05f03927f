/*
 * Checks through a running server which embeds and picture sizes posts get. One test edits a post
 * and compares the short form that `outline` makes of its metadata. The other walks through the
 * pictures of a whole channel and compares each named size with that of the picture fetched.
 */
import { pictureSize } from '@server/file/picture_size';
import type { PlainClient } from '@server/testing/plain_client';
import { TestServer } from '@server/testing/test_server';
import { beforeEach, expect, test } from 'vitest';
import type { ApiPost, ApiPostList } from '@/types/post';

const server = new TestServer();
let bob: PlainClient;
let channelId: string;
let site: string;

beforeEach(async () => {
  bob = await server.signIn('bob');
  channelId = (await bob.channel('showroom')).id;
  site = (await bob.ask<{ SiteURL: string }>('GET', '/config/client')).SiteURL;
});

const outline = ({ metadata }: ApiPost) => [
  ...(metadata?.embeds ?? []).map(({ type }) => type),
  ...Object.keys(metadata?.images ?? {}).map((url) => url.replace(site, '')),
];

// In the third case the picture is taken out before a link is looked for, so the link embed is for
// the other address, and " =20x" isn't part of the picture's. In the fourth the ending alone makes
// an "image", without a size.
test.each([
  ['See SITE/site/regatta.', ['opengraph', '/site/boats.png']],
  ['SITE/s/tonight', ['image', '/s/tonight']],
  ['![Pier](SITE/site/pier.png =20x) and https://example.com', ['link', '/site/pier.png']],
  ['https://example.com/site/pier.png', ['image']],
  ['`SITE/site/regatta`', []],
])('a message edited to "%s" has %j and nothing of before', async (text, expected) => {
  // The post starts with a picture of its own, which would show up in the outline if the edit kept
  // old metadata.
  const { id } = await bob.post(channelId, `${site}/site/rails.png`);
  const edited = await bob.ask<ApiPost>('PUT', `/posts/${id}/patch`, { message: text.replace('SITE', site) });
  expect(outline(edited)).toEqual(expected);
});

test('the Showroom fits on one page, and the server itself has its pictures, of the size that it names', async () => {
  const { posts, prev_post_id } = await bob.ask<ApiPostList>('GET', `/channels/${channelId}/posts?per_page=60`);
  expect(prev_post_id).toBeFalsy();
  const images = Object.values(posts).flatMap(({ metadata }) => Object.entries(metadata?.images ?? {}));
  // Without this, a channel that has no pictures would pass the loop below unchecked.
  expect(images.length).toBeGreaterThan(5);
  for (const [url, size] of images.filter(([address]) => !address.endsWith('lost.png'))) {
    const { location } = await bob.ask<{ location: string }>('GET', `/redirect_location?url=${url}`);
    const answer = await fetch(url);
    expect(answer.url).toBe(location);
    // If the answer isn't a readable picture, the text in place of a width makes the comparison
    // fail.
    expect(size).toMatchObject(pictureSize(Buffer.from(await answer.arrayBuffer())) ?? { width: 'no picture' });
  }
});
