import { expect, test } from 'vitest';
import { isBloated, pointsOf } from './picture_size';

/** The beginnings of files that hold 16,000 × 16,000 points, as image programs write them. */
const HUGE = {
  png: 'iVBORw0KGgoAAAANSUhEUgAAPoAAAD6A',
  'gif with a huge frame alone': 'R0lGODlhAQABAIAAAExpcUSJqyH5BAUAAAAALAAAAACAPoA+AAL/jA==',
  jpeg: '/9j/2wBDACgcHiMeGSgjISMtKygwPGRBPDc3PHtYXUlkkYCZlo+AjIqgtObDoKrarYqMyP/L2u71////m8H////6/+b9//j/wAARCD6APoADASIAAhEBAxEB',
  bmp: 'Qk1CAAAAAAAAAD4AAAAoAAAAgD4AAIA+AAABAAgAAQAAAAQAAAAAAAAA',
  'webp without loss': 'UklGRh4AAABXRUJQVlA4TBEAAAAvf/6fDwdQxBJVtf+BiOh/AAA=',
  'webp with loss': 'UklGRhTkBwBXRUJQVlA4IAjkBwCwX/ydASqAPoA+',
  'webp with transparency': 'UklGRtIAAABXRUJQVlA4WAoAAAAQAAAAfz4Afz4A',
  avif: 'AAAAHGZ0eXBhdmlmAAAAAG1pZjFhdmlmbWlhZgAAANZtZXRhAAAAAAAAACFoZGxyAAAAAAAAAABwaWN0AAAAAAAAAAAAAAAAAAAAACJpbG9jAAAAAERAAAEAAQAAAAAA+gABAAAAAAAAD18AAAAjaWluZgAAAAAAAQAAABVpbmZlAgAAAAABAABhdjAxAAAAAA5waXRtAAAAAAABAAAAVmlwcnAAAAA4aXBjbwAAAAxhdjFDgT8CAAAAABRpc3BlAAAAAAAAPoAAAD6AAAAAEHBpeGkAAAAAAwgICAAAABZpcG1hAAAAAAAAAAEAAQOBAgM=',
};
const png = Buffer.from(HUGE.png, 'base64');

test.each(Object.entries(HUGE))('the size of a %s is read once its beginning is there', (_, beginning) => {
  const file = Uint8Array.from(Buffer.from(beginning, 'base64'));
  expect(pointsOf(new DataView(file.buffer))).toBe(16_000 * 16_000);
  expect(pointsOf(new DataView(file.buffer, 0, 20))).toBeUndefined();
});

test.each([
  ['a small file with a huge picture', { side: 16_000, bytes: 50_000 }, true],
  ['a small file with a large picture', { side: 10_000, bytes: 50_000 }, true],
  ['a photo of 100 megapixels', { side: 10_000, bytes: 20_000_000 }, false],
  ['a scanned page of black text', { side: 12_000, bytes: 200_000 }, false],
  ['a plain screenshot', { side: 4000, bytes: 5000 }, false],
])('%s, however it arrives', async (_, { side, bytes }, expected) => {
  for (const chunk of [50, 60_000]) {
    let sent = 0;
    const file = new ReadableStream<Uint8Array<ArrayBuffer>>({
      pull(controller) {
        if (sent >= bytes) return controller.close();
        const part = new Uint8Array(chunk);
        const beginning = new Uint8Array(png);
        new DataView(beginning.buffer).setUint32(16, side);
        new DataView(beginning.buffer).setUint32(20, side);
        part.set(beginning.subarray(sent, sent + chunk));
        sent += chunk;
        controller.enqueue(part);
      },
    });
    expect(await isBloated(file)).toBe(expected);
    expect(sent).toBeLessThan(1_200_000); // a large photo shows while it loads
  }
});
