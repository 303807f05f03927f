import { expect, test } from 'vitest';
import { isHarmless, isHuge, pointsOf, withinBounds } from './picture_size';

/** The beginnings of files that hold 16,000 × 16,000 points, as image programs write them. */
const HUGE = {
  png: 'iVBORw0KGgoAAAANSUhEUgAAPoAAAD6A',
  'gif with a huge frame alone': 'R0lGODlhAQABAIAAAExpcUSJqyH5BAUAAAAALAAAAACAPoA+AAL/jA==',
  jpeg: '/9j/2wBDACgcHiMeGSgjISMtKygwPGRBPDc3PHtYXUlkkYCZlo+AjIqgtObDoKrarYqMyP/L2u71////m8H////6/+b9//j/wAARCD6APoADASIAAhEBAxEB',
  bmp: 'Qk1CAAAAAAAAAD4AAAAoAAAAgD4AAIA+AAABAAgAAQAAAAQAAAAAAAAA',
  'webp without loss': 'UklGRh4AAABXRUJQVlA4TBEAAAAvf/6fDwdQxBJVtf+BiOh/AAA=',
  'webp with loss': 'UklGRhTkBwBXRUJQVlA4IAjkBwCwX/ydASqAPoA+',
  'webp with transparency': 'UklGRtIAAABXRUJQVlA4WAoAAAAQAAAAfz4Afz4A',
  'bmp of the oldest kind': 'Qk0aAAAAAAAAABoAAAAMAAAAgD6APgEAAQA=',
  avif: 'AAAAHGZ0eXBhdmlmAAAAAG1pZjFhdmlmbWlhZgAAANZtZXRhAAAAAAAAACFoZGxyAAAAAAAAAABwaWN0AAAAAAAAAAAAAAAAAAAAACJpbG9jAAAAAERAAAEAAQAAAAAA+gABAAAAAAAAD18AAAAjaWluZgAAAAAAAQAAABVpbmZlAgAAAAABAABhdjAxAAAAAA5waXRtAAAAAAABAAAAVmlwcnAAAAA4aXBjbwAAAAxhdjFDgT8CAAAAABRpc3BlAAAAAAAAPoAAAD6AAAAAEHBpeGkAAAAAAwgICAAAABZpcG1hAAAAAAAAAAEAAQOBAgM=',
};

test.each(Object.entries(HUGE))('the size of a %s is read once its beginning is there', (_, beginning) => {
  const file = Uint8Array.from(Buffer.from(beginning, 'base64'));
  expect(pointsOf(new DataView(file.buffer))).toBe(16_000 * 16_000);
  expect(pointsOf(new DataView(file.buffer, 0, 20))).toBeUndefined();
  expect(isHarmless(file)).toBe(false);
});

function* inChunks(file: Uint8Array<ArrayBuffer>, length: number) {
  for (let at = 0; at < file.length; at += length) yield file.slice(at, at + length);
}

const streamOf = (chunks: Generator<Uint8Array<ArrayBuffer>>) =>
  new ReadableStream<Uint8Array<ArrayBuffer>>({
    pull(controller) {
      const { value, done } = chunks.next();
      if (done) controller.close();
      else controller.enqueue(value);
    },
  });

test.each([
  ['a picture of 16,000 × 16,000 points', 16_000, true],
  ['a photo of 100 megapixels', 6250, false],
])('%s is known, however its file arrives', async (_, width, expected) => {
  const file = Uint8Array.from(Buffer.from(HUGE.png, 'base64'));
  new DataView(file.buffer).setUint32(16, width);
  for (const length of [1, 20, 24]) expect(await isHuge(streamOf(inChunks(file, length)))).toBe(expected);
});

test.each<[string, { scans?: number; bytes?: number; isPacked?: boolean }, boolean]>([
  ['a photo of 12 scans', { scans: 12 }, true],
  ['a photo of thousands of scans', { scans: 2000 }, false],
  ['a long animation', { bytes: 20_000_000 }, true],
  ['a file that unpacks itself to a greater length', { bytes: 31_000_000, isPacked: true }, false],
  ['a file without end', { bytes: 101_000_000 }, false],
])('%s passes only if it can do no harm', async (_, { scans = 0, bytes = 0, isPacked = false }, expected) => {
  const scan = [0xff, 0xda, 0, 8, 1, 1, 0, 1, 63, 0, 0];
  const file = scans ? Uint8Array.from(Array(scans).fill(scan).flat()) : new Uint8Array(bytes);
  const passed = new Response(streamOf(inChunks(file, scans ? 3 : 100_000)).pipeThrough(withinBounds({ isPacked })));
  const length = await passed.arrayBuffer().then(
    ({ byteLength }) => byteLength,
    () => 0,
  );
  expect(length).toBe(expected ? file.length : 0);
  if (scans) expect(isHarmless(file)).toBe(expected);
});
