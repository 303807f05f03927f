import { expect, test } from 'vitest';
import { isSmall, MOST_POINTS, MOST_SMOOTH_POINTS, pointsIn, pointsOf, readPoints, withinBounds } from './picture_size';

/** The beginning of a PNG, up to the name of the part after its header. */
function png(width: number, height: number, part = 'IDAT') {
  const file = Buffer.from(`\x89PNG\r\n\x1a\n\0\0\0\rIHDR${'\0'.repeat(21)}${part}`, 'latin1');
  file.writeUInt32BE(width, 16);
  file.writeUInt32BE(height, 20);
  return file;
}

/** The beginnings of files that hold 16,000 × 16,000 points, as image programs write them. */
const HUGE = {
  png: png(16_000, 16_000).toString('base64'),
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
  expect(pointsOf(new DataView(file.buffer))).toBeGreaterThanOrEqual(16_000 * 16_000);
  expect(pointsOf(new DataView(file.buffer, 0, 20))).toBeUndefined();
  expect(isSmall(beginning)).toBe(false);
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

function photo(width: number) {
  const file = Buffer.from(HUGE.jpeg, 'base64');
  file.writeUInt16BE(width, file.lastIndexOf('\x3e\x80', undefined, 'latin1'));
  return file;
}

function animation(side: number) {
  const file = Buffer.from(HUGE['webp with transparency'], 'base64');
  file.writeUInt8(2, 20);
  for (const at of [24, 27]) file.writeUIntLE(side - 1, at, 3);
  return file;
}

function gif(width: number, height: number) {
  const file = Buffer.from(HUGE['gif with a huge frame alone'], 'base64');
  const at = file.lastIndexOf(',') + 5;
  file.writeUInt16LE(width, at);
  file.writeUInt16LE(height, at + 2);
  return file;
}

function avif(side: number) {
  const file = Buffer.from(HUGE.avif, 'base64');
  const at = file.indexOf('ispe') + 8;
  file.writeUInt32BE(side, at);
  file.writeUInt32BE(side, at + 4);
  return file;
}

test.each([
  ['a photo of 100 megapixels', photo(6250), 'made smaller'],
  ['a photo of 200 megapixels', photo(12_500), 'refused'],
  ['a scan of 65 megapixels', png(8100, 8000), 'shown'],
  ['a recording of a screen', png(1280, 820, 'acTL'), 'shown'],
  ['a larger animation', png(1281, 820, 'acTL'), 'made smaller'],
  ['a film of pictures', animation(1024), 'shown'],
  ['a larger film', animation(4000), 'made smaller'],
  ['a huge film', animation(11_000), 'refused'],
  ['a GIF, whether it moves or not', gif(5000, 4000), 'made smaller'],
  ['a picture that may state a false size', avif(64), 'made smaller'],
])('%s is known, however its file arrives', async (_, beginning, expected) => {
  const file = Uint8Array.from(beginning);
  for (const length of [1, 20, 24]) {
    const points = await readPoints(streamOf(inChunks(file, length)));
    const isShown = points <= MOST_SMOOTH_POINTS;
    expect(isShown ? 'shown' : points <= MOST_POINTS ? 'made smaller' : 'refused').toBe(expected);
  }
});

test('a picture that comes late in its file is made smaller', () => {
  const file = new Uint8Array(1_100_000);
  const { length } = file;
  file.set(png(9, 9, 'iTXt'));
  new DataView(file.buffer).setUint32(33, length - 33 - 12 - 8);
  file.set(Buffer.from('IDAT'), length - 4);
  expect(pointsIn(file)).toBeGreaterThan(MOST_SMOOTH_POINTS);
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
  if (scans) expect(pointsIn(file) <= MOST_POINTS).toBe(expected);
});
