/*
 * Follows files through the real HTTP routes: upload, attachment to a post, download in whole and
 * in part, and the refusals on the way. Pictures are made by `png` or come from the seed, so sizes
 * and bytes can be compared exactly.
 */
import { png } from '@server/seed/png';
import { TestServer } from '@server/testing/test_server';
import { expect, test } from 'vitest';
import type { ApiFileUpload } from '@/types/file';
import type { ApiPost } from '@/types/post';

const server = new TestServer();

test('a picture is uploaded, posted, and read whole, in part and by those who may', async () => {
  const [bob, cleo] = await Promise.all([server.signIn('bob'), server.signIn('cleo')]);
  const board = await bob.channel('board');
  const picture = png(3, 2, () => [200, 30, 30]);
  const form = new FormData();
  form.set('channel_id', board.id);
  // Quotes and an umlaut in the name show that it survives the form's header unharmed.
  form.set('files', new Blob([new Uint8Array(picture)], { type: 'image/png' }), 'Plan "ä".png');
  const upload = await bob.ask<ApiFileUpload>('POST', '/files', form);
  const [file] = upload.file_infos;
  expect(file).toMatchObject({ name: 'Plan "ä".png', extension: 'png', width: 3, height: 2, size: picture.length });

  const post = await bob.post(board.id, '', { file_ids: [file?.id ?? ''] });
  expect(post.metadata?.files).toMatchObject([{ id: file?.id, post_id: post.id }]);
  const path = `/files/${file?.id}`;
  expect(Buffer.from(await (await bob.fetch('GET', path)).arrayBuffer())).toEqual(picture);
  // A PNG begins with the byte 0x89 followed by the letters PNG, so bytes 1 to 3 can be read as
  // text.
  const part = await bob.fetch('GET', path, { headers: { range: 'bytes=1-3' } });
  expect([part.status, part.headers.get('content-range'), await part.text()]).toEqual([
    206,
    `bytes 1-3/${picture.length}`,
    'PNG',
  ]);
  // The thumbnail follows the same rule as the file itself: cleo neither sent it nor may read the
  // channel.
  expect((await cleo.fetch('GET', `${path}/thumbnail`)).status).toBe(403);

  // Configuration values are strings, even numbers. The picture is longer than 10 bytes, so the
  // same form is now too large.
  await server.control('config', { MaxFileSize: '10' });
  expect((await bob.fetch('POST', '/files', { body: form })).status).toBe(413);
});

test('a form that ends within a file is refused', async () => {
  const headers = { 'content-type': 'multipart/form-data; boundary=b' };
  // The closing `--b--` is missing, so the file's content has no end.
  const body = '--b\r\nContent-Disposition: form-data; name="files"; filename="a.txt"\r\n\r\nhal';
  // Nobody is signed in here, so the 400 also shows that the form is judged before the session.
  expect((await fetch(`${server.url}/api/v4/files`, { method: 'POST', headers, body })).status).toBe(400);
});

test('pictures of the seed have a small thumbnail and a preview in full size', async () => {
  const ann = await server.signIn('ann');
  const photos = await ann.channel('photos');
  const { posts } = await ann.ask<{ posts: Record<string, ApiPost> }>('GET', `/channels/${photos.id}/posts`);
  const [id] = Object.values(posts).flatMap(({ file_ids }) => file_ids ?? []);
  const size = async (path: string) => (await (await ann.fetch('GET', path)).arrayBuffer()).byteLength;
  // The preview is the stored picture itself, so the thumbnail has to be smaller.
  expect(await size(`/files/${id}/thumbnail`)).toBeLessThan(await size(`/files/${id}/preview`));
});
